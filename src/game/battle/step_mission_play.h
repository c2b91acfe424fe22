#pragma once

#include "game/scenes/step_core_running.h"

// The scene of a mission. So far only its name.
class Step_MissionPlay : public Step_CoreRunning {};

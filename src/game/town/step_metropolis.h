#pragma once

#include "game/scenes/step_core_running.h"

// The city that players share. So far only its name.
class Step_MetroPolis : public Step_CoreRunning {};

#pragma once

#include "game/scenes/core_scene.h"

// The layer of a battle's cut-in. So far only its name.
class Step_BattleEffect : public kv_CoreScene {};

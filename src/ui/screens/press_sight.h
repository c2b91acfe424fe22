#pragma once

#include "engine/second_tap.h"

class kv_CoreControl;
class kv_ItemRenderer;

// Adds what a press could act on in a screen, for the rule of double taps.
void kv_ShowIn(kv_Sight& sight, kv_CoreControl& screen);

// What a row stands for, wherever it is. Lists are filled anew with items that were made anew.
kv_Sight::Thing kv_ThingIn(kv_ItemRenderer& row);

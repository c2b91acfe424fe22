#pragma once

#include <vector>

#include "ui/screens/screen_def.h"

// Tells the lower rooms of the features of the game. Calling it again changes nothing.
void registerFeatures();

// The rows of all features' tables of screens. The client registers them when it starts, and a test opens each.
std::vector<ScreenDef> gameScreens();

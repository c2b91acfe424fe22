/*
 * Declares access to the read-only table of a place's screens.
 */
#pragma once

#include <span>

#include "ui/screens/screen_def.h"

std::span<const ScreenDef> placeScreens();

#pragma once

#include "forge/maps/patches.h"

// Adds the props that the source doesn't place one by one: those of the rim, then those of each scatter. Throws when a
// scatter finds no room for its count.
void plant(MapPlan& plan, const Terrain& terrain, Catalogue& catalogue);

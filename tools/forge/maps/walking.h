#pragma once

#include "forge/maps/patches.h"
#include "world/maps/collision_grid.h"

// The grid follows from the picture: looks that block, the rim, the feet of the props, and the blocks.
kv_CollisionGrid gridOf(const MapPlan& plan, const Terrain& terrain);

// Throws for a destination, portal, spawner or NPC to which nobody can walk from destination 0, and for a destination
// from which a portal would send the player on at once.
void checkWalking(const MapPlan& plan, const kv_CollisionGrid& grid);

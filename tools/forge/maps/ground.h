#pragma once

#include "forge/maps/patches.h"

// All that lies flat on a map, the shadows of its props too, at half its size.
kv_Ref<platform::Bitmap> paintGround(const MapPlan& plan, const Terrain& terrain);

// The ground with the props on it, at a quarter of the map's size.
kv_Ref<platform::Bitmap> paintMinimap(const MapPlan& plan, const platform::Bitmap& ground);

#pragma once

// What the minimap and the map window show of the running sector. So far nothing.
namespace qd_MiniMapHelper {
inline void InitMiniMapData() {}
}  // namespace qd_MiniMapHelper

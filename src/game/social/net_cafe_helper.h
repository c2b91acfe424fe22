#pragma once

// The benefits of playing in a partner's net cafe.
namespace NetCafeHelper {
inline void UpdateCheckPoint(double /*elapsed*/) {}  // every frame; there is nothing to count
}  // namespace NetCafeHelper

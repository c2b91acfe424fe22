#pragma once

#include <string>

// The benefits of playing in a partner's net cafe.
namespace NetCafeHelper {
inline bool IsNetCafe() { return false; }
inline void RequestStart() {}                        // at each login of the social service until it has started
inline std::string StartTime() { return {}; }        // empty until the bonus has started
inline void UpdateCheckPoint(double /*elapsed*/) {}  // every frame; there is nothing to count
}  // namespace NetCafeHelper

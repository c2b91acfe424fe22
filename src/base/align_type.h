#pragma once

#include <string_view>

// How a control is aligned inside its parent: one horizontal bit, one vertical bit. UI documents hold the names, in any
// mix of cases.
struct kv_EAlignType {
  enum : int {
    NONE = 0,
    TOP = 1,
    MIDDLE = 2,
    BOTTOM = 4,
    STRETCH_H = 8,
    RIGHT = 16,
    CENTER = 32,
    LEFT = 64,
    STRETCH_V = 128,
    LEFT_TOP = LEFT | TOP,
    LEFT_MIDDLE = LEFT | MIDDLE,
    LEFT_BOTTOM = LEFT | BOTTOM,
    CENTER_TOP = CENTER | TOP,
    CENTER_MIDDLE = CENTER | MIDDLE,
    CENTER_BOTTOM = CENTER | BOTTOM,
    RIGHT_TOP = RIGHT | TOP,
    RIGHT_MIDDLE = RIGHT | MIDDLE,
    RIGHT_BOTTOM = RIGHT | BOTTOM,
  };
  static std::string_view toString(int type);  // empty for a value without a name
  static int toUint(std::string_view name);    // -1 for a name that there is not
};

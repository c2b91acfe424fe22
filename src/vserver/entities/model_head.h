#pragma once

#include <optional>
#include <string_view>
#include <vector>

#include "base/maths/geometry.h"
#include "model/action_records.h"

// What the server wants of a model file. Each path is read once, and no further than this.
struct vs_ModelHead {
  static const vs_ModelHead* of(std::string_view path);  // null when it cannot be read; good until forgetAll()
  static void forgetAll();

  struct Body {
    std::uint32_t radius;
    kv_Rectangle viewBox;
  };
  std::optional<Body> body;  // XML may leave it out
  std::vector<kv_ModelTimeData> times;
};

#include "base/align_type.h"

#include <algorithm>

namespace {

constexpr struct {
  int type;
  std::string_view name;
} names[] = {
    {kv_EAlignType::NONE, "none"},
    {kv_EAlignType::TOP, "top"},
    {kv_EAlignType::MIDDLE, "middle"},
    {kv_EAlignType::BOTTOM, "bottom"},
    {kv_EAlignType::STRETCH_H, "stretch_h"},
    {kv_EAlignType::RIGHT, "right"},
    {kv_EAlignType::CENTER, "center"},
    {kv_EAlignType::LEFT, "left"},
    {kv_EAlignType::STRETCH_V, "stretch_v"},
    {kv_EAlignType::LEFT_TOP, "left_top"},
    {kv_EAlignType::LEFT_MIDDLE, "left_middle"},
    {kv_EAlignType::LEFT_BOTTOM, "left_bottom"},
    {kv_EAlignType::CENTER_TOP, "center_top"},
    {kv_EAlignType::CENTER_MIDDLE, "center_middle"},
    {kv_EAlignType::CENTER_BOTTOM, "center_bottom"},
    {kv_EAlignType::RIGHT_TOP, "right_top"},
    {kv_EAlignType::RIGHT_MIDDLE, "right_middle"},
    {kv_EAlignType::RIGHT_BOTTOM, "right_bottom"},
};

char lower(char c) { return c >= 'A' && c <= 'Z' ? char(c + 32) : c; }

}  // namespace

std::string_view kv_EAlignType::toString(int type) {
  for (auto& entry : names)
    if (entry.type == type) return entry.name;
  return "";
}

int kv_EAlignType::toUint(std::string_view name) {
  for (auto& entry : names)
    if (std::ranges::equal(name, entry.name, {}, lower)) return entry.type;
  return -1;
}

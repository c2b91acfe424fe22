#pragma once

#include <vector>

#include "platform/pictures/bitmap_filters.h"

class kv_UIRecord;
namespace pugi {
class xml_node;
}

// The one kind of filter. It may reach beyond the label's box.
using kv_GlowFilter = platform::Glow;

// <filter type="GlowFilter" blur_x="3" blur_y="3" strength="8" quality="2" inner="false" color="0x5c422d" alpha="1"/>,
// and in binary the same in this order. Reading fails on any other type.
namespace qd_UIFilterFactory {

// The filters of a control: its "filter" children, or a count and the records. Reading appends.
void describe(kv_UIRecord& record, std::vector<kv_GlowFilter>& filters);
bool DeserializeXML(const pugi::xml_node& parent, std::vector<kv_GlowFilter>& filters);
void SerializeXML(const pugi::xml_node& element, kv_GlowFilter filter);

}  // namespace qd_UIFilterFactory

// Colours a whole text, in place of its formats' colours. Black to black is none.
struct kv_GradientBox : platform::Gradient {
  void Reset() { *this = {}; }
  bool IsValid() const { return from != 0 || to != 0; }
};

// <gradient from="0xffe9a0" to="0xf6bf4f" angle="90"/>, and in binary the same in this order.
namespace qd_GradientHelper {
void describe(kv_UIRecord& record, kv_GradientBox& box);
}  // namespace qd_GradientHelper

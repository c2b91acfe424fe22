/*
 * Describes glow filters and gradients field by field to a record that either reads or writes. One
 * description serves both directions, so they cannot drift apart, and the order of its calls is
 * the binary layout.
 */
#include "ui/text/text_filters.h"

#include <pugixml.hpp>

#include "ui/documents/ui_record.h"

namespace qd_UIFilterFactory {

namespace {

void describeFilter(kv_UIRecord& record, kv_GlowFilter& glow) {
  constexpr const char* GLOW = "GlowFilter";
  // Empty for reading, so that an element without a type fails instead of passing for a glow; for
  // writing it is the value that goes out.
  std::string type = record.reads() ? "" : GLOW;
  record.field("type", type);
  if (type != GLOW) return record.fail();
  record.field("blur_x", glow.blurX);
  record.field("blur_y", glow.blurY);
  record.field("strength", glow.strength);
  record.field("quality", glow.quality);
  record.field("inner", glow.inner);
  record.field("color", glow.color);
  record.field("alpha", glow.alpha);
}

}  // namespace

void describe(kv_UIRecord& record, std::vector<kv_GlowFilter>& filters) {
  record.list("filter", kv_UIRecord::INT32, filters, describeFilter);
}

bool DeserializeXML(const pugi::xml_node& parent, std::vector<kv_GlowFilter>& filters) {
  kv_UIRecord record(kv_UIRecord::READ, parent);
  // Read into a list of its own, so that a failure halfway leaves the caller's filters as they
  // were.
  std::vector<kv_GlowFilter> read;
  describe(record, read);
  if (record.ok()) filters.insert(filters.end(), read.begin(), read.end());
  return record.ok();
}

// Takes a copy, because describeFilter() needs a filter that it could also read into.
void SerializeXML(const pugi::xml_node& element, kv_GlowFilter filter) {
  kv_UIRecord record(kv_UIRecord::WRITE, element);
  describeFilter(record, filter);
}

}  // namespace qd_UIFilterFactory

void qd_GradientHelper::describe(kv_UIRecord& record, kv_GradientBox& box) {
  record.field("from", box.from);
  record.field("to", box.to);
  record.field("angle", box.angle);
}

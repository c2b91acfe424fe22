/*
 * Runs a text through a list of patterns joined by AND or OR, and writes that list to XML and
 * reads it back.
 */
#include "base/text/reg_exp_filter.h"

#include <pugixml.hpp>

bool kv_RegExpFilter::Test(std::string_view text) const {
  if (m_entries.empty()) return false;
  for (auto& entry : m_entries) {
    const bool last = &entry == &m_entries.back();
    const bool matches = entry.pattern.matches(text);
    // A match before OR settles the whole test. A miss before AND does so as well, even with an OR
    // further on.
    if (matches && entry.op != kv_OperatorType::AND) return true;
    if (!matches && (entry.op != kv_OperatorType::OR || last)) return false;
  }
  // Reached when the last entry matches and carries AND.
  return true;
}

bool kv_RegExpFilter::SerializeXMLs(pugi::xml_node parent) const {
  // Removed first, so that writing twice doesn't leave two keys.
  parent.remove_attribute("key");
  parent.append_attribute("key") = m_key.c_str();
  for (auto& entry : m_entries) {
    auto element = parent.append_child("regexp");
    element.append_attribute("pattern") = entry.pattern.source().c_str();
    element.append_attribute("options") = entry.pattern.options().c_str();
    element.append_attribute("OP") = std::string(kv_OperatorType::toString(entry.op)).c_str();
  }
  return true;
}

bool kv_RegExpFilter::DeserializeXMLs(pugi::xml_node owner) {
  m_key = owner.attribute("key").value();
  for (auto element : owner.children("regexp"))
    Add({element.attribute("pattern").value(), element.attribute("options").value()},
        kv_OperatorType::toUint(element.attribute("OP").value()));
  return true;
}

/*
 * Finds the attributes and child elements that kv_XmlIn reads, comparing names without their
 * namespace prefix.
 */
#include "data/xml_record.h"

#include <pugixml.hpp>

namespace {

// Without a colon find() gives npos, and npos + 1 wraps to 0, so the whole name stays; "ss:Name"
// gives "Name".
std::string_view localName(std::string_view name) { return name.substr(name.find(':') + 1); }

}  // namespace

std::optional<std::string_view> kv_XmlIn::attribute(std::string_view member) const {
  const std::string_view name = kv_FileName(member);
  std::optional<std::string_view> text;
  // Runs to the end, so of two attributes that differ only in their prefix the last one counts.
  for (const pugi::xml_attribute attribute : pugi::xml_node(m_element).attributes())
    if (localName(attribute.name()) == name) text = attribute.value();
  return text;
}

// The child element of that name after the given one, or the first.
pugi::xml_node_struct* kv_XmlIn::next(std::string_view member, pugi::xml_node_struct* child) const {
  const std::string_view name = kv_FileName(member);
  pugi::xml_node at = child ? pugi::xml_node(child).next_sibling() : pugi::xml_node(m_element).first_child();
  while (at && localName(at.name()) != name) at = at.next_sibling();
  return at.internal_object();
}

void kv_XmlIn::operator()(std::string_view, kv_RawRow::Cells& m) {
  // Takes the values in the order of the file, whatever the attributes are called.
  for (const pugi::xml_attribute attribute : pugi::xml_node(m_element).attributes()) m.emplace_back(attribute.value());
}

/*
 * Looks up children and attributes by the part of their name after the first colon, so "x:row"
 * answers to "row".
 */
#include "files/xml_names.h"

#include <pugixml.hpp>

#include "base/maths/numbers.h"

// Searches direct children only, not deeper levels.
pugi::xml_node kv_XmlChild(const pugi::xml_node& parent, std::string_view name) {
  return parent.find_child([name](pugi::xml_node child) { return kv_LocalName(child.name()) == name; });
}

// The view points into the document and must not outlive it.
std::string_view kv_XmlText(const pugi::xml_node& element, std::string_view attribute) {
  return element.find_attribute([attribute](pugi::xml_attribute one) { return kv_LocalName(one.name()) == attribute; })
      .value();
}

double kv_XmlNumber(const pugi::xml_node& element, std::string_view attribute) {
  return kv_TextNumber(kv_XmlText(element, attribute));
}

int kv_XmlInt(const pugi::xml_node& element, std::string_view attribute) {
  return kv_ToInt(kv_XmlNumber(element, attribute));
}

bool kv_XmlIsTrue(const pugi::xml_node& element, std::string_view attribute) {
  // Case counts: "True" and "1" are false.
  return kv_XmlText(element, attribute) == "true";
}

#pragma once

#include <string_view>

namespace pugi {
class xml_node;
}

// Elements and attributes by their names alone, for files that may stand in any namespace.

inline std::string_view kv_LocalName(std::string_view name) { return name.substr(name.find(':') + 1); }

pugi::xml_node kv_XmlChild(const pugi::xml_node& parent, std::string_view name);  // the first one, or an empty node
std::string_view kv_XmlText(const pugi::xml_node& element, std::string_view attribute);  // "" when it is missing
double kv_XmlNumber(const pugi::xml_node& element, std::string_view attribute);  // 0 when it is missing, NaN for a text
int kv_XmlInt(const pugi::xml_node& element, std::string_view attribute);        // 0 for both
bool kv_XmlIsTrue(const pugi::xml_node& element, std::string_view attribute);    // "true", and nothing else

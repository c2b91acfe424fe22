#pragma once

#include <optional>
#include <string_view>

#include "data/enums/words.h"
#include "data/records/record_type.h"

namespace pugi {
struct xml_node_struct;
}

// Reads a record from an XML element, in any namespace: its attributes and, for what is a record itself, its child
// elements. What the element lacks keeps its default. For source files only.
class kv_XmlIn {
 public:
  kv_XmlIn(pugi::xml_node_struct* element, kv_Words& words) : m_element(element), m_words(words) {}

  template <class T>
  void read(T& record) {
    read(kv_TypeOf<T>(), &record);
  }
  void read(kv_Members members, void* record) {
    for (const kv_Member& member : members) read(member, record);
  }
  std::optional<std::string_view> attribute(std::string_view name) const;

 private:
  void read(const kv_Member& member, void* record);
  void readValue(const kv_Member& member, std::string_view text, void* record);

  pugi::xml_node_struct* m_element;
  kv_Words& m_words;
};

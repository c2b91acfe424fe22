#pragma once

#include <optional>
#include <string_view>

#include "data/enums/words.h"
#include "data/records/record_type.h"

namespace pugi {
struct xml_node_struct;
}

// In a table a number in the place of a word is a word that nobody knows. What kv_XmlOut has saved holds numbers where
// values have no name.
enum class kv_XmlForm { Table, Saved };

// Reads a record from an XML element, in any namespace: its attributes and, for what is a record itself, its child
// elements. What the element lacks keeps its default. For source files only.
class kv_XmlIn {
 public:
  kv_XmlIn(pugi::xml_node_struct* element, kv_Words& words, kv_XmlForm form = kv_XmlForm::Table)
      : m_element(element), m_words(words), m_form(form) {}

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
  void readChild(const kv_Member& member, std::size_t place, void* record);
  void readValue(const kv_Member& member, std::string_view text, void* record);

  pugi::xml_node_struct* m_element;
  kv_Words& m_words;
  kv_XmlForm m_form;
};

// Writes a record into an empty XML element, every member by its name, for kv_XmlIn to read as kv_XmlForm::Saved.
class kv_XmlOut {
 public:
  explicit kv_XmlOut(pugi::xml_node_struct* element) : m_element(element) {}

  template <class T>
  void write(const T& record) {
    write(kv_TypeOf<T>(), &record);
  }
  void write(kv_Members members, const void* record) {
    for (const kv_Member& member : members) write(member, record);
  }

 private:
  void write(const kv_Member& member, const void* record);
  void setAttribute(const std::string& name, const std::string& text);
  kv_XmlOut addChild(const std::string& name);

  pugi::xml_node_struct* m_element;
};

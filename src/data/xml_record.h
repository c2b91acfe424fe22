/*
 * Fills a record from XML by visiting its members. The type of a member picks the overload: plain
 * values come from an attribute through read(), lists and nested records from child elements
 * through record(). That makes a reader for the child and visits the inner record with it, so the
 * depth follows the record types. A nested reader shares the kv_Words of its parent, and readers
 * do not own their element, so the document must outlive them.
 */
#pragma once

#include <array>
#include <cmath>
#include <concepts>
#include <optional>
#include <string>
#include <string_view>

#include "base/numbers.h"
#include "data/record.h"
#include "data/record_members.h"
#include "data/words.h"

namespace pugi {
// Declared here so that the reader can hold the plain pointer without pugixml.hpp in this header.
struct xml_node_struct;
}

// Reads a record from an XML element, in any namespace: its attributes and, for what is a record itself, its child
// elements. What the element lacks keeps its default. For source files only.
class kv_XmlIn {
 public:
  kv_XmlIn(pugi::xml_node_struct* element, kv_Words& words) : m_element(element), m_words(words) {}

  void operator()(std::string_view name, std::integral auto& m) { read(name, m, whole); }
  void operator()(std::string_view name, double& m) { read(name, m, kv_TextNumber); }
  // Exactly "true" counts; other text, such as "1" or "True", gives false. As a plain function
  // this one wins over the integral template, which would fit bool too.
  void operator()(std::string_view name, bool& m) {
    read(name, m, [](std::string_view text) { return text == "true"; });
  }
  void operator()(std::string_view name, std::string& m) {
    read(name, m, [](std::string_view text) { return text; });
  }
  void operator()(std::string_view name, kv_Named auto& m) {
    read(name, m, [&](std::string_view text) { return m_words.value(name, text, m.names()); });
  }
  template <class Enumeration>
  void operator()(std::string_view name, kv_NumberInXml<Enumeration>& m) {
    read(name, m, [&](std::string_view text) {
      const double number = kv_TextNumber(text);
      // Text that is no number is looked up as a name; "7" gives 7 without a look at the names.
      return std::isnan(number) ? m_words.value(name, text, m.names()) : kv_ToInt(number);
    });
  }
  void operator()(std::string_view, kv_SkippedCell&) {}
  void operator()(std::string_view, kv_RawRow::Cells& m);
  template <class T, int SLOTS>
  void operator()(std::string_view name, kv_List<T, SLOTS>& m) {
    for (auto* child = next(name, nullptr); child; child = next(name, child)) record(m.emplace_back(), child);
  }
  template <class T, std::size_t SIZE>
  void operator()(std::string_view name, std::array<T, SIZE>& m) {
    // The file counts from 1: an array of three called Rate asks for Rate1, Rate2 and Rate3.
    for (std::size_t i = 0; i < SIZE; ++i) (*this)(std::string(name) + std::to_string(i + 1), m[i]);
  }
  template <class T>
  void operator()(std::string_view name, T& m) {
    // Children of the same name are all read into the one record, so a later one replaces the
    // values that it has and leaves the others.
    for (auto* child = next(name, nullptr); child; child = next(name, child)) record(m, child);
  }

 private:
  static int whole(std::string_view text) { return kv_ToInt(kv_TextNumber(text)); }
  void read(std::string_view name, auto& m, auto convert) {
    if (const auto text = attribute(name)) m = convert(*text);
  }
  void record(auto& m, pugi::xml_node_struct* child) {
    kv_XmlIn in(child, m_words);
    kv_Visit(m, in);
  }
  std::optional<std::string_view> attribute(std::string_view member) const;
  pugi::xml_node_struct* next(std::string_view member, pugi::xml_node_struct* child) const;

  pugi::xml_node_struct* m_element;
  kv_Words& m_words;
};

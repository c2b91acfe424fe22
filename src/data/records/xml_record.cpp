/*
 * Carries records between XML elements and memory, led by the member descriptions of their type.
 * Reading takes plain values from attributes, and points, records and list entries from child
 * elements, with a new reader for each child. Writing mirrors this and appends in member order,
 * one child for each list entry, so that reading finds the entries in the same order.
 */
#include "data/records/xml_record.h"

#include <cmath>
#include <pugixml.hpp>

#include "base/maths/geometry.h"
#include "base/maths/numbers.h"
#include "files/xml_names.h"

namespace {

// A name that looks like a number would be read as one.
std::string wordOrNumber(const kv_Names& names, int value) {
  // A value 3 whose name is "12" is written as 3: a reader of the saved form would take 12 for the
  // value itself.
  const std::string_view word = names.name(value);
  return std::isnan(kv_TextNumber(word)) ? std::string(word) : std::to_string(value);
}

}  // namespace

std::optional<std::string_view> kv_XmlIn::attribute(std::string_view name) const {
  std::optional<std::string_view> text;
  // The search runs to the end, so of several attributes with that local name the last one counts.
  // The text stays in the document, which must outlive the result.
  for (const pugi::xml_attribute attribute : pugi::xml_node(m_element).attributes())
    if (kv_LocalName(attribute.name()) == name) text = attribute.value();
  return text;
}

void kv_XmlIn::read(const kv_Member& member, void* record) {
  if (member.kind != kv_Member::Record && member.kind != kv_Member::List && member.kind != kv_Member::Point) {
    if (const auto text = attribute(member.name)) readValue(member, *text, record);
    return;
  }
  // Gathered first because a list needs its size before its entries can be read. No children make
  // an empty list; several for one record are read into it in turn, the later over the earlier.
  std::vector<pugi::xml_node_struct*> children;
  for (const pugi::xml_node child : pugi::xml_node(m_element))
    if (kv_LocalName(child.name()) == member.name) children.push_back(child.internal_object());

  if (member.kind == kv_Member::List) member.list.make(member.in(record), children.size());
  for (std::size_t i = 0; i < children.size(); ++i) kv_XmlIn(children[i], m_words, m_form).readChild(member, i, record);
}

// This element is the member, or one entry of it.
void kv_XmlIn::readChild(const kv_Member& member, std::size_t place, void* record) {
  if (member.kind == kv_Member::List) return read(*member.list.record, member.list.at(member.in(record), place));
  if (member.kind == kv_Member::Record) return read(*member.record, member.in(record));
  if (const auto x = attribute("X")) member.as<kv_Point>(record).x = kv_FiniteOrZero(kv_TextNumber(*x));
  if (const auto y = attribute("Y")) member.as<kv_Point>(record).y = kv_FiniteOrZero(kv_TextNumber(*y));
}

void kv_XmlIn::readValue(const kv_Member& member, std::string_view text, void* record) {
  switch (member.kind) {
    case kv_Member::Int:
    case kv_Member::Uint:
      return member.setNumber(record, kv_ToInt(kv_TextNumber(text)));
    case kv_Member::NumberInXml:
    case kv_Member::Word:
      // The text "7" sets 7 for NumberInXml, and for Word when the form is Saved; a Word in a
      // table goes to m_words instead.
      if (member.kind == kv_Member::NumberInXml || m_form == kv_XmlForm::Saved)
        if (const double number = kv_TextNumber(text); !std::isnan(number))
          return member.setNumber(record, kv_ToInt(number));
      return member.setNumber(record, m_words.value(member.name, text, *member.names));
    case kv_Member::Real:
      return member.setReal(record, kv_TextNumber(text));
    case kv_Member::Flag:
      // Just this spelling is true; "True" and "1" give false.
      member.as<bool>(record) = text == "true";
      return;
    case kv_Member::Text:
      member.as<std::string>(record) = text;
      return;
    // Skipped cells end here; points, records and lists don't come this far, as read sends them to
    // readChild.
    default:
      return;
  }
}

void kv_XmlOut::setAttribute(const std::string& name, const std::string& text) {
  pugi::xml_node(m_element).append_attribute(name.c_str()).set_value(text.c_str());
}

kv_XmlOut kv_XmlOut::addChild(const std::string& name) {
  return kv_XmlOut(pugi::xml_node(m_element).append_child(name.c_str()).internal_object());
}

void kv_XmlOut::write(const kv_Member& member, const void* record) {
  switch (member.kind) {
    case kv_Member::Int:
      return setAttribute(member.name, std::to_string(member.number(record)));
    case kv_Member::Uint:
      // Without the cast a value with the top bit set would come out negative: the bits of -1 are
      // written as 4294967295.
      return setAttribute(member.name, std::to_string(std::uint32_t(member.number(record))));
    case kv_Member::Word:
    case kv_Member::NumberInXml:
      return setAttribute(member.name, wordOrNumber(*member.names, member.number(record)));
    case kv_Member::Real:
      return setAttribute(member.name, kv_NumberText(member.as<double>(record)));
    case kv_Member::Flag:
      return setAttribute(member.name, member.as<bool>(record) ? "true" : "false");
    case kv_Member::Text:
      return setAttribute(member.name, member.as<std::string>(record));
    case kv_Member::Point: {
      kv_XmlOut point = addChild(member.name);
      point.setAttribute("X", kv_NumberText(member.as<kv_Point>(record).x));
      return point.setAttribute("Y", kv_NumberText(member.as<kv_Point>(record).y));
    }
    case kv_Member::SkippedCell:
      return;
    case kv_Member::Record:
      return addChild(member.name).write(*member.record, member.in(record));
    case kv_Member::List:
      // This case declares a variable without braces, so another case after it wouldn't compile.
      const void* const list = member.in(record);
      for (std::size_t i = 0; i < member.list.count(list); ++i)
        addChild(member.name).write(*member.list.record, member.list.at(list, i));
  }
}

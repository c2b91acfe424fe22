#include "data/records/xml_record.h"

#include <cmath>
#include <pugixml.hpp>

#include "base/numbers.h"
#include "files/xml_names.h"

std::optional<std::string_view> kv_XmlIn::attribute(std::string_view name) const {
  std::optional<std::string_view> text;
  for (const pugi::xml_attribute attribute : pugi::xml_node(m_element).attributes())
    if (kv_LocalName(attribute.name()) == name) text = attribute.value();
  return text;
}

void kv_XmlIn::read(const kv_Member& member, void* record) {
  if (member.kind != kv_Member::Record && member.kind != kv_Member::List) {
    if (const auto text = attribute(member.name)) readValue(member, *text, record);
    return;
  }
  std::vector<pugi::xml_node_struct*> children;
  for (const pugi::xml_node child : pugi::xml_node(m_element))
    if (kv_LocalName(child.name()) == member.name) children.push_back(child.internal_object());

  void* const owned = member.in(record);
  if (member.kind == kv_Member::List) member.list.make(owned, children.size());
  for (std::size_t i = 0; i < children.size(); ++i) {
    kv_XmlIn in(children[i], m_words);
    if (member.kind == kv_Member::List) in.read(*member.list.record, member.list.at(owned, i));
    else in.read(*member.record, owned);
  }
}

void kv_XmlIn::readValue(const kv_Member& member, std::string_view text, void* record) {
  switch (member.kind) {
    case kv_Member::Int:
    case kv_Member::Uint:
      return member.setNumber(record, kv_ToInt(kv_TextNumber(text)));
    case kv_Member::NumberInXml:
      if (const double number = kv_TextNumber(text); !std::isnan(number))
        return member.setNumber(record, kv_ToInt(number));
      [[fallthrough]];
    case kv_Member::Word:
      return member.setNumber(record, m_words.value(member.name, text, *member.names));
    case kv_Member::Real:
      member.as<double>(record) = kv_TextNumber(text);
      return;
    case kv_Member::Flag:
      member.as<bool>(record) = text == "true";
      return;
    case kv_Member::Text:
      member.as<std::string>(record) = text;
      return;
    default:
      return;
  }
}

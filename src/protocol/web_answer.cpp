/*
 * Parses a text once and hands out values that point into the resulting document. operator[] and
 * items() pass on shared ownership of the whole document with the address of one part, so a member
 * outlives the value it came from. integer() and decoded() work on what text() gives, so 12 and
 * "12" end up alike.
 */
#include "protocol/web_answer.h"

#include <algorithm>
#include <nlohmann/json.hpp>
#include <span>

#include "base/maths/numbers.h"
#include "protocol/web_request_helper.h"

using Json = nlohmann::json;
using Held = std::shared_ptr<const Json>;

kv_WebValue::kv_WebValue(std::string_view json)
    : m_value(std::make_shared<const Json>(qd_WebRequestHelper::GetDecodedJsonValue(json))) {}

kv_WebValue kv_WebValue::operator[](std::string_view member) const {
  if (!isObject()) return {};
  const auto found = m_value->find(member);
  return found == m_value->end() ? kv_WebValue() : kv_WebValue(Held(m_value, &*found));
}

std::vector<kv_WebValue> kv_WebValue::items() const {
  std::vector<kv_WebValue> items;
  if (!m_value || !m_value->is_array()) return items;
  // Longer lists are cut here rather than refused.
  for (const Json& item :
       std::span(m_value->get_ref<const Json::array_t&>()).first(std::min(m_value->size(), MOST_ITEMS)))
    items.push_back(kv_WebValue(Held(m_value, &item)));
  return items;
}

bool kv_WebValue::isObject() const { return m_value && m_value->is_object(); }

bool kv_WebValue::isPresent() const {
  if (!m_value) return false;
  if (m_value->is_boolean()) return m_value->get<bool>();
  if (m_value->is_number()) return m_value->get<double>() != 0;
  // An empty list or object counts as present, and so does the text "0", unlike the number 0.
  return m_value->is_structured() || !text().empty();
}

std::string kv_WebValue::text() const {
  if (!m_value) return "";
  if (m_value->is_string()) return m_value->get<std::string>();
  if (m_value->is_number_float()) return kv_NumberText(m_value->get<double>());
  return m_value->is_number() || m_value->is_boolean() ? m_value->dump() : "";
}

std::string kv_WebValue::decoded() const { return qd_WebRequestHelper::DeCodeURL(text()); }

int kv_WebValue::integer() const { return kv_ToInt(kv_TextNumber(text())); }

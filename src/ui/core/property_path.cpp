#include "ui/core/property_path.h"

#include <algorithm>

#include "base/misses.h"
#include "ui/core/control.h"
#include "ui/core/property.h"

static constexpr int MAX_FINDERS = 64;  // no tree is deeper

void kv_PropertyPath::lookUp(const kv_PropertyTable& table) const {
  m_table = &table;
  m_rest = nullptr;
  m_property = table.find(m_text);
  if (m_property && m_property->set) return;

  const std::size_t dot = m_text.find('.');
  m_property = table.find(std::string_view(m_text).substr(0, dot));
  if (dot != std::string::npos && m_property && m_property->find && std::ranges::count(m_text, '.') <= MAX_FINDERS) {
    m_rest = std::make_shared<kv_PropertyPath>(m_text.substr(dot + 1));
    return;
  }
  m_property = nullptr;
  kv_Misses::report(kv_MissKind::CONTROL, m_text);
}

kv_PropertyPath::End kv_PropertyPath::follow(kv_CoreControl& from) const {
  if (const kv_PropertyTable& table = from.properties(); &table != m_table) lookUp(table);
  if (!m_rest) return {&from, m_property};
  kv_CoreControl* next = m_property->find(from);
  return next ? m_rest->follow(*next) : End();
}

kv_UIValue kv_PropertyPath::get(kv_CoreControl& from) const {
  const End end = follow(from);
  return end && end.property->get ? end.property->get(*end.control) : kv_UIValue();
}

void kv_PropertyPath::set(kv_CoreControl& from, const kv_UIValue& value) const {
  if (const End end = follow(from)) end.property->set(*end.control, value);
}

#include "ui/core/property.h"

#include <algorithm>

kv_PropertyTable::kv_PropertyTable(std::initializer_list<kv_Property> own) : m_own(own) {
  std::ranges::sort(m_own, {}, &kv_Property::name);
}

kv_PropertyTable::kv_PropertyTable(const kv_PropertyTable& base, std::initializer_list<kv_Property> own)
    : kv_PropertyTable(own) {
  m_base = &base;
}

const kv_Property* kv_PropertyTable::find(std::string_view name) const {
  const auto found = std::ranges::lower_bound(m_own, name, {}, &kv_Property::name);
  if (found != m_own.end() && found->name == name) return &*found;
  return m_base ? m_base->find(name) : nullptr;
}

#pragma once

#include <algorithm>
#include <cstddef>
#include <utility>
#include <vector>

#include "objects/ref.h"

// Objects that are updated once a frame, in the order in which they came. They may come and go during a walk: who comes
// waits for the next one, who goes before its turn is left out. Nothing is allocated once the list was as long.
template <class T>
class kv_WalkedList {
 public:
  void add(kv_Ref<T> object) { m_places.push_back(std::move(object)); }
  bool contains(const T* object) const { return object && find(object) != m_places.end(); }
  bool remove(const T* object) {
    const auto found = find(object);
    if (!object || found == m_places.end()) return false;
    // The place stays, empty, until the next walk.
    const auto gone = std::exchange(m_places[std::size_t(found - m_places.begin())], nullptr);
    return true;
  }
  template <class Function>
  void removeAll(Function each) {
    for (std::size_t i = m_places.size(); i-- > 0;)
      if (const auto gone = std::exchange(m_places[i], nullptr)) each(*gone);
  }

  template <class Function>
  void walk(Function update) {
    const std::size_t count = m_places.size();
    std::size_t kept = 0;
    for (std::size_t i = 0; i < count; ++i) {
      if (!m_places[i]) continue;
      if (kept != i) m_places[kept] = std::exchange(m_places[i], nullptr);
      const auto object = m_places[kept++];
      update(*object);
    }
    m_places.erase(m_places.begin() + std::ptrdiff_t(kept), m_places.begin() + std::ptrdiff_t(count));
  }

 private:
  auto find(const T* object) const { return std::ranges::find(m_places, object, &kv_Ref<T>::get); }

  std::vector<kv_Ref<T>> m_places;
};

#pragma once

#include <algorithm>
#include <functional>
#include <iterator>

// Small work on maps and lists of records. A search gives a pointer, or null when there is nothing.

// The value under a key of a map.
template <class Map>
auto* kv_ValueAt(Map& map, const typename Map::key_type& key) {
  const auto place = map.find(key);
  return place == map.end() ? nullptr : &place->second;
}

// The first record of a list that has the value in a field: kv_FirstWith(npcs, &CHometownNPCData::m_NPCUID, uid).
template <class List, class Field, class Value>
auto kv_FirstWith(List& list, Field field, const Value& value) -> decltype(&*std::begin(list)) {
  for (auto& record : list)
    if (std::invoke(field, record) == value) return &record;
  return nullptr;
}

// Takes out the entry of a vector that a search has given. False for null.
template <class List>
bool kv_EraseFound(List& list, const typename List::value_type* found) {
  if (found) list.erase(list.begin() + (found - list.data()));
  return found != nullptr;
}

// The list grows where it is too short, and keeps what stands behind the entries.
template <class List>
void kv_WriteOverFront(List& list, const List& entries) {
  if (list.size() < entries.size()) list.resize(entries.size());
  std::copy(entries.begin(), entries.end(), list.begin());
}

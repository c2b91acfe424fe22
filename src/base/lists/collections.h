#pragma once

#include <algorithm>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <iterator>
#include <type_traits>
#include <utility>
#include <vector>

#include "base/maths/numbers.h"

// Helpers for the lists and maps of the client. Every comparator answers positive when its first argument belongs
// before the second, so "second key minus first key" sorts ascending.

namespace qd_ArrayHelper {

template <class List>
void Destory(List& list, bool isDispose = true);

// Disposes what can be disposed: an object, or those that a list holds. Everything else ends by itself.
template <class T>
void disposeEntry(T& entry) {
  if constexpr (requires { entry->dispose(); })
    if (entry) entry->dispose();
}
template <class T>
void disposeEntry(std::vector<T>& entries) {
  Destory(entries);
}

// Takes the entries out from the end and disposes each, which may change the list. A list of fixed length keeps it,
// with empty places.
template <class List>
void Destory(List& list, bool isDispose) {
  if constexpr (requires { list.pop_back(); }) {
    while (!list.empty()) {
      auto last = std::move(list.back());
      list.pop_back();
      if (isDispose) disposeEntry(last);
    }
  } else {
    for (auto place = std::rbegin(list); place != std::rend(list); ++place) {
      auto entry = std::exchange(*place, {});
      if (isDispose) disposeEntry(entry);
    }
  }
}

// From `from` up to but not including `to`; the list grows where it is too short.
template <class T>
void FillRange(std::vector<T>& list, int from, int to, const std::type_identity_t<T>& value) {
  from = std::max(from, 0);
  if (to <= from) return;
  if (list.size() < std::size_t(to)) list.resize(std::size_t(to));
  std::fill(list.begin() + from, list.begin() + to, value);
}
template <class T>
void Set(std::vector<T>& list, int size, const std::type_identity_t<T>& value) {
  FillRange(list, 0, size, value);
}
template <class T>
void Fill(std::vector<T>& list, const std::type_identity_t<T>& value) {
  std::ranges::fill(list, value);
}

// SetMultiDimension(grid, 2, 3) gives two lists of three empty entries.
template <class T, class... More>
void SetMultiDimension(std::vector<T>& list, int size, More... more) {
  Set(list, size, T{});
  if constexpr (sizeof...(more) > 0)
    for (int i = 0; i < size; ++i) SetMultiDimension(list[std::size_t(i)], more...);
}

// The two may be one list and the ranges may overlap. Past its end the source is empty; the target grows.
template <class T>
void RangeCopy(const std::vector<T>& source, std::size_t sourceStart, std::vector<T>& target, std::size_t targetStart,
               std::size_t length) {
  std::vector<T> copied(length);
  for (std::size_t i = 0; i < length && sourceStart + i < source.size(); ++i) copied[i] = source[sourceStart + i];
  if (target.size() < targetStart + length) target.resize(targetStart + length);
  std::ranges::move(copied, target.begin() + std::ptrdiff_t(targetStart));
}
template <class T>
void CopyTo(const std::vector<T>& source, std::vector<T>& target) {
  RangeCopy(source, 0, target, 0, source.size());
}
template <class T>
void RangeCloneTo(const std::vector<T>& source, std::size_t sourceStart, std::vector<T>& target,
                  std::size_t targetStart, std::size_t length) {
  std::vector<T> clones;
  for (std::size_t i = 0; i < length; ++i) clones.push_back(source.at(sourceStart + i)->clone());
  RangeCopy(clones, 0, target, targetStart, length);
}
template <class T>
void CloneTo(const std::vector<T>& source, std::vector<T>& target) {
  RangeCloneTo(source, 0, target, 0, source.size());
}

template <class List, class T>
int Find(const List& list, const T& value) {
  const auto found = std::ranges::find(list, value);
  return found == std::ranges::end(list) ? -1 : int(found - std::ranges::begin(list));
}
template <class List, class T>
bool Contains(const List& list, const T& value) {
  return Find(list, value) >= 0;
}

template <class T>
std::vector<T> Reverse(const std::vector<T>& list) {
  return {list.rbegin(), list.rend()};
}
template <class T>
void InsertAt(std::vector<T>& list, std::size_t index, std::type_identity_t<T> value) {
  list.insert(list.begin() + std::ptrdiff_t(std::min(index, list.size())), std::move(value));
}
// Takes out the first entry that equals the value and gives it; an empty one when there is none.
template <class T>
T SpliceObject(std::vector<T>& list, const std::type_identity_t<T>& value) {
  const auto found = std::ranges::find(list, value);
  if (found == list.end()) return T{};
  T taken = std::move(*found);
  list.erase(found);
  return taken;
}

template <class List, class Compare>
void Sort(List& list, Compare compare) {
  std::stable_sort(std::begin(list), std::end(list),
                   [&](const auto& a, const auto& b) { return std::invoke(compare, a, b) > 0; });
}

// Sorts in place without allocating. The gaps decide where equal entries end up, so they stay as they are.
template <class List, class Compare>
void ShellSort(List& list, Compare compare) {
  const std::size_t size = std::size(list);
  for (std::size_t gap = (size + 1) / 2; gap != 0 && size > 0; gap = std::size_t(kv_Round(double(gap) / 2.2))) {
    for (std::size_t i = gap; i < size; ++i) {
      auto held = std::move(list[i]);
      std::size_t j = i;
      for (; j >= gap && compare(list[j - gap], held) < 0; j -= gap) list[j] = std::move(list[j - gap]);
      list[j] = std::move(held);
    }
  }
}

template <class List, class Compare>
void QuickSort(List& list, Compare compare) {
  auto sort = [&](auto& self, std::ptrdiff_t low, std::ptrdiff_t high) -> void {
    while (low < high) {
      std::swap(list[std::size_t(low)], list[std::size_t((low + high + 1) / 2)]);
      std::ptrdiff_t last = low;
      for (std::ptrdiff_t i = low + 1; i <= high; ++i)
        if (compare(list[std::size_t(low)], list[std::size_t(i)]) < 0)
          std::swap(list[std::size_t(++last)], list[std::size_t(i)]);
      std::swap(list[std::size_t(low)], list[std::size_t(last)]);
      // Only the smaller side goes deeper, or many equal entries would use up the stack.
      if (last - low < high - last) self(self, low, last - 1), low = last + 1;
      else self(self, last + 1, high), high = last - 1;
    }
  };
  sort(sort, 0, std::ptrdiff_t(std::size(list)) - 1);
}

}  // namespace qd_ArrayHelper

namespace qd_VectorHelper = qd_ArrayHelper;  // the client has one kind of list

namespace qd_DictionaryHelper {

template <class Map>
auto GetKeys(const Map& map) {
  std::vector<typename Map::key_type> keys;
  keys.reserve(map.size());
  for (auto& [key, value] : map) keys.push_back(key);
  return keys;
}

// Empties the map. What a value does while it is disposed may change the map, too.
template <class Map>
void Destroy(Map& map, bool isDispose = true) {
  const auto keys = GetKeys(map);
  for (auto key = keys.rbegin(); key != keys.rend(); ++key) {
    auto entry = map.extract(*key);
    if (entry && isDispose) qd_ArrayHelper::disposeEntry(entry.mapped());
  }
}

// A key that holds null counts as missing.
template <class Map>
bool Exist(const Map& map, const typename Map::key_type& key) {
  const auto found = map.find(key);
  if (found == map.end()) return false;
  if constexpr (requires { found->second == nullptr; }) return !(found->second == nullptr);
  return true;
}
template <class Map>
typename Map::mapped_type Get(const Map& map, const typename Map::key_type& key) {
  const auto found = map.find(key);
  return found == map.end() ? typename Map::mapped_type{} : found->second;
}
template <class Map>
std::uint32_t GetLength(const Map& map) {
  return std::uint32_t(map.size());
}

// Visits the values of the keys that are there now, though the function may change the map.
template <class Map, class Function>
void ForEach(Map& map, Function function) {
  for (auto& key : GetKeys(map)) {
    auto value = Get(map, key);
    function(value);
  }
}

template <class Map>
void CopyTo(const Map& source, Map& target, bool bOverWrite = true) {
  for (auto& [key, value] : source)
    if (bOverWrite || !Exist(target, key)) target[key] = value;
}

}  // namespace qd_DictionaryHelper

#pragma once

#include <algorithm>
#include <array>
#include <cstdint>
#include <span>
#include <vector>

#include "objects/ref.h"

// Sorts the rows of a list by the key that the player has chosen, and then by the others in the order of their table.
// What none of them tells apart keeps its order. Each row is asked once for its values.
//
//   using Key = SortKey<db_CostumeEquip>;
//   constexpr Key KEYS[] = {
//       {GRADE, &kv_ConstTIDs::USECOSTUMEITEM_SORT_GRADE, [](const auto& row) { return SortValues{-grade(row)}; }},
//       …};
//   sortByChain(rows, std::span<const Key>(KEYS), m_sortType);
//   button.setText(localText(sortLabel(std::span<const Key>(KEYS), m_sortType)));

using SortValues = std::array<double, 3>;  // smaller ones first, and the next where one is equal

template <class Row>
struct SortKey {
  int type;  // the screen's number for it
  const std::uint32_t* label;
  SortValues (*valuesOf)(const Row&);
};

template <class Row>
std::span<const SortKey<Row>> onlyKey(std::span<const SortKey<Row>> keys, int type) {
  const auto key = std::ranges::find(keys, type, &SortKey<Row>::type);
  return keys.subspan(std::size_t(key - keys.begin()), key == keys.end() ? 0 : 1);
}

template <class Row>
std::uint32_t sortLabel(std::span<const SortKey<Row>> keys, int type) {
  const auto key = onlyKey(keys, type);
  return key.empty() ? 0 : *key.front().label;
}

template <class Row, class Key>
void sortByChain(std::vector<kv_Ref<Row>>& rows, std::span<const SortKey<Key>> keys, int chosen) {
  std::vector<SortKey<Key>> chain(keys.begin(), keys.end());
  std::ranges::stable_partition(chain, [=](const auto& key) { return key.type == chosen; });

  std::vector<SortValues> values;  // of all rows, each along the chain
  values.reserve(rows.size() * chain.size());
  for (const auto& row : rows)
    for (const auto& key : chain) values.push_back(key.valuesOf(*row));
  const auto valuesAt = [&](std::size_t row) { return std::span(values).subspan(row * chain.size(), chain.size()); };

  std::vector<std::size_t> order(rows.size());
  std::ranges::generate(order, [next = std::size_t()]() mutable { return next++; });
  std::ranges::stable_sort(order, [&](auto left, auto right) {
    return std::ranges::lexicographical_compare(valuesAt(left), valuesAt(right));
  });
  std::vector<kv_Ref<Row>> sorted;
  sorted.reserve(rows.size());
  for (const std::size_t row : order) sorted.push_back(std::move(rows[row]));
  rows = std::move(sorted);
}

#pragma once

#include <algorithm>
#include <functional>
#include <vector>

// Orders the rows of a list by several keys. Unlike the engine's comparators, these answer negative when the first
// belongs before the second.
//   Sort(fellows, {byKey(rarityOf), byKey(&CFellowData::m_sLevel, false)});  // the rarest first, of those the lowest
namespace qd_UIDataSettingHelper {

template <class T>
using Comparator = std::function<int(const T&, const T&)>;

// The first comparator that tells two apart decides. What none tells apart keeps its order.
template <class List>
void Sort(List& target, const std::vector<Comparator<typename List::value_type>>& comparators) {
  std::stable_sort(target.begin(), target.end(), [&](const auto& left, const auto& right) {
    for (const auto& compare : comparators)
      if (const int order = compare(left, right)) return order < 0;
    return false;
  });
}

// The key is a function or a member. Gives 0 where an object is a null pointer, or its key an empty optional.
template <class T, class Key>
int SortByPropertyName(const T& left, const T& right, const Key& key, bool isDescend = true) {
  if constexpr (requires { *left, bool(left); }) {
    if (!left || !right) return 0;
  }
  const auto &a = std::invoke(key, left), &b = std::invoke(key, right);
  if constexpr (requires { a.has_value(); }) {
    if (!a || !b) return 0;
  }
  const int order = int(b < a) - int(a < b);
  return isDescend ? -order : order;
}

template <class Key>
auto byKey(Key key, bool isDescend = true) {
  return [=](const auto& left, const auto& right) { return SortByPropertyName(left, right, key, isDescend); };
}

}  // namespace qd_UIDataSettingHelper

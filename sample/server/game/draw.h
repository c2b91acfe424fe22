#pragma once

#include <functional>

// One of the rows, each as often as its share says; null when none has a share. The dice lie from 0 to below 1.
template <class Rows, class Share>
auto drawByShare(const Rows& rows, Share share, double dice) -> decltype(&*rows.begin()) {
  int sum = 0;
  for (const auto& row : rows) sum += std::invoke(share, row);
  double left = dice * sum;
  for (const auto& row : rows)
    if ((left -= std::invoke(share, row)) < 0) return &row;
  return nullptr;
}

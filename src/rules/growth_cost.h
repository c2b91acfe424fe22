#pragma once

#include <algorithm>
#include <cstdint>
#include <functional>
#include <limits>
#include <vector>

// What a step of growth takes from the player.
struct GrowthCost {
  struct Item {
    int cid = 0, count = 0;  // 0 where the table leaves a gap, and for an item that no longer exists
  };
  using Held = std::function<int(int cid)>;  // how many of an item count

  bool isPayable(int money, const Held& held) const {
    return money >= brem && std::ranges::all_of(items, [&](const Item& item) {
             return item.cid == 0 || item.count <= 0 || held(item.cid) >= item.count;
           });
  }

  int brem = 0;
  std::vector<Item> items;  // in the table's order
  bool isComplete = true;   // else a row is missing: screens show no cost, but what is known must be paid
};

// Sums of many fellows and hostile answers stay within the numbers of the protocol.
constexpr int limitedInt(std::int64_t value) {
  using Limits = std::numeric_limits<int>;
  return int(std::clamp<std::int64_t>(value, Limits::min(), Limits::max()));
}

// A step is expected to be a big success from this on. The server alone knows whether it becomes one.
constexpr bool isBigSuccessExpected(double ratio) { return ratio >= 25; }

#pragma once

#include <string_view>
#include <vector>

struct kv_MissionExInfoType;

// One of the rewards that a mission gives once each.
struct CollectedReward {
  int category = 0;  // as MissionReward finds it
  std::string_view key;
  bool hasIt = false;  // the player has had it
};

// The five of the collection, then the one for having them all. Nothing without a whole collection.
std::vector<CollectedReward> collectionOf(const kv_MissionExInfoType& mission);

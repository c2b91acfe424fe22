#pragma once

#include <algorithm>
#include <array>
#include <climits>
#include <optional>
#include <string_view>
#include <utility>
#include <vector>

#include "base/maths/geometry.h"
#include "data/enums/enumeration.h"

// How many of a party's four stand in front, and where its leader does.
KV_ENUM_UNKNOWN(0, kv_FellowFormationType, NONE, FORWARD_ALL, FORWARD_3_FORWARD_PC, FORWARD_2_FORWARD_PC,
                FORWARD_1_FORWARD_PC, FORWARD_3_BACK_PC, FORWARD_2_BACK_PC, FORWARD_1_BACK_PC, BACK_ALL);

namespace kv_FellowRaceTypePriorityTable {
int Priority(int race);  // 0 stands first; -1 for no RaceType
}

// Where a fellow belongs in the order of a party. One whose rows are missing comes last.
struct kv_FellowStanding {
  int setPosition = INT_MAX;  // of its class, a PartyPositionType
  int race = -1;              // a RaceType
};
kv_FellowStanding kv_StandingOf(int fellow, int fellowsClass);

// The places of the fellows around their leader.
class kv_FellowFormationTable {
 public:
  static constexpr int SLOTS = 3;

  static kv_FellowFormationTable& INST();
  bool Load(std::string_view path);

  // The fellows that a formation names, those of the front first, then by race. What has no such fellow is left out.
  // standingOf(fellow) gives its kv_FellowStanding, by kv_StandingOf().
  template <class FellowDB>
  static auto GetSortedFellowListFromFormationData(const FellowDB& fellowDB, const auto& formation, auto&& standingOf) {
    using Fellow = typename FellowDB::mapped_type;
    std::vector<std::pair<std::pair<int, unsigned>, Fellow>> order;
    for (const auto& entry : formation)
      if (const auto found = fellowDB.find(entry.m_FellowUID); found != fellowDB.end()) {
        const kv_FellowStanding standing = standingOf(found->second);
        const auto priority = unsigned(kv_FellowRaceTypePriorityTable::Priority(standing.race));
        order.push_back({{standing.setPosition, priority}, found->second});
      }
    std::ranges::stable_sort(order, {}, [](const auto& place) { return place.first; });
    std::vector<Fellow> fellows;
    for (auto& place : order) fellows.push_back(std::move(place.second));
    return fellows;
  }

  static int FindFormationType(int leaderPosition, int fellowsInFront);

  // The place of the fellow with that number in the order. Codes 1 and 8 are the directions to the left. Nothing for
  // the type NONE or a number that is too high.
  std::optional<kv_Vector3D> Find(const kv_Vector3D& leader, int direction, int type, int fellow,
                                  bool onScreen = false) const;

 private:
  struct Offset {
    int across = 0, along = 0;  // the leader's direction
  };
  std::array<std::array<Offset, SLOTS>, kv_FellowFormationType::MAX> m_offsets;
};

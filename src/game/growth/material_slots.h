#pragma once

#include <functional>
#include <vector>

#include "data/actor_records.h"
#include "protocol/records/fellow_records.h"

// The fellows that a growth step shall use up, by uid in so many slots, which may have gaps. A fellow that the player
// has no more leaves its slot empty.
class MaterialSlots {
 public:
  MaterialSlots() = default;
  explicit MaterialSlots(std::size_t count) : m_uids(count) {}

  int count() const { return int(m_uids.size()); }
  const CFellowData* fellow(int slot) const;  // null in an empty slot
  int slotOf(std::uint32_t uid) const;        // -1 for none
  int firstEmpty() const;                     // -1 when all are filled
  bool isEmpty() const { return fellows().empty(); }

  // Takes a fellow out that is in, and else puts it into the current slot or, when that is filled, into the first empty
  // one. Gives the slot that is current then.
  int tap(std::uint32_t uid, int current);
  void put(int slot, std::uint32_t uid);  // in the place of whoever is there; 0 empties it

  std::vector<CFellowData> fellows() const;  // copies, in the order of the slots
  kv_List<CFellowUIDData> request() const;   // alike
  bool isAnyInPartyOrPartner() const;        // then the player is warned
  void leaveOutPartyAndPartner();            // who may have become that since they were chosen
  // Whether the player has another fellow that is taken.
  bool canTakeMore(const std::function<bool(const CFellowData&)>& takes) const;

 private:
  std::vector<std::uint32_t> m_uids;  // 0: empty
};

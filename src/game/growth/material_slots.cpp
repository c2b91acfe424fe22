/*
 * Keeps the chosen fellows as bare uids and looks each one up in the player's fellows when asked.
 * The lists, the request and the party check all go through fellow(), so a uid whose fellow is
 * gone drops out of them by itself.
 */
#include "game/growth/material_slots.h"

#include <algorithm>

#include "game/party/fellow_picker.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"

const CFellowData* MaterialSlots::fellow(int slot) const {
  const bool isFilled = slot >= 0 && slot < count() && m_uids[std::size_t(slot)] != 0;
  return isFilled ? kv_UserDB::FellowModel().GetFellowData(m_uids[std::size_t(slot)]) : nullptr;
}

int MaterialSlots::slotOf(std::uint32_t uid) const {
  // 0 marks an empty slot, so a search for it would find a gap and not a fellow.
  const auto found = uid != 0 ? std::ranges::find(m_uids, uid) : m_uids.end();
  return found != m_uids.end() ? int(found - m_uids.begin()) : -1;
}

int MaterialSlots::firstEmpty() const {
  for (int slot = 0; slot < count(); ++slot)
    if (!fellow(slot)) return slot;
  return -1;
}

// With the slots 5, 0, 7 and slot 0 current, a tap on 9 fills slot 1 and gives 1; a tap on 7
// empties slot 2 and gives 2. With all slots filled, a tap on a new fellow changes nothing.
int MaterialSlots::tap(std::uint32_t uid, int current) {
  if (const int filled = slotOf(uid); filled != -1) return put(filled, 0), filled;
  const int free = fellow(current) ? firstEmpty() : current;
  if (free < 0 || free >= count()) return current;
  put(free, uid);
  return free;
}

void MaterialSlots::put(int slot, std::uint32_t uid) {
  if (slot >= 0 && slot < count()) m_uids[std::size_t(slot)] = uid;
}

std::vector<CFellowData> MaterialSlots::fellows() const {
  std::vector<CFellowData> filled;
  for (int slot = 0; slot < count(); ++slot)
    if (const CFellowData* const each = fellow(slot)) filled.push_back(*each);
  return filled;
}

kv_List<CFellowUIDData> MaterialSlots::request() const {
  kv_List<CFellowUIDData> uids;
  for (const CFellowData& each : fellows()) uids.push_back({each.m_FellowUID});
  return uids;
}

// With no fellow chosen this is false, as all_of holds for an empty list.
bool MaterialSlots::isAnyInPartyOrPartner() const { return !std::ranges::all_of(fellows(), isSpare); }

void MaterialSlots::leaveOutPartyAndPartner() {
  // fellows() gives copies, so slots can be emptied during the loop.
  for (const CFellowData& each : fellows())
    if (!isSpare(each)) put(slotOf(each.m_FellowUID), 0);
}

// Does not ask whether a slot is free; materialRows sees to that with firstEmpty().
bool MaterialSlots::canTakeMore(const std::function<bool(const CFellowData&)>& takes) const {
  return std::ranges::any_of(kv_UserDB::FellowModel().FellowInfos(),
                             [&](const auto& entry) { return slotOf(entry.first) == -1 && takes(entry.second); });
}

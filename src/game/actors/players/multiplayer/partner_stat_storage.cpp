/*
 * Keeps copies of partner records in two maps keyed by user uid, with `isBasic` choosing the map.
 * A lookup by partner uid walks the whole map, since only the user's uid is a key. The local
 * player's record is tied to the fellow model both ways: storing it sends an event there, and
 * growth of the fellow is read back from there.
 */
#include "game/actors/players/multiplayer/partner_stat_storage.h"

#include "objects/client_state.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"

kv_SwitchingFellowStatStorage& kv_SwitchingFellowStatStorage::INST() {
  static auto& storage = kv_ClientState<kv_SwitchingFellowStatStorage>();
  return storage;
}

void kv_SwitchingFellowStatStorage::Store(std::uint32_t userUid, const CPartnerData* partner, bool isBasic) {
  if (!partner) return;
  table(isBasic)[userUid] = *partner;
  // Sent for either table, as soon as the copy is in place.
  if (userUid == kv_UserDB::UserStatusModel().UID())
    kv_UserDB::FellowModel().DispatchEventWith(kv_EventType_Fellow::SET_MULTI_SWITCH_FELLOW, *partner);
}

void kv_SwitchingFellowStatStorage::Remove(std::uint32_t userUid, bool isBasic) {
  // No return here: with `isBasic` the user leaves both tables, without it only that of the
  // entities.
  if (isBasic) m_basic.erase(userUid);
  m_entities.erase(userUid);
}

void kv_SwitchingFellowStatStorage::onFellowGrown(std::uint32_t fellowUid) {
  const CFellowData* const fellow = kv_UserDB::FellowModel().GetFellowData(fellowUid);
  CPartnerData* const partner = GetPartnerData(kv_UserDB::UserStatusModel().UID(), true);
  // The uid check keeps the growth of some other fellow out of the record. Only the fellow's part
  // is replaced; the uids beside it stay.
  if (fellow && partner && partner->m_PartnerData.m_FellowUID == fellowUid) partner->m_PartnerData = *fellow;
}

CPartnerData* kv_SwitchingFellowStatStorage::GetPartnerData(std::uint32_t userUid, bool isBasic) {
  const auto found = table(isBasic).find(userUid);
  return found == table(isBasic).end() ? nullptr : &found->second;
}

CPartnerData* kv_SwitchingFellowStatStorage::GetPartnerDataByPartnerUid(std::uint32_t partnerUid, bool isBasic) {
  for (auto& [userUid, partner] : table(isBasic))
    if (partner.m_PartnerUID == partnerUid) return &partner;
  return nullptr;
}

std::uint32_t kv_SwitchingFellowStatStorage::GetUserUidByPartnerUid(std::uint32_t partnerUid, bool isBasic) {
  const CPartnerData* const partner = GetPartnerDataByPartnerUid(partnerUid, isBasic);
  return partner ? partner->m_UserUID : 0;
}

std::vector<std::uint32_t> kv_SwitchingFellowStatStorage::GetUserUidList() const {
  std::vector<std::uint32_t> users;
  for (const auto& [userUid, partner] : m_basic) users.push_back(partner.m_UserUID);
  return users;
}

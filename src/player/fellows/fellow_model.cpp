/*
 * Holds the player's fellows by their UID, the formations they stand in, and the current partner.
 * Answers from the server are applied to the stored records, and formation changes are told to
 * listeners. The partner carries its own copy of a fellow's record, so changes to a stored fellow
 * must be passed on to it. Fellows and formations are separate: removing a fellow here does not
 * take it out of its formations.
 */
#include "player/fellows/fellow_model.h"

#include "base/lists/lookup.h"
#include "data/enums/character_types.h"
#include "player/progress/mission_events.h"
#include "player/user_db.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/login_messages.h"

using Event = kv_EventType_Fellow;

void kv_FellowModel::dispose() {
  ClearAll();
  m_partner.reset();
  kv_DataModelBase::dispose();
}

void kv_FellowModel::ClearAll() {
  clearStorage();
  m_playing.clear();
}

// Leaves the partner and m_playing alone; ClearAll() clears the latter too, and dispose() also
// lets the partner go.
void kv_FellowModel::clearStorage() {
  changed();
  m_fellows.clear();
  m_formations.clear();
  m_count = 0;
}

// The storage may come in several parts, and each adds to what is there. Listeners hear of it only
// with the part that has nothing remaining after it.
void kv_FellowModel::InitAllStorage(const CPacket_FELLOW_INFO_RES& part) {
  InitFlagOn();
  // A fellow already known is overwritten but not counted again, which keeps m_count equal to the
  // number of records.
  for (const CFellowData& fellow : part.m_FellowDataVec)
    if (m_fellows.insert_or_assign(fellow.m_FellowUID, fellow).second) ++m_count;
  for (const CFormationData& place : part.m_FormationDataVec) m_formations[place.m_sNumber].push_back(place);
  if (part.m_sRemainCount == 0) DispatchEventNow(Event::INIT_FELLOW_DATAMODEL);

  kv_UserDB::AddEventListener<&kv_FellowModel::onEndMission>(kv_EventType_Mission::END_MISSION, this);
  kv_UserDB::AddEventListener<&kv_FellowModel::setPartner>(Event::INIT_MULTI_SWITCH_FELLOW, this);
  kv_UserDB::AddEventListener<&kv_FellowModel::setPartner>(Event::SET_MULTI_SWITCH_FELLOW, this);
}

// Unlike InitAllStorage(), this keeps the record already held under the same UID.
void kv_FellowModel::AddFellowData(const CFellowData& fellow) {
  changed();
  if (m_fellows.try_emplace(fellow.m_FellowUID, fellow).second) ++m_count;
}

// Only the UID is read, so a record with nothing else filled in will do. An unknown one changes
// neither the count nor the partner.
void kv_FellowModel::DeleteFellowData(const CFellowData& fellow) {
  changed();
  const std::uint32_t uid = fellow.m_FellowUID;  // the record may be the one that goes
  if (m_fellows.erase(uid) == 0) return;
  --m_count;
  if (isPartner(uid)) m_partner.reset();
}

CFellowData* kv_FellowModel::GetFellowData(std::uint32_t uid) { return kv_ValueAt(m_fellows, uid); }

// The class level is set to the answer's value, while the one bonus it names grows by 1. The
// consumed fellows go even if the reinforced one is not found.
void kv_FellowModel::ReinforceFellow(const CPacket_FELLOW_CLASS_LEVEL_UP_RES& answer) {
  changed();
  if (CFellowData* fellow = GetFellowData(answer.m_FellowUID)) {
    fellow->m_sClassLevel = answer.m_nClassLevel;
    if (answer.m_sBonusStats == FellowBonusStatsType::HP) ++fellow->m_sBonusStatsHP;
    if (answer.m_sBonusStats == FellowBonusStatsType::ATK) ++fellow->m_sBonusStatsATK;
    if (answer.m_sBonusStats == FellowBonusStatsType::DEF) ++fellow->m_sBonusStatsDEF;
    refreshPartner(*fellow);
  }
  removeConsumed(answer.m_RemovedFellowVec);
}

void kv_FellowModel::CombineFellow(const CPacket_FELLOW_BASE_LEVEL_UP_RES& answer) {
  setLevel({answer.m_FellowUID, answer.m_nBaseLevel, answer.m_nBaseExp});
  removeConsumed(answer.m_RemovedFellowVec);
}

// Level and experience are the totals reached, not gains to be added.
void kv_FellowModel::setLevel(const CFellowRewardData& reached) {
  changed();
  CFellowData* fellow = GetFellowData(reached.m_FellowUID);
  if (!fellow) return;
  fellow->m_sLevel = reached.m_nLevel;
  fellow->m_unExp = std::uint32_t(reached.m_nExp);
  refreshPartner(*fellow);
}

// The record keeps its UID and origin and is otherwise built anew, so fields not named here, such
// as experience and bonus stats, fall back to their defaults. The new value is complete before it
// is assigned, so reading the old record inside it works.
void kv_FellowModel::ClassUpgradeFellow(const CPacket_FELLOW_CLASS_UPGRADE_RES& answer) {
  changed();
  CFellowData* fellow = GetFellowData(answer.m_FellowUID);
  if (!fellow) return;
  // All progress starts anew, whatever experience the answer names.
  *fellow = {.m_FellowUID = fellow->m_FellowUID,
             .m_FellowCID = answer.m_NewFellowCID,
             .m_ClassCID = answer.m_NewClassCID,
             .m_sLevel = answer.m_sNewBaseLevel,
             .m_sClassLevel = answer.m_sNewClassLevel,
             .m_FellowOriginCID = fellow->m_FellowOriginCID};
  refreshPartner(*fellow);
}

// To be called after every change to a stored fellow, or the partner would show the old values.
void kv_FellowModel::refreshPartner(const CFellowData& fellow) {
  if (isPartner(fellow.m_FellowUID)) m_partner->m_PartnerData = fellow;
}

void kv_FellowModel::removeConsumed(const std::vector<CFellowUIDData>& consumed) {
  for (const CFellowUIDData& fellow : consumed) DeleteFellowData({.m_FellowUID = fellow.m_FellowUID});
}

void kv_FellowModel::AddFormationInfo(const CPacket_ADD_FELLOW_FORMATION_RES& answer) {
  const CFormationData place{answer.m_FellowUID, answer.m_sNumber, answer.m_sSlot};
  m_formations[answer.m_sNumber].push_back(place);
  DispatchEventNow(Event::ADD_FORMATION, place);
}

void kv_FellowModel::RemoveFormationInfo(const CPacket_REMOVE_FELLOW_FORMATION_RES& answer) {
  RemoveFormationFellow(answer.m_sNumber, answer.m_FellowUID);
}

// An unknown formation is passed over silently. In a known one the event goes out even if the
// fellow was not there, and then carries no place.
void kv_FellowModel::RemoveFormationFellow(int formation, std::uint32_t uid) {
  Formation* places = kv_ValueAt(m_formations, formation);
  if (!places) return;
  const CFormationData* place = kv_FirstWith(*places, &CFormationData::m_FellowUID, uid);
  // Copied before the erasure, which would leave the pointer without its record.
  const auto removed = place ? std::optional(*place) : std::nullopt;
  kv_EraseFound(*places, place);
  DispatchEventNow(Event::REMOVE_FORMATION, removed);
}

void kv_FellowModel::removeFromFormations(std::uint32_t uid) {
  std::vector<int> numbers;  // found first, since listeners may change the formations
  for (const auto& [number, places] : m_formations)
    for (const CFormationData& place : places)
      if (place.m_FellowUID == uid) numbers.push_back(number);
  // A number stands here once for each place found, and each call removes one place, so a fellow
  // listed twice in a formation goes completely.
  for (int number : numbers) RemoveFormationFellow(number, uid);
}

// Both fellows must already stand in this formation; otherwise nothing changes and no event goes
// out.
void kv_FellowModel::ReplaceFormationInfo(const CPacket_REPLACE_FELLOW_FORMATION_RES& answer) {
  Formation* places = kv_ValueAt(m_formations, answer.m_sNumber);
  if (!places) return;
  CFormationData* added = kv_FirstWith(*places, &CFormationData::m_FellowUID, answer.m_AddUID);
  CFormationData* removed = kv_FirstWith(*places, &CFormationData::m_FellowUID, answer.m_RemoveUID);
  if (!added || !removed) return;
  std::swap(*added, *removed);
  DispatchEventNow(Event::REPLACE_FORMATION);
}

const kv_FellowModel::Formation* kv_FellowModel::CurrentFormationInfo() const {
  return kv_ValueAt(m_formations, CURRENT_FORMATION);
}

// Null both when there is no current formation and when the fellow is not in it. The pointer leads
// into the list, so it must not be kept across changes to the formation.
const CFormationData* kv_FellowModel::GetCurrentFormationFellow(std::uint32_t uid) const {
  const Formation* places = CurrentFormationInfo();
  return places ? kv_FirstWith(*places, &CFormationData::m_FellowUID, uid) : nullptr;
}

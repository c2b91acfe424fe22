/*
 * Keeps the player's achievements in two maps by id, in progress and complete, and derives from
 * them the display order and the lists of what is ready to claim. Packets and single updates
 * change the maps; rebuildReadyLists then works out the ready lists again, and events go out last.
 * The counts read m_order and m_ready, so a change to m_progressing without a rebuild would leave
 * them out of step. The marks of new achievements live in local storage, apart from the maps.
 */
#include "player/progress/achievement_manager.h"

#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/world/quest_tables.h"
#include "files/local_storage.h"
#include "player/progress/game_event_model.h"
#include "player/user_db.h"
#include "protocol/messages/quest_messages.h"

namespace {

constexpr std::uint32_t MARKS = kv_StorageType::E_STORAGE_TYPE_ACHIVEMENT_NEW;
constexpr const char* NEW = "y";

bool isId(int id) { return id >= 1 && id <= kv_DataFactory::AchievementInfo().Count(); }
const kv_AchievementInfoType* rowOf(int id) { return kv_DataFactory::AchievementInfo().Get(id); }

}  // namespace

void kv_AchievementManager::dispose() {
  ClearAll();
  kv_DataModelBase::dispose();
}

void kv_AchievementManager::ClearAll() {
  m_progressing.clear();
  m_complete.clear();
  m_order.clear();
  rebuildReadyLists();
}

void kv_AchievementManager::InitAchievementDataList(const CPacket_ACHIEVEMENT_INFO_RES& answer) {
  if (answer.m_AchievementDataVec.empty()) return;
  for (const CAchievementData& record : answer.m_AchievementDataVec) {
    if (!isId(record.m_AchievementCID)) continue;
    // A time of 0 means that it is still in progress. Each such record goes to the front of
    // m_order, so the last one in the packet ends up first.
    if (record.m_nAchieveTime == 0) putInProgress(record);
    else m_complete[record.m_AchievementCID] = record;
  }
  rebuildReadyLists();
}

void kv_AchievementManager::AddToProgressing(const CAchievementData& opened) {
  const int id = opened.m_AchievementCID;
  if (!isId(id)) return;
  putInProgress(opened);
  rebuildReadyLists();  // it may have begun anew, or with its goal reached
  MarkAsNew(id);
  DispatchEventWith(kv_EventType_Achievement::OPEN, id);
}

void kv_AchievementManager::putInProgress(const CAchievementData& record) {
  const int id = record.m_AchievementCID;
  // The second value is false when the id was already held. Its old place must then go, or m_order
  // would list it twice: with 7, 3 held, putting 3 again gives 3, 7.
  if (!m_progressing.insert_or_assign(id, record).second) std::erase(m_order, id);
  m_order.insert(m_order.begin(), id);
}

void kv_AchievementManager::UpdateProgressing(int id, int count) {
  CAchievementData* record = kv_ValueAt(m_progressing, id);
  if (!record) return;
  // The count is a new total and replaces the old one; it is not added.
  record->m_nActionCount = count;
  rebuildReadyLists();
  DispatchEventWith(kv_EventType_Achievement::UPDATE, id, count);
}

// Taken by value, since the removal below would destroy a record passed by reference out of
// m_progressing. An id that was not in progress is still stored as complete.
void kv_AchievementManager::AddToComplete(CAchievementData completed) {
  const int id = completed.m_AchievementCID;
  if (!isId(id)) return;
  RemoveFromProgressingList(id);
  rebuildReadyLists();
  m_complete[id] = completed;
  DispatchEventWith(kv_EventType_Achievement::COMPLETE, id);
}

bool kv_AchievementManager::RemoveFromProgressingList(int id) {
  std::erase(m_order, id);
  return m_progressing.erase(id) > 0;
}

void kv_AchievementManager::recvDelete(const CPacket_ACHIEVEMENT_DELETE_NOTIFY& notice) {
  // ClearAll rebuilds the ready lists itself, and the id in the notice is not read.
  if (notice.m_bbAll) return ClearAll();
  RemoveFromProgressingList(notice.m_AchievementCID);
  RemoveFromCompleteList(notice.m_AchievementCID);
  rebuildReadyLists();
}

void kv_AchievementManager::rebuildReadyLists() {
  changed();
  m_ready.clear();
  m_readyPyx.clear();
  m_readyGoogle.clear();
  // The map is walked in ascending order of id, which leaves m_ready sorted. The binary search in
  // urgency depends on that.
  for (const auto& [id, record] : m_progressing) {
    if (!IsReadyToComplete(id)) continue;
    const int service = GetAchievementType(id);
    if (service == AchievementServiceType::QAV) m_ready.push_back(id);
    // IsReadyToComplete has already required a row, so no null pointer enters these two lists.
    if (service == AchievementServiceType::PYX) m_readyPyx.push_back(rowOf(id));
    if (service == AchievementServiceType::GooglePlay) m_readyGoogle.push_back(rowOf(id));
  }
}

const CAchievementData* kv_AchievementManager::GetProgressing(int id) const { return kv_ValueAt(m_progressing, id); }
const CAchievementData* kv_AchievementManager::GetComplete(int id) const { return kv_ValueAt(m_complete, id); }

bool kv_AchievementManager::IsReadyToComplete(int id) const {
  const CAchievementData* record = GetProgressing(id);
  const auto* row = rowOf(id);
  // Reaching the goal is enough: with a goal of 10, a count of 10 or 12 is ready and 9 is not.
  return record && row && record->m_nAchieveTime == 0 && record->m_nActionCount >= row->m_Purpose.m_nPurpose_Number;
}

int kv_AchievementManager::GetAchievementType(int id) const {
  const auto* row = rowOf(id);
  return row ? int(row->m_eServiceType) : 0;
}

bool kv_AchievementManager::isOfOutsideService(int id) const {
  const int service = GetAchievementType(id);
  return service == AchievementServiceType::PYX || service == AchievementServiceType::GooglePlay;
}

std::string kv_AchievementManager::GetAchievementID(int id) const {
  const auto* row = rowOf(id);
  return row ? row->m_Service_ID : std::string();
}

kv_AchievementManager::Urgency kv_AchievementManager::urgency(int id) const {
  const auto* row = rowOf(id);
  // What is ready is left out because GetReadyToCompleteCnt already counts it.
  if (!row || isOfOutsideService(id) || std::ranges::binary_search(m_ready, id)) return Urgency::Uncounted;
  if (!row->m_IsEvent) return Urgency::Usual;
  const CGameEventData* event = kv_UserDB::GameEventModel().Find_Achievement(id);
  // An event achievement counts only while the event model lists an event for it.
  if (!event) return Urgency::Uncounted;
  return event->m_bIsEmergency ? Urgency::Emergency : Urgency::Usual;
}

int kv_AchievementManager::GetNewCnt() const {
  // The urgency is tested first, so storage is read only for those of the usual kind.
  return int(std::ranges::count_if(m_order, [&](int id) { return urgency(id) == Urgency::Usual && IsNew(id); }));
}

int kv_AchievementManager::GetEmergencyCnt() const {
  return int(std::ranges::count_if(m_order, [&](int id) { return urgency(id) == Urgency::Emergency; }));
}

bool kv_AchievementManager::IsNew(int id) const {
  // The id is checked before the cast, so a negative one is never turned into a large unsigned
  // key.
  return isId(id) && kv_LocalStorage::INST().GetText(MARKS, std::uint32_t(id)) == NEW;
}

void kv_AchievementManager::MarkAsNew(int id) {
  if (isId(id)) kv_LocalStorage::INST().Set(MARKS, std::uint32_t(id), std::string(NEW));
}

void kv_AchievementManager::UnmarkNew(int id) { kv_LocalStorage::INST().Free(MARKS, std::uint32_t(id)); }

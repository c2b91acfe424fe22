/*
 * Remembers the cleared missions with the rewards taken from them, and gathers the figures of the
 * running mission. BeginMission empties the kills, transformations and skill chains, so whatever
 * should count for a run must be recorded after it. Loading time is apart from this: it adds up
 * over several loads until ClearTimeLog.
 */
#include "player/progress/mission_model.h"

#include "base/lists/lookup.h"
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/tables/items/reward_tables.h"
#include "data/tables/world/mission_tables.h"
#include "files/local_storage.h"
#include "protocol/messages/login_messages.h"

namespace {

// Maps a place in the collection, from 0 to 4, to its flag. The order must follow that of the
// table's collection, because collect uses one index for both.
constexpr std::array TAKEN = {&CMissionHistoryData::m_bbTakeRewardGoods1, &CMissionHistoryData::m_bbTakeRewardGoods2,
                              &CMissionHistoryData::m_bbTakeRewardGoods3, &CMissionHistoryData::m_bbTakeRewardGoods4,
                              &CMissionHistoryData::m_bbTakeRewardGoods5};

}  // namespace

void kv_MissionModel::dispose() {
  // ClearAll empties only the history, so the kills need a call of their own.
  ClearAll();
  ClearMobKilled();
  kv_DataModelBase::dispose();
}

void kv_MissionModel::RecvInitMissionHistory(const CPacket_MISSION_HISTORY_RES& answer) {
  changed();
  InitFlagOn();
  for (const CMissionHistoryData& cleared : answer.m_HistoryVec) {
    // The server's record replaces the one held, while missions missing from the answer stay.
    m_history[cleared.m_ncid] = cleared;
    kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_MISSION_STATE, std::uint32_t(cleared.m_ncid),
                                std::string(MISSION_STATE_CLEAR));
  }
}

void kv_MissionModel::RecvMissionSuccess(int mission) {
  // A mission that is already in the history keeps its record, and with it the flags of rewards
  // taken. The event goes out either way.
  m_history.try_emplace(mission, CMissionHistoryData{.m_ncid = mission});
  DispatchEventWith(kv_EventType_Mission::SUCCESS_MISSION);
}

const CMissionHistoryData* kv_MissionModel::GetMissionHistory(int mission) const {
  return kv_ValueAt(m_history, mission);
}

bool kv_MissionModel::HasTakenReward(int mission, int place) const {
  const CMissionHistoryData* const history = GetMissionHistory(mission);
  return history && place >= 0 && place < int(TAKEN.size()) && history->*TAKEN[std::size_t(place)];
}

void kv_MissionModel::UpdatedCollectItem(int mission, std::span<const CMissionRewardSlotData> received) {
  changed();
  if (CMissionHistoryData* const history = kv_ValueAt(m_history, mission)) collect(*history, received);
}

void kv_MissionModel::collect(CMissionHistoryData& history, std::span<const CMissionRewardSlotData> received) {
  const auto* row = kv_DataFactory::MissionEx().Get(history.m_ncid);
  const auto* rewards = row ? kv_DataFactory::MissionRewardExInfo().Get(row->m_cidMissionRewardCID) : nullptr;
  if (!rewards) return;

  const auto& collection = rewards->m_vecCollectionReward;
  // Stops at the shorter of the two, so entries past the fifth have no flag and are passed over.
  // Flags are only ever set here, so the same slot received twice changes nothing more.
  for (std::size_t k = 0; k < std::min(collection.size(), TAKEN.size()); ++k)
    for (const CMissionRewardSlotData& slot : received)
      if (slot.m_sRewardCategoryType == collection[k].m_eReward_Category &&
          slot.m_cidReward == kv_RewardId(collection[k].m_eReward_Category, collection[k].m_RewardCID))
        history.*TAKEN[k] = true;
}

bool kv_MissionModel::hasCollected(const CMissionHistoryData& history) {
  return std::ranges::all_of(TAKEN, [&](const auto& taken) { return history.*taken; });
}

void kv_MissionModel::BeginMission(int mission) {
  ClearMobKilled();
  ClearSkillConnectRecord();
  ClearDragonTrasformCount();
  m_doingMission = mission;
  m_running = RUNNING_MISSION_PLAYING;
}

void kv_MissionModel::EndMission(int /*mission*/) {
  // The kills and counts are left as they are, so they can still be read after the mission ends.
  m_doingMission = 0;
  m_running = RUNNING_MISSION_NONE;
}

void kv_MissionModel::BeginMissionLoading(bool timed) {
  // An untimed load still enters the loading state but leaves the stamp alone.
  if (timed) m_loadingStamp = qd_TimeHelper::GetUnpausedTick();
  m_running = RUNNING_MISSION_LOADING;
}

void kv_MissionModel::EndMissionLoading(bool timed) {
  if (!timed) return;
  const std::int64_t now = qd_TimeHelper::GetUnpausedTick();  // the pauses are counted by the clock
  // The stamp moves on to now, so no span is counted twice: begun at 1000 and ended at 1800 adds
  // 800, and another end at 1900 adds only 100.
  m_elapsedLoading += now - std::exchange(m_loadingStamp, now);
}

void kv_MissionModel::MissionMobClear(std::uint32_t uid, int monster, int spawnGrade) {
  // A later report for the same uid is dropped, and the first monster and grade stay.
  m_kills.try_emplace(uid, MobClearInfo{monster, spawnGrade});
}

void kv_MissionModel::UpdatedMobClear(std::map<int, int>& killsByMonster, int spawnGrade) const {
  for (const auto& [uid, kill] : m_kills)
    if (kill.spawnGrade == spawnGrade) ++killsByMonster[kill.monster];
}

kv_List<CMissionMonsterData> kv_MissionModel::killList() const {
  kv_List<CMissionMonsterData> list;
  // Kills of any other grade are left out. A monster killed in both grades gets two entries: two
  // normal kills and one boss kill of monster 50 give a count of 2, then a count of 1.
  for (const int grade : {MonsterSpawnGradeType::Normal, MonsterSpawnGradeType::Boss}) {
    std::map<int, int> kills;
    UpdatedMobClear(kills, grade);
    for (const auto& [monster, count] : kills)
      if (count != 0) list.push_back({monster, count, grade == MonsterSpawnGradeType::Boss});
  }
  return list;
}

void kv_MissionModel::AddDragonTransformCount(bool atFullFever) {
  // A transformation at full fever counts in both totals: three, one of them at full fever, give 3
  // and 1.
  ++m_transforms;
  if (atFullFever) ++m_feverTransforms;
}

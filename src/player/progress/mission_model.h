#pragma once

#include <map>
#include <span>

#include "player/model_base.h"
#include "player/progress/mission_events.h"
#include "protocol/records/mission_records.h"

struct CPacket_MISSION_HISTORY_RES;

// Which missions the player has cleared, and what the reports at the end of the running one tell the server: loading
// time, kills, transformations and skill chains. A pointer that it gives holds until the history next changes.
class kv_MissionModel final : public kv_DataModelBase {
 public:
  enum : int { RUNNING_MISSION_NONE, RUNNING_MISSION_LOADING, RUNNING_MISSION_PLAYING };
  // The values of E_STORAGE_TYPE_MISSION_STATE. The world map writes the first two.
  static constexpr const char *MISSION_STATE_NEW = "new", *MISSION_STATE_PLAY = "play", *MISSION_STATE_CLEAR = "clear";

  using kv_DataModelBase::kv_DataModelBase;
  void dispose() override;
  void ClearAll() override { m_history.clear(); }

  // --- The history, which only grows ---

  void RecvInitMissionHistory(const CPacket_MISSION_HISTORY_RES& answer);
  void RecvMissionSuccess(int mission);
  bool IsCompleteMission(int mission) const { return m_history.contains(mission); }
  const CMissionHistoryData* GetMissionHistory(int mission) const;
  bool HasTakenReward(int mission, int place) const;                                       // of its collection, from 0
  void UpdatedCollectItem(int mission, std::span<const CMissionRewardSlotData> received);  // marks them as taken
  // For any player's record: the game server's too.
  static void collect(CMissionHistoryData& history, std::span<const CMissionRewardSlotData> received);
  static bool hasCollected(const CMissionHistoryData& history);  // all five

  // --- The running mission ---

  void BeginMission(int mission);  // before its kills, transformations and chains
  void EndMission(int mission);
  int DoingMissionCID() const { return m_doingMission; }
  bool IsRunningMission() const { return m_running != RUNNING_MISSION_NONE; }
  void UpdateDoingState(int state) { m_doingState = state; }
  int DoingMissionState() const { return m_doingState; }
  void SectorClear(int /*sector*/) {}

  // In milliseconds of the real clock. Only the loads behind a portal are timed.
  void BeginMissionLoading(bool timed);
  void EndMissionLoading(bool timed);
  int ElapsedLoading() const { return int(m_elapsedLoading); }
  void ClearTimeLog() { m_elapsedLoading = m_loadingStamp = 0; }

  void MissionMobClear(std::uint32_t uid, int monster, int spawnGrade);            // a uid counts once
  void UpdatedMobClear(std::map<int, int>& killsByMonster, int spawnGrade) const;  // adds to what is there
  kv_List<CMissionMonsterData> killList() const;  // as the server hears them: the normal monsters before the bosses
  void ClearMobKilled() { m_kills.clear(); }

  void AddDragonTransformCount(bool atFullFever);
  int GetDragonTransformCount(bool atFullFever) const { return atFullFever ? m_feverTransforms : m_transforms; }
  void ClearDragonTrasformCount() { m_transforms = m_feverTransforms = 0; }

  void SetIsSkillConnected(bool connected) { m_isSkillConnected = connected; }
  bool IsSkillConnected() const { return m_isSkillConnected; }
  void SetSkillConnectCount(int length) { m_chain = length; }
  int GetSkillConnectCount() const { return m_chain; }
  void RecordSkillConnect(int length) { m_longestChain = std::max(m_longestChain, length); }
  int GetSkillConnectRecord() const { return m_longestChain; }
  void ClearSkillConnectRecord() { m_chain = m_longestChain = 0; }

 private:
  struct MobClearInfo {
    int monster, spawnGrade;
  };

  std::map<int, CMissionHistoryData> m_history;
  std::map<std::uint32_t, MobClearInfo> m_kills;
  int m_running = RUNNING_MISSION_NONE;
  int m_doingMission = 0, m_doingState = 0;
  std::int64_t m_elapsedLoading = 0, m_loadingStamp = 0;
  int m_transforms = 0, m_feverTransforms = 0;
  bool m_isSkillConnected = false;
  int m_chain = 0, m_longestChain = 0;
};

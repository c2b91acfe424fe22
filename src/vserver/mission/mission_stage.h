#pragma once

#include <map>
#include <memory>
#include <vector>

#include "base/events/message_dispatcher.h"
#include "vserver/mission/mission_condition.h"
#include "vserver/mission/portals.h"
#include "world/entities/server_uid.h"

class vs_ActorEntity;
class vs_CoreEntity;
class vs_MissionSkillConnect;
class vs_Sector;
struct CPacket_MISSION_PORTAL_EX_REQ;
struct CPacket_MISSION_PORTAL_EX_RES;
struct kv_MissionExInfoType;
struct kv_ZoneExInfoType;

// The frame of one mission: its sectors, its state, and the conditions that decide it. What happens is posted as a
// notify, and counts only where a condition waits for it (notify_handling.h).
class vs_MissionStage final : public kv_IBase, public kv_IMessageReceiver {
 public:
  static constexpr int TIME_DELAY_SUCCESS = 3000, TIME_DELAY_FAIL = 5000;

  vs_MissionStage(std::uint32_t missionCid, int normalRewards, int bossRewards, int difficulty);
  bool Create();        // false without its rows, or the map of its first sector
  void Loaded_Event();  // brings the monsters of the current sector
  void Loop();
  void Destory();
  void dispose() override;

  std::uint32_t ID() const { return vs_UIDUtil::MISSION_STAGE_UID; }
  std::uint32_t GetID() const { return ID(); }
  std::uint32_t MissionCId() const { return m_missionCid; }
  std::uint32_t ZoneCId() const;
  const kv_MissionExInfoType* MissionExInfo() const { return m_mission; }
  const kv_ZoneExInfoType* ZoneExInfo() const { return m_zone; }
  int GetMissionType() const;
  int SelectedDifficulty() const { return m_difficulty; }
  int NormalRewardCount() const { return m_normalBoxes.count; }
  int BossRewardCount() const { return m_bossBoxes.count; }
  bool takeRewardBox(bool isNormal);  // false when those of that grade are used up

  // --- How it stands ---

  int GetState() const { return m_state; }  // a MissionStateType
  void SetState(int state);
  bool isOver() const { return m_state >= MissionStateType::Success; }
  bool isDecided() const { return m_isEndPosted || isOver(); }
  bool IsClear() const;  // by its sectors or by lasting; other goals don't show here

  void MissionTimerStart();
  bool IsTimeOver(std::int64_t limitMs) const;  // on the game clock
  static bool IsTimerTypeMission(const kv_MissionExInfoType& mission);
  int GetZoneCount() const { return m_zoneCount; }
  void SetZoneCount(int count);
  void OnCheatShowStatus() const;

  // --- Notifies. One without a delay is handled before the call returns. Of several ends the first posted stands. ---

  void PostNotifyEvent(int type, std::uint32_t sender, int delayMs = 0, int param1 = 0, int param2 = 0);
  void PostNotifyEventImmedietly(int type, std::uint32_t sender, int param1 = 0, int param2 = 0);
  static void ADDNOTIFY_SUCCESS(vs_MissionStage& stage, int delayMs);
  static void ADDNOTIFY_FAIL(vs_MissionStage& stage, int delayMs);
  bool IsExistNotifyEvent(int type, std::uint32_t sector, int sub = 0) const;
  bool MessageHandler(kv_IMessage& message) override;

  void onActorDied(vs_ActorEntity& actor, std::uint32_t uidReasoner);
  void onActorLeft();  // one is out of the fight without having died: it has vanished, or changed sides

  // --- Sectors ---

  vs_Sector* CurrentSector() const { return m_sector; }
  vs_Sector* FindSector(std::uint32_t id) const;
  bool SetSectorClear(std::uint32_t id);  // tells the clients, even of an id that no sector has
  void clearSector(std::uint32_t id);     // that once, and wins the mission if it was the last thing to do
  vs_Portals& portals() { return m_portals; }

  // Takes all users and their living fellows to another sector; all else is disposed. They are out of the registry
  // until the sector's monsters come, a moment later. 0, or BAD_PORTAL with nothing changed.
  int Teleport(const CPacket_MISSION_PORTAL_EX_REQ& request, CPacket_MISSION_PORTAL_EX_RES& answer);
  bool isTeleporting() const { return m_isTeleporting; }

  // --- The chain of skills ---

  void SkillConnect_Init();
  void SkillConnect_Connect(vs_ActorEntity* actor, int skillCid, int actionKey);
  void SkillConnect_Pause(vs_ActorEntity* actor);
  void SkillConnect_Resume(vs_ActorEntity* actor, bool force);
  void SkillConnect_SendNotify(vs_ActorEntity* actor);
  bool SkillConnect_IsConnected() const;
  bool SkillConnect_IsPaused() const;
  int SkillConnect_GetCount() const;

 private:
  struct RewardBoxes {
    int count, taken = 0;
  };

  ~vs_MissionStage() override;

  vs_Sector* sectorAt(int index) const;
  void registerConditions();
  void watchTime();
  void watchSector();
  void postIfAllKilled();
  void postIfPartyDead();
  void arrive();

  const std::uint32_t m_missionCid;
  const kv_MissionExInfoType* const m_mission;
  const kv_ZoneExInfoType* const m_zone;
  const int m_difficulty;
  RewardBoxes m_normalBoxes, m_bossBoxes;

  std::map<std::string, vs_MissionCondition> m_conditions;
  std::vector<std::unique_ptr<vs_Sector>> m_sectors;
  vs_Sector* m_sector = nullptr;
  std::unique_ptr<vs_MissionSkillConnect> m_chain;
  vs_Portals m_portals{*this};
  std::vector<kv_Ref<vs_CoreEntity>> m_travellers;

  int m_state = MissionStateType::None;
  int m_zoneCount = 0;
  std::optional<std::int64_t> m_startTick;
  bool m_isTimeOverPosted = false, m_isEndPosted = false, m_isTeleporting = false;
  bool m_cameWithoutEnemies = false;  // the current sector: no death will ever clear it
  bool m_wasClearBefore = false;      // the current sector: at each teleport the clients forget that
};

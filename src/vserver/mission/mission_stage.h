#pragma once

#include <memory>

#include "base/message_dispatcher.h"
#include "data/enums/world_types.h"
#include "vserver/skills/skill_connect.h"

class vs_Sector;
struct kv_MissionExInfoType;
struct kv_ZoneExInfoType;

// The frame of one mission: its sectors, its state, and the conditions that decide it.
class vs_MissionStage final : public kv_IBase, public kv_IMessageReceiver {
 public:
  static constexpr int TIME_DELAY_SUCCESS = 3000, TIME_DELAY_FAIL = 5000;

  vs_MissionStage(std::uint32_t missionCid, int normalRewards, int bossRewards, int difficulty);
  bool Create();
  void Loaded_Event() {}
  void Loop() {}

  const kv_MissionExInfoType* MissionExInfo() const { return m_mission; }
  const kv_ZoneExInfoType* ZoneExInfo() const { return m_zone; }
  int SelectedDifficulty() const { return m_difficulty; }
  vs_Sector* CurrentSector() const { return m_sector.get(); }
  int GetState() const { return m_state; }  // a MissionStateType
  int GetZoneCount() const { return 0; }
  void SetZoneCount(int) {}
  void OnCheatShowStatus() {}

  void PostNotifyEvent(int type, std::uint32_t sender, int delayMs = 0, int param1 = 0, int param2 = 0);
  static void ADDNOTIFY_SUCCESS(vs_MissionStage&, int /*delayMs*/) {}
  static void ADDNOTIFY_FAIL(vs_MissionStage&, int /*delayMs*/) {}
  bool MessageHandler(kv_IMessage&) override { return false; }

  // What it is told by actors.
  void onActorDied(vs_ActorEntity&, std::uint32_t /*uidReasoner*/) {}
  void onActorLeft() {}                                    // one is gone without having died
  bool takeRewardBox(bool /*isNormal*/) { return false; }  // false when those of that grade are used up

  void SkillConnect_Connect(vs_ActorEntity* actor, int skillCid, int key) { m_chain.DoConnect(actor, skillCid, key); }
  void SkillConnect_Pause(vs_ActorEntity* actor) { m_chain.DoPause(actor); }
  void SkillConnect_Resume(vs_ActorEntity* actor, bool force) { m_chain.DoResume(actor, force); }
  bool SkillConnect_IsConnected() const { return m_chain.IsConnected(); }
  int SkillConnect_GetCount() const { return m_chain.ConnectCount(); }

 private:
  ~vs_MissionStage() override;

  const kv_MissionExInfoType* const m_mission;
  const kv_ZoneExInfoType* const m_zone;
  const int m_difficulty;
  int m_state = MissionStateType::None;
  std::unique_ptr<vs_Sector> m_sector;
  vs_MissionSkillConnect m_chain;
};

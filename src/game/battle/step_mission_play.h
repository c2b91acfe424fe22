#pragma once

#include "game/actors/players/user_tables.h"
#include "game/battle/mission/dragon_summon.h"
#include "game/battle/mission/mission_party.h"
#include "game/battle/mission/mission_revival.h"
#include "game/battle/mission/sector_portals.h"
#include "game/growth/dragon/dragon_hooks.h"
#include "game/places/step_core_online.h"

class CursorEffect;
class Step_BattleEffect;

// The scene of one run of a mission. In single mode the virtual server plays the battle; in multi mode the game server
// does, and others take part:
//   const auto scene = kv_Make<Step_MissionPlay>();
//   scene->SetMultiMode(), scene->party().SetPlayerUserNumber(2), scene->party().SetOtherUser(…);  // in multi mode
//   if (scene->CreateFromMission(mission)) kv_EngineINST->EnterRunning(scene);
// It opens the battle's screens and closes them at the mission's success. Its input and its portals are in mission/.
class Step_MissionPlay : public Step_CoreOnline, public SummoningScene, public UserTables {
 public:
  enum : int { MISSIONMODE_SINGLE, MISSIONMODE_MULTI };

  static Step_MissionPlay* running();  // null while another scene runs, or none
  Kind kind() const final { return MISSION; }

  Step_MissionPlay();
  void dispose() override;

  bool GetMultiMode() const { return m_modeMission == MISSIONMODE_MULTI; }
  void SetMultiMode() { m_modeMission = MISSIONMODE_MULTI; }

  Net_Player* player() const { return m_player.get(); }
  bool isPlayer(std::uint32_t id) const;
  kv_Ref<Net_CoreEntity> userOf(std::uint32_t id) const;  // also the player, who is in no registry while it travels
  void followTargetOf(Net_Player& partner);               // with the cursor

  void OnMissionEnd(bool ended);
  bool hasEnded() const { return m_bMissionEnd; }

  // The server's word that the run is open, and that it has started. Each counts once. False: it cannot be played.
  bool onRunOpened();
  void onStarted();
  bool isRunOpen() const { return m_isRunOpen || GetMultiMode(); }

  void closeBattleScreens();                               // and the HUD; at its success by itself
  void _readyToSuccessStepResult() { setVisible(false); }  // behind the results
  void SwitchStep_StepBattleDisplayEffect(const kv_Ref<Step_BattleEffect>& overlay);  // unless it is there already

  // --- As a scene ---

  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  int ProcessPickingEntity(kv_FsmEntity& target, int mouseState) override;  // attacks an enemy

  // --- What belongs to a run, each with its own state ---

  MissionParty& party() { return m_party; }
  const MissionParty& party() const { return m_party; }
  MissionRevival& revival() { return m_revival; }
  SectorPortals& portals() { return m_portals; }
  void SetSummonDragonInfo(int dragon, int runeA, int runeB, int runeC) override {
    m_summon.SetSummonDragonInfo(dragon, runeA, runeB, runeC);
  }
  void SummonDragonEFFECT() override { m_summon.SummonDragonEFFECT(); }

  // --- From sector to sector (mission/mission_portals.cpp) ---

  void OnPortal_StepOn(kv_Portal& portal) override;
  void OnPortal_StepOff(bool report) override;
  void OnPortal_RecvStepOn() override;
  void OnPortal_RecvStepOff() override;
  void OnPortal_RecvPrepare(int sectorIndex, int destination) override;
  void OnPortal_SendActivate() override;
  void OnPortal_CompleteLoaded() override;

 protected:
  ~Step_MissionPlay() override;

  bool CreatePlayer(const kv_Vector3D& position) override;
  bool CreateWorldEx(int sectorIndex, const kv_ZoneExInfoType& zone, bool teleport) override;
  void OnLoadingComplete(bool teleport) override;
  void InUpdate(double elapsed) override;
  void ResetByTeleporting(int sectorIndex, const kv_ZoneExInfoType& zone) override;
  bool LoadByTeleporting(int sectorIndex, int destination) override;

 private:
  void preload();
  void openFeverGauge();
  void beginVirtualBattle();

  void markAttacked(kv_ActorEntity& monster, bool byParty);
  void onSelectionChanged(std::uint32_t targetId, bool changed);
  void onPartnerSelectionChanged(std::uint32_t targetId, bool changed);
  void forgetPartnerSelection();

  void onUserDisconnected(std::uint32_t userId);

  int m_modeMission = MISSIONMODE_SINGLE;
  bool m_bMissionEnd = false, m_isRunOpen = false;

  kv_Ref<CursorEffect> m_pTargetIndicator;
  int m_effIdReaderAtk = 0;            // of the party's attack order, while it plays
  kv_Weak<kv_ActorEntity> m_LastPick;  // the enemy or the fallen user under the last press

  MissionParty m_party{*this};
  MissionRevival m_revival{*this};
  SectorPortals m_portals{*this};
  DragonSummon m_summon{*this};
};

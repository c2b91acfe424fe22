#pragma once

#include <functional>
#include <set>
#include <vector>

#include "data/actor_records.h"
#include "game/battle/players/user_tables.h"
#include "game/growth/dragon/dragon_hooks.h"
#include "game/scenes/step_core_online.h"

class CursorEffect;
class kv_EventSchedule;
class MultiUser;
class Net_CoreEntity;
class Net_User;
class Step_BattleEffect;
struct CPartnerData;

// Another user of a multi mission. It outlives the user's actor, for the results.
struct MultiUserInfo {
  std::uint32_t m_infoUID = 0;
  int m_infoUserNumber = 0;
  CUserData UserData;
  int WeaponItemCID = 0;  // 0 for none
};

// The scene of one run of a mission. In single mode the virtual server plays the battle; in multi mode the game server
// does, and others take part:
//   const auto scene = kv_Make<Step_MissionPlay>();
//   scene->SetMultiMode(), scene->SetPlayerUserNumber(2), scene->SetOtherUser(…);  // in multi mode
//   if (scene->CreateFromMission(mission)) kv_EngineINST->EnterRunning(scene);
// It opens the battle's screens and closes them at the mission's success. Its source is in mission/.
class Step_MissionPlay : public Step_CoreOnline, public SummoningScene, public UserTables {
 public:
  enum : int { MISSIONMODE_SINGLE, MISSIONMODE_MULTI };

  static Step_MissionPlay* running();  // null while another scene runs, or none
  Kind kind() const final { return MISSION; }

  Step_MissionPlay();
  void dispose() override;

  bool GetMultiMode() const { return m_modeMission == MISSIONMODE_MULTI; }
  void SetMultiMode() { m_modeMission = MISSIONMODE_MULTI; }
  int GetPlayerUserNumber() const { return m_userNumber; }  // shown as "2P"
  void SetPlayerUserNumber(int number) { m_userNumber = number; }
  void SetUserPlayerInfo(int number) { m_userNumber = number; }

  Net_Player* player() const { return m_player.get(); }
  void OnMissionEnd(bool ended);

  // The server's word that the run is open, and that it has started. Each counts once. False: it cannot be played.
  bool onRunOpened();
  void onStarted();
  bool isRunOpen() const { return m_isRunOpen || GetMultiMode(); }
  void onSectorClear() { m_clearSectors.insert(DoingSectorIndex()); }  // its portals open, now and at each return

  void closeBattleScreens();         // and the HUD; at its success by itself
  void _readyToSuccessStepResult();  // hides the battle behind the results
  void SwitchStep_StepBattleDisplayEffect(const kv_Ref<Step_BattleEffect>& overlay);  // unless it is there already

  // --- As a scene ---

  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  int ProcessPickingEntity(kv_FsmEntity& target, int mouseState) override;  // attacks an enemy

  // --- The other users of a multi mission (mission/mission_party.cpp), in the order they were added ---

  void SetOtherUserNumber(const MultiUser& user);
  void SetOtherUser(std::uint32_t id, int number, const CUserData& data, int weaponItemCid);
  int GetOtherUserInfoCount() const { return int(m_multiInfo.size()); }
  std::uint32_t GetOtherID(int index) const { return m_multiInfo.at(std::size_t(index)).m_infoUID; }
  int GetOtherUserNumber(int index) const { return m_multiInfo.at(std::size_t(index)).m_infoUserNumber; }
  const CUserData& GetOtherData(int index) const { return m_multiInfo.at(std::size_t(index)).UserData; }
  int GetOtherWaepon(int index) const { return m_multiInfo.at(std::size_t(index)).WeaponItemCID; }
  void ForEach_OtherUserInfo(
      const std::function<bool(const CUserData&, int weaponItemCid)>& visit) const;  // till false
  bool IsDisconnectUser(std::uint32_t id) const;
  void PushDisconnectID(std::uint32_t id) { m_disconnectUserID.push_back(id); }

  void SetOtherUserInfo(Net_User& user);  // its skill group and numbers
  void SetUserHeadUpNumber();             // everybody's
  void CreatePlayerPartnerFellow();
  void CreateMultiUserPartnerFellow(Net_User& user);
  void CreateFellowSwitchButton();
  void SetVisibleSkillGroup(Net_User* actor, bool visible, bool isPartner);
  void setPartner(const CPartnerData& partner);  // the server's word on whom a user brings, the player too
  void removeUser(std::uint32_t id);             // has left the mission

  // --- Falls and revivals in a multi mission (mission/mission_revival.cpp) ---

  void UserDieRevivePopup(std::uint32_t userId);  // shown once the actor falls
  void ViewReviveSkill(std::uint32_t userId, int status);
  void SendResurrctCast(const Net_CoreEntity* fallen);
  void NotifyResurrectionStatus(std::uint32_t casterId, std::uint32_t targetId, int status);
  void ReviveComplete(std::uint32_t userId, int hp);
  void ReviveSkillEnd(std::uint32_t userId);
  void IngResurectUserOut(std::uint32_t userId);
  void PortalUserRevive();
  void DeactiveRevive();
  void DoResurrect(bool casting) { _resurrectMove = casting; }
  bool GetResurrectState() const { return _resurrectMove; }  // the player casts, and taps do nothing

  // --- The dragon of a multi mission's three runes (mission/dragon_summon.cpp) ---

  void SetSummonDragonInfo(int summonDragonCid, int runeA, int runeB, int runeC) override;
  void SummonDragonEFFECT() override;

  // --- Portals (mission/mission_portals.cpp) ---

  void OnPortal_StepOn(kv_Portal& portal) override;
  void OnPortal_StepOff(bool report) override;
  void OnPortal_RecvStepOn() override;
  void OnPortal_RecvStepOff() override;
  void OnPortal_RecvPrepare(int sectorIndex, int destination) override;
  void OnPortal_SendActivate() override;
  void OnPortal_CompleteLoaded() override;
  void openPortals(bool isOpen);  // all of the sector, or closes them

 protected:
  ~Step_MissionPlay() override;

  bool CreatePlayer(const kv_Vector3D& position) override;
  bool CreateWorldEx(int sectorIndex, const kv_ZoneExInfoType& zone, bool teleport) override;
  void OnLoadingComplete(bool teleport) override;
  void InUpdate(double elapsed) override;
  void ResetByTeleporting(int sectorIndex, const kv_ZoneExInfoType& zone) override;
  bool LoadByTeleporting(int sectorIndex, int destination) override;

 private:
  kv_Ref<Net_CoreEntity> userOf(std::uint32_t id) const;
  bool isPlayer(std::uint32_t id) const;
  bool isOwnPartner(const Net_CoreEntity& user) const;
  bool hasAskedForHelp(std::uint32_t userId) const;

  void preload();
  void openSkills();
  void openFeverGauge();
  static void validateSkills();
  static void refreshButtons(Net_User& user);
  void beginVirtualBattle();

  void markAttacked(kv_ActorEntity& monster, bool byParty);
  void onSelectionChanged(std::uint32_t targetId, bool changed);
  void onPartnerSelectionChanged(std::uint32_t targetId, bool changed);
  void forgetPartnerSelection();

  void onUserDisconnected(std::uint32_t userId);
  void numberPlayer();
  void placePartner(Net_User& user, const kv_Ref<Net_User>& partner);

  void startCountdown();
  void stopCountdown();
  void showFalls();  // each frame
  void openReviveScreen();
  kv_ActorEntity* tapReviveMark();  // of the fallen user under the pointer, if the player can help it
  void playSummonedDragon(Step_BattleEffect& overlay);
  void endSummoning(Step_BattleEffect& overlay);

  int m_modeMission = MISSIONMODE_SINGLE, m_userNumber = 0;
  bool m_bMissionEnd = false, m_isRunOpen = false;
  std::set<int> m_clearSectors;

  kv_Ref<CursorEffect> m_pTargetIndicator;
  int m_effIdReaderAtk = 0;            // of the party's attack order, while it plays
  kv_Weak<kv_ActorEntity> m_LastPick;  // the enemy or the fallen user under the last press

  std::vector<MultiUserInfo> m_multiInfo;
  std::vector<std::uint32_t> m_disconnectUserID;
  int m_DisconnectedUserCount = 0;  // those that were announced

  static constexpr int m_stateMOVETIME = 6;  // seconds on a portal
  std::vector<kv_Ref<kv_EventSchedule>> m_arrEventSchedule;

  std::vector<std::uint32_t> m_arrDieActorUID;    // their falls are still to be shown
  std::vector<std::uint32_t> m_arrResurrectInfo;  // they have asked for help
  bool _resurrectMove = false;
  int m_summonDragonCID = 0;
};

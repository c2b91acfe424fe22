#pragma once

#include <vector>

#include "game/places/step_core_running.h"
#include "objects/call.h"

class CursorEffect;
class Home_Building;
class Home_Npc;
class Home_Player;

// The player's own town, with its navigation and HUD. Its people, buildings and decorations follow the hometown model
// for as long as it stands.
class Step_Hometown : public Step_CoreRunning {
 public:
  // The one way into it, from anywhere, behind the loading screen. The call comes when the town has been entered or
  // could not be built, but not when one runs already.
  static void SwitchStepToHometown(kv_Call<> onComplete = nullptr);

  static Step_Hometown* running();  // null while another scene runs, or none

  static Home_Npc* Find_HomeNpcFromCID(int targetCID);  // in whatever scene runs

  // The building level of the town's forge. It keeps its last value when the town is left.
  static int homeForgeLevelCID();
  static void setHomeForgeLevelCID(int cid);
  static std::vector<int>& ArrHomebuildingLevelCIDList();  // of buildings that the next town adds to the model

  Step_Hometown();
  void dispose() override;

  Kind kind() const final { return HOME_TOWN; }
  kv_CoreEntity* Player() const override;
  void StopPlayer() override;

  // --- For the menu (town_root.cpp) ---

  void showRoot() override;
  void closeFeatures() override;
  void editBuildings() override;
  void editDecorations() override;

  // --- The ways out (town_departures.cpp) ---

  bool OnStartMission(int missionCId) override;
  bool OnStartFishing(int fishingCId) override;
  bool OnGotoMetroPolis(int missionCId);  // answers as those do
  static void PopupWarnningAPLack();

  void showMenu();                     // with its marks, when the navigation and the HUD have been made anew
  static void FUNC_HomeTownLevelUp();  // shows that the town has a new level
  static void DeActiveLoginBonus();    // the screen of the login bonus has closed

  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  int ProcessPickingEntity(kv_FsmEntity& target, int mouseState) override;  // the player goes there, and acts

 protected:
  ~Step_Hometown() override;

  bool CreatePlayer(const kv_Vector3D& position) override;
  void FUNC_Loaded(bool teleport) override;
  void OnLoadingComplete(bool teleport) override;
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  static void build(const kv_Call<>& onComplete);
  void openEnergyGauge();
  void aimCamera();

  // --- Who and what stands in it (town_residents.cpp). Each makes what the model has and the town lacks, and removes
  // the rest. ---

  void PlaceAllNPC();
  void PlaceAllProp();
  void followModel();  // once a frame at most, whatever has changed it

  // --- Keys and taps (town_input.cpp) ---

  bool ProcessPicking(kv_Point point, int mouseState);
  kv_Ref<kv_FsmEntity> pickedEntity(kv_Point point) const;
  void selectNpc(Home_Npc& npc);
  void selectBuilding(Home_Building& building);
  void StopPickEffect();
  void hideCursor();

  // --- What it hears (town_listeners.cpp) ---

  void onLevelUp();
  void followPlayer();  // missions, talks, visitors and the guild's news; once a frame at most, as followModel
  void _RefreshMissionNew();
  void UpdateNotifyGuild();
  void RegistNotiChangeEvent() { SetNotiChangeEvent(true); }
  void RemoveNotiChangeEvent() { SetNotiChangeEvent(false); }
  void SetNotiChangeEvent(bool add);
  void OnChangeNoti();

  kv_Ref<Home_Player> m_player;
  kv_Ref<CursorEffect> m_pTargetIndicator;                                // under the NPC that was tapped
  std::uint32_t m_SelNPCTwinkleEfxId = 0, m_SelBuildingTwinkleEfxId = 0;  // effects; 0: none
  unsigned m_records = 0, m_playerData = 0, m_gameEvents = 0;             // as kv_UserDB::changes counts them
  bool m_isPlaced = false, m_isLoaded = false;
  bool m_bProcPicking = false;  // the present press is used up, and does not walk
};

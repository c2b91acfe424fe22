#pragma once

#include <optional>

#include "game/items/item_receivers.h"
#include "game/places/step_core_online.h"

class CursorEffect;
class MapGuideIndicator;
class Metro_Player;
struct kv_BuildingLevelInfoType;
struct kv_StoreInfoType;
struct CPacket_USER_NOTIFY;

// The city that players share. It is built from the mission "Metropolis":
//   const auto city = kv_Make<Step_MetroPolis>();
//   if (city->CreateFromMission(mission)) kv_EngineINST->EnterRunning(city);
// Its source is beside it, but for what both towns do: town_root.cpp and town_departures.cpp in the folder above.
class Step_MetroPolis : public Step_CoreOnline, public MetropolisScene {
 public:
  static Step_MetroPolis* running();  // null while another scene runs, or none

  Step_MetroPolis();
  void dispose() override;

  Kind kind() const final { return METROPOLIS; }
  kv_CoreEntity* Player() const override;
  void StopPlayer() override;  // and drops its order
  void showRoot() override;
  void closeFeatures() override;

  bool OnStartMission(int missionCId) override;
  static void PopupWarnningAPLack();

  // --- Other users (city_users.cpp) ---

  void setUser(const CPacket_USER_NOTIFY& notice);  // in place of the one with its id. The player's own is ignored
  void removeUser(std::uint32_t uid);
  std::uint32_t selectedUser() const;  // 0: none

  // --- As a scene ---

  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  int ProcessPickingEntity(kv_FsmEntity& target, int mouseState) override;

  // --- Portals (city_portals.cpp) ---

  void OnPortal_StepOn(kv_Portal& portal) override;
  void OnPortal_SendActivate() override;
  void OnPortal_CompleteLoaded() override;

 protected:
  ~Step_MetroPolis() override;

  bool CreatePlayer(const kv_Vector3D& position) override;
  void FUNC_Loaded(bool teleport) override;
  void OnLoadingComplete(bool teleport) override;
  bool LoadByTeleporting(int sectorIndex, int destination) override;
  int ProcessEntityMove(kv_Point point) override;  // only at the navigation's root

 private:
  void InUpdate(double elapsed) override;
  void followPlayer();  // the guild, friends and the banner of events; once a frame at most
  void dropGuide();

  bool pick(kv_Point point);  // true: the press is used up
  kv_Ref<kv_FsmEntity> PickingEntity(kv_Point point);
  void select(kv_FsmEntity& user);
  void onSelectionChanged(std::uint32_t targetId, bool shown);
  void unselect();
  void forget(std::uint32_t uid);  // unselects that user
  void useBuilding(kv_FsmEntity& picked, const kv_BuildingLevelInfoType* level);
  void visitStore(kv_FsmEntity& picked, const kv_BuildingLevelInfoType& level, const kv_StoreInfoType* store);
  void walkTo(kv_FsmEntity& picked, const kv_BuildingLevelInfoType& level, kv_Call<> open);

  kv_Ref<Metro_Player> m_metroPlayer;
  kv_Ref<CursorEffect> m_pTargetIndicator;  // on the selected user
  kv_Ref<MapGuideIndicator> m_MapGuideIndicator;
  bool m_bProcPicking = false;              // the present press is used up, and does not walk
  kv_Weak<kv_FsmEntity> m_prevBuildEntity;  // it may still glow
  std::string m_shownGuild;                 // the player's, as the labels know it
  std::optional<unsigned> m_playerData;     // as kv_UserDB::changes counts them; none before the city has loaded
};

#pragma once

#include "ui/screens/layer_ui.h"

class kv_ListControl;
struct CGameEventData;
struct kv_MissionExInfoType;

// The missions for several players, and the way from one of them through its brief into a wait room. What it has opened
// closes with it.
class MultiMatch_UI final : public kv_CoreLayerUI {
 public:
  enum Mode : unsigned { E_MODE_NONE, E_MODE_SELECT, E_MODE_READY };  // only the list, the brief, the wait room

  MultiMatch_UI();

  // Whether the player may see the mission here, by its row. One that needs an event also needs that.
  static bool offers(const kv_MissionExInfoType& mission);

  void SetModal(bool isModal);
  unsigned GetMultiMissionMode() const { return m_eMode; }

  // Opens the mission's brief, or closes the one that is open. Null without an event.
  void ViewMultiBrief(const kv_MissionExInfoType& mission, const CGameEventData* event);
  // To the wait room, by its WAIT_MODE, once the player's gear and partner are seen to. Matching can keep to players of
  // the same platform.
  void onViewReady(const kv_MissionExInfoType& mission, int waitMode = 0, bool platform = true);

  void onDeActiveBrief();
  void onDeActiveReady();    // closes the wait room
  void onDeActiveTimeOut();  // the same, and tells that the leader has waited for too long
  void onDeActiveInvite();

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void DeActivatingCall() override;

  void fillMissions();
  void checkPartner(const kv_MissionExInfoType& mission, int waitMode);
  void ActivateMultiWaitRoom(const kv_MissionExInfoType& mission, int waitMode);
  void closeBrief();
  void leaveRoom();
  void backToList();

  kv_Ref<kv_ListControl> m_list;
  unsigned m_eMode = E_MODE_NONE;
  bool m_PlatForm = true;
};

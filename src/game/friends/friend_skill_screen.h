#pragma once

#include "base/events/pending_request.h"
#include "ui/lists/item_renderer.h"

class kv_ListControl;

// The choice of who lends a skill for a mission: friends whose skill is ready, then strangers. The mission starts with
// whoever is chosen, or with nobody when there is none.
class Friend_Skill_UI final : public kv_CoreLayerUI {
 public:
  Friend_Skill_UI();
  void dispose() override;

  void InitFriendSkill(int missionCid, const kv_Call<>& start);

 private:
  void InitializedCall() override;
  void redraw() override;  // while it waits, it asks again if the answer was lost
  void refresh();
  void askForStrangers();
  void endWaiting();
  void confirm();

  kv_Ref<kv_ListControl> m_list_friends;
  int m_cidMission = 0;
  kv_Call<> m_funcClickStart;
  bool m_isWaiting = false;  // for strangers, under the indicator that locks the input
  kv_PendingRequest m_question;
};

class Friend_Skill_Tile final : public kv_ItemRenderer {
 public:
  void setData(kv_ListItem item) override;
  void onSelect() override { mark(true); }
  void onRemoveSelect() override { mark(false); }

 private:
  void InitializedCall() override;
  void mark(bool isSelected);

  kv_Ref<kv_CoreControl> m_panel_normal, m_panel_select;
};

#pragma once

#include "game/growth/dragon/dragon_hooks.h"
#include "game/growth/growth_screen.h"
#include "game/growth/material_tile.h"
#include "ui/screens/page_tabs.h"

class kv_ListControl;
class kv_ScrollPageController;

// Where the dragon is fed with fellows until its tier is full, and then rises to the next. An answer is followed by
// the screens of dragon_farm_cut_screens.h or by the celebration of dragon_tier_up_screen.h.
class DragonFarm_UI final : public GrowthScreen, public DragonFarmReceiver, public MaterialReceiver {
 public:
  DragonFarm_UI();
  void dispose() override;

  void OpenConsumeFellow(int slot) override;
  void SetConsumeFellow(const MaterialSlots& chosen) override;

  void ChildrenEnable(bool enable) override { enable ? (void)endWait() : beginWait(); }
  void OnRecvPromote(const CPacket_DRAGON_LEVEL_UP_RES& answer) override;
  void RecvSucessTierUp() override;
  void CheckPromoteDragonTierAndDragonUp() override;
  void EndPromote() override;

 private:
  enum Page { PROMOTE, BASIC_INFO, SKILL_INFO };

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override {}  // nor does the state monitor hear of its closing
  void redraw() override;

  void showPage(int page);
  void showPanel(int state);
  void UpdateDragonView();
  void UpdateConsumeFellow();
  void UpdateExpect();

  bool isCanPromoteTierUp();  // shows what it takes, too
  bool IsCanPromote() const;
  void OnClickBtnConfirm();
  void OnClickBtnTierUpConfirm();
  void feed();
  void raiseTier();

  kv_PageTabs m_pages;
  kv_Ref<kv_ListControl> m_fellows;
  kv_Ref<kv_ScrollPageController> m_skillMarks;
  MaterialSlots m_slots;
  int m_nRequireItemCID = 0;
  int m_shineEffect = -1;  // on the banner of a tier that is full

  // Of the request: its fellows are gone when the answer comes.
  int m_OrgExp = 0, m_OrgLevel = 0;
  bool m_isExpectBigSuccess = false;
};

#pragma once

#include <optional>

#include "render/color_matrix.h"
#include "ui/screens/page_tabs.h"

class kv_ItemIcon;
class kv_ScrollPageController;

// All about the player's own character, in three pages. It reads everything once, as it opens, and tells nobody that it
// has.
class PlayerInfo_UI final : public kv_CoreLayerUI {
 public:
  PlayerInfo_UI();

  void UpdateClassInfo();  // the stats and the weapon

 private:
  enum Page { BASIC_INFO, SKILL_INFO, CLASS_INFO };

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override {}
  void UpdatePlayerInfo();
  void UpdateBasicInfo();
  void showWeapon();

  kv_PageTabs m_tabs;
  kv_Ref<kv_ScrollPageController> m_SkillScrollPageController;
  kv_Ref<kv_ItemIcon> m_ItemIconWeapon;
  std::optional<kv_ColorMatrix> m_crmatOriginalWeapon;
};

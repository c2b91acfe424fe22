#pragma once

#include "game/social/dunnet/dunnet_struct.h"
#include "game/social/late_load.h"
#include "ui/lists/item_renderer.h"

class DunTrophyQav_UI;
class kv_ListControl;

// The maker's other titles that have running trophies, one row each. Every opening brings the player's trophies up to
// date, step by step.
class DunTrophy_UI final : public kv_CoreLayerUI {
 public:
  void dispose() override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;

  void refresh();
  void syncFlags();
  void requestLists();
  void requestOtherTitles();
  void finish();
  void RefreshList();

  kv_Ref<kv_ListControl> m_list;
  kv_Ref<DunTrophyQav_UI> m_ownTrophies;
  const kv_Ref<LateLoad> m_load = kv_Make<LateLoad>(*this);
};

// This game's trophies.
class DunTrophyQav_UI final : public kv_CoreLayerUI {
 private:
  void InitializedCall() override;
  void ActivedCall() override;

  kv_Ref<kv_ListControl> m_list;
};

class kv_TileDunTrophyList final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void OnClick() override;
};

#pragma once

#include "game/social/dunnet/dunnet_struct.h"
#include "game/social/late_load.h"
#include "ui/lists/item_renderer.h"

class DunRankingDetail_UI;
class kv_ListControl;

// The social service's ongoing and finished rankings. Each opening begins with the ongoing ones.
class DunRanking_UI final : public kv_CoreLayerUI {
 public:
  enum : int { TAB_ING, TAB_END };

  void dispose() override;
  int GetTabIndex() const { return m_tab; }
  void OpenDetailRanking(const DunnetStruct::DunnetRanking& ranking, const std::string& duration);

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void selectTab(int tab);

  int m_tab = TAB_ING;
  kv_Ref<kv_ListControl> m_list;
  kv_Ref<DunRankingDetail_UI> m_detail;
  const kv_Ref<LateLoad> m_load = kv_Make<LateLoad>(*this);
};

// A ranking with the player's ranks, for which it asks.
class kv_TileDunRanking final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void OnClick() override;
  void askForRanks(int rankingId, bool isIng);
};

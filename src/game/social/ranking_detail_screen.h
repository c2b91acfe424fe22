#pragma once

#include <map>

#include "game/social/dunnet/dunnet_struct.h"
#include "ui/lists/item_renderer.h"

class kv_ListControl;

// One ranking, a page at a time: among friends or among all players, with the player's own place and what it earns.
class DunRankingDetail_UI final : public kv_CoreLayerUI {
 public:
  enum Tab : int { TAB_DUNTOMO, TAB_ALL };
  struct Ranking {
    int id = 0;
    bool isIng = true;
    std::string title, duration;
    int category = 0;
  };
  void SetRankingData(const Ranking& ranking) { m_ranking = ranking; }

 private:
  void InitializedCall() override;
  void ActivedCall() override;

  void requestRewards(Tab tab);
  void selectTab(Tab tab);
  void turnPage(int direction);
  void refresh();
  void requestPage();
  void requestPlayer();

  void showPage(const kv_WebValue& answer);
  void showPageNumbers();
  void takePlayer(const kv_WebValue& answer);
  void showPlayer();
  void showRewards();

  Ranking m_ranking;
  Tab m_tab = TAB_DUNTOMO;
  int m_start = 0, m_total = 0;
  int m_asked = 0;                                       // which refresh this is: older answers are dropped
  int m_rank = 0, m_score = 0;                           // the player's; below 1: none
  std::map<std::pair<int, Tab>, kv_WebValue> m_rewards;  // by ranking
  kv_Ref<kv_ListControl> m_list;
};

class kv_TileDunRankingDetail final : public kv_TileControl {
 public:
  struct Row {
    DunnetStruct::DunnetRankingDetail detail;
    std::string score;
  };
  void setData(kv_ListItem item) override;
};

#pragma once

#include <cstdint>
#include <vector>

#include "game/shop/history_tile.h"
#include "ui/screens/page_tabs.h"
#include "ui/screens/popup_ui.h"

class kv_ListControl;

// What the billing server knows of the player's premium currency: the balances, and two histories that grow by a page
// whenever the list is pulled past its end.
class BillingHistory_UI final : public Popup_UI {
 public:
  BillingHistory_UI();

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;
  void show(int history);
  void empty(int history);
  void requestPage();
  void addPage(const std::vector<kv_WebValue>& rows);

  // For the answer to a request. It comes to nothing when the player has left what it was for.
  template <class... Args, class F>
  kv_Call<Args...> answer(F function);
  kv_Call<const std::string&> failure();

  kv_PageTabs m_tabs;
  kv_Ref<kv_ListControl> m_list;
  std::vector<db_BillingHisyory> m_dbHistory;
  std::int64_t m_nTimeLineItem = 0;  // the last row's id
  bool m_bHistoryLastest = false;    // there are no more pages
  bool m_isAsking = false;
  int m_visit = 0;
};

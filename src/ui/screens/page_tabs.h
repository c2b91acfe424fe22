#pragma once

#include "ui/screens/layer_ui.h"

// Pages of which one shows, each with a button that brings it up. The button of the open one is disabled, which is how
// the look draws an open tab.
//   m_pages.add(*this, "btn_tab_basicinfo", "group_basicinfo");  // in InitializedCall
//   m_pages.show(0);                                             // in ActivedCall, unless it stays as it was left
class kv_PageTabs {
 public:
  void add(kv_CoreLayerUI& screen, std::string_view button, std::string_view page);
  void add(kv_CoreLayerUI& screen, kv_CoreControl* button, kv_CoreControl* page);  // either may be null

  void show(int page);
  int shown() const { return m_shown; }

  kv_Call<int> onTap;  // in place of show()

 private:
  struct Tab {
    kv_Ref<kv_CoreControl> button, page;
  };

  std::vector<Tab> m_tabs;
  int m_shown = 0;
};

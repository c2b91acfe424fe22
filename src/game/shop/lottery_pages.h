#pragma once

#include <string_view>
#include <vector>

#include "objects/ref.h"

class kv_CoreControl;
class kv_CoreLayerUI;
class kv_ListControl;

// The banners of one kind of lottery: a list that shows one at a time, and a dot for each. The arrows are the store's,
// for whichever list is open.
class LotteryPages {
 public:
  static constexpr int LIMIT_GACHA_VIEW = 4;  // dots

  void bind(kv_CoreLayerUI& store, kv_Ref<kv_ListControl> list, std::string_view dots);
  int count() const;
  void placeDots();  // for the banners that there are now
  void showFirst();
  void update();      // dots and arrows, by where the list stands
  void turn(int by);  // 1: the next one

 private:
  struct Dot {
    kv_Ref<kv_CoreControl> control;
    int place;  // in the layout
  };

  int current() const;

  kv_CoreLayerUI* m_store = nullptr;  // whose member this is
  kv_Ref<kv_ListControl> m_list;
  std::vector<Dot> m_dots;
  bool m_hasOwnArrow = false;  // the list, in its document
};

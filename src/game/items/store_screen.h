#pragma once

#include "game/quests/npc_screen.h"

// The base of the NPCs' stores. So far it only keeps which of a building's stores is open.
class Store_UI : public NPC_UI {
 public:
  enum : int { SHOP_FIRST, SHOP_BUY, SHOP_SELL, SHOP_CRAFT, SHOP_REPAIR };  // the first: the keeper has yet to greet

  static inline bool IsOut = false;  // the player is leaving for the root: a store that closes says farewell
  static int ShopCategory() { return ms_ShopCategory; }
  static void SetShopCategory(int kind) { ms_ShopCategory = kind; }

  void SetInfo(const kv_BuildingLevelInfoType* buildingLevelInfo) override {
    NPC_UI::SetInfo(buildingLevelInfo);
    ms_ShopCategory = SHOP_FIRST;
  }

 private:
  static inline int ms_ShopCategory = SHOP_FIRST;
};

#pragma once

#include <map>

#include "game/items/item_receivers.h"
#include "game/items/stores/store_screen.h"

struct kv_CraftInfoType;

// The store in which the player has things made, by the recipes that are open there.
class StoreCraft_UI final : public Store_UI, public CraftReceiver {
 public:
  StoreCraft_UI() : Store_UI(SHOP_CRAFT, OpenErrorPopup) {}

  static void OpenErrorPopup(int errorCode);  // for a code that the error table lacks
  static void UpdateNoti();                   // the marks of new recipes, on the buildings and in the menu

  void Craft(const kv_CraftInfoType& recipe);
  void EndCraft();  // the player has seen what was made

  void OnSendCraft(const CPacket_CRAFT_ITEM_REQ& request) override;
  void OnRecvCraft(const CPacket_CRAFT_ITEM_RES& answer) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  void UpdateItemList() override;

  std::map<int, int> m_openings;  // by recipe, the CraftOpenCID under which the server knows it
  std::vector<int> m_shownAsNew;
  bool m_hasCrafted = false;
};

#pragma once

#include "game/items/inventory_panel.h"

// The player's inventory, which the menu opens.
class HomeInventoryNew_UI final : public InventoryPanel {
 public:
  HomeInventoryNew_UI();

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void PopupSingleSelection(const ItemRow& row) override;

  kv_Ref<kv_ListControl> m_tabs;
};

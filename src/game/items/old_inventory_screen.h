#pragma once

#include "game/items/inventory_panel.h"

// The inventory of HomeInventory_UI, in a document of its own. It also lists the temporary storage, and asks by itself
// about a single piece.
class InvenSkinLayer final : public InventoryPanel {
 public:
  InvenSkinLayer()
      : InventoryPanel(
            {.listsFishing = false, .sortsByOneKey = true, .listsTempStorage = true, .keepsSelection = false}) {}

 private:
  void InitializedCall() override;
  void PopupSingleSelection(const ItemRow& row) override;
};

// The older inventory, to which no button leads.
class HomeInventory_UI final : public kv_CoreLayerUI {
 public:
  HomeInventory_UI();

 private:
  void InitializedCall() override;
  void ActivedCall() override;

  kv_Ref<kv_ListControl> m_tabs;
  kv_Ref<InvenSkinLayer> m_skin;
};

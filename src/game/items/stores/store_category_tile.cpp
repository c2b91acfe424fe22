/*
 * Shows one category of a store as a button and switches the open store to it when pressed.
 */
#include "game/items/stores/store_category_tile.h"

#include "data/enums/screen_ids.h"
#include "game/fillers/row_item.h"
#include "game/items/stores/store_screen.h"
#include "game/scenes/panel.h"
#include "ui/ui_mgr.h"

namespace {

Store_UI* openStore() {
  // The tile doesn't know its store, so it looks for an open one. If several are open, the last in
  // the list wins.
  Store_UI* store = nullptr;
  for (const UIFileCID id :
       {UIFileCID::StoreBuy, UIFileCID::StoreSell, UIFileCID::StoreCraft, UIFileCID::StoreFellowPoint})
    if (auto* const open = kv_OpenScreen<Store_UI>(id)) store = open;
  return store;
}

}  // namespace

void Store_Category_Tile::InitializedCall() {
  onClick("btn_category", [this] {
    const auto* const tab = dataAs<CategoryData>();
    Store_UI* const store = openStore();
    if (tab && store) store->setCurrentCategory(tab->type);
  });
}

void Store_Category_Tile::setData(kv_ListItem item) {
  const auto* const tab = qd_UIDataSettingHelper::takeItem<CategoryData>(*this, std::move(item));
  if (!tab) return;
  Set_UIButtonText("btn_category", 0, tab->name);
  // The current category's button is disabled, so it can't be chosen twice.
  Set_UIEnable("btn_category", !tab->active);
}

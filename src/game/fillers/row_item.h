#pragma once

#include "game/scenes/panel.h"
#include "ui/lists/item_renderer.h"

namespace qd_UIDataSettingHelper {

// What a row shows from now on. Without it the row is hidden.
//   void GoodsTile::setData(kv_ListItem item) {
//     const auto* const good = takeItem<Good>(*this, std::move(item));
//     if (!good) return;
template <class Item>
auto takeItem(kv_TileControl& row, kv_ListItem item) {
  row.kv_TileControl::setData(std::move(item));
  auto* const shown = row.dataAs<Item>();
  SetEnableUI(&row, shown != nullptr);
  return shown;
}

}  // namespace qd_UIDataSettingHelper

/*
 * Ties a list tile to the navigation button of its row: setData makes the tile the button's
 * control, and releaseButton undoes that when the row changes or the tile is disposed.
 */
#include "game/menu/navi_tile.h"

#include "game/menu/navi_button.h"

void ChildNaviData::dispose() {
  child = nullptr;
  order = 0;
  kv_IListCollectionData::dispose();
}

void kv_TileNaviButton::dispose() {
  releaseButton();
  kv_TileControl::dispose();
}

void kv_TileNaviButton::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* const row = dataAs<ChildNaviData>();
  auto* const button = row ? dynamic_cast<NaviButton*>(row->child.get()) : nullptr;
  setVisible(button != nullptr);
  SetInputEnable(button != nullptr);
  // The same button again needs no release and no new tie.
  if (button && button->screen() == this) return;

  releaseButton();
  m_NaviNode = button;
  if (button) button->setControlUI(this);
}

// When rows change places, the button may have its next tile already.
void kv_TileNaviButton::releaseButton() {
  const auto button = std::exchange(m_NaviNode, {}).lock();
  if (button && button->screen() == this) button->setControlUI(nullptr);
}

#pragma once

#include "game/social/dunnet/dunnet_struct.h"
#include "ui/lists/item_renderer.h"

// Somebody in the lists of DunTomo_UI. What a tap opens follows its tab, and acts on whom the row showed then.
class kv_TileDunTomoFriend final : public kv_TileControl {
 public:
  void setData(kv_ListItem item) override;

 private:
  void OnClick() override;
};

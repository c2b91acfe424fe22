#pragma once

#include "support/robot/list_hand.h"
#include "support/stages/item_stage.h"
#include "ui/lists/list_control.h"

// A screen of tests/layouts/ whose lists show tiles.
struct TileStage : testing::Test {
  explicit TileStage(const std::string& name) : screen(robot.open(name)) {}

  template <class Tile>
  kv_ListControl& list(const std::string& id, const std::vector<kv_ListItem>& items) {
    auto& list = *screen.FindCustomId<kv_ListControl>(id);
    list.setItemRendererClass<Tile>();
    list.DataProvider().Set(items);
    robot.wait(200);
    return list;
  }
  // The first tile takes each of the other items in turn, straight after its own.
  static void expectReusable(kv_ListControl& list) {
    kv_ItemRenderer& tile = *list.GetItemRenderer(0);
    const kv_ListItem own = tile.data();
    for (int i = 1; i < list.DataProvider().length(); ++i) {
      tile.setData(list.DataProvider().getItemAt(i));
      EXPECT_EQ(dump(tile), dump(*list.GetItemRenderer(i))) << i;
      tile.setData(own);
    }
  }

  ItemStage robot;
  kv_CoreLayerUI& screen;
};

/*
 * Fills a list with material rows and compares the text dump of each tile with the expected one,
 * then checks that the tiles can be reused and that the info button opens the item's description.
 */
#include "game/growth/consume_item_tile.h"
#include "game/party/fellow_tile.h"
#include "support/stages/tile_stage.h"

namespace {

struct PartyTiles : TileStage {
  PartyTiles() : TileStage("party_rows") {}
};

TEST_F(PartyTiles, AMaterialTellsWhetherThereIsEnoughOfIt) {
  const int fang = itemNamed("wolf_fang");
  const auto row = [](int item, int has, int needs) {
    return kv_ToListItem(kv_Make<db_ConsumeItem>(item, has, needs));
  };
  // Each row gives the item, the amount owned and the amount needed. Owning 100 shows as +99,
  // owning 0 of 1 is coloured, and 3 of 3 is enough and stays plain. The unknown item 9999 and
  // item 0 both give an empty tile.
  auto& rows = list<Party_Consume_Item_Tile>("list_consume", {row(fang, 12, 3), row(fang, 100, 3), row(fang, 0, 1),
                                                              row(fang, 3, 3), row(9999, 5, 1), row(0, 0, 0)});
  std::string shown;
  for (int i = 0; i < 6; ++i) shown += dump(*rows.GetItemRenderer(i)) + '\n';
  EXPECT_EQ(shown,
            "ITEM_MATERIAL 1 grade1|12|/|3|\nITEM_MATERIAL 1 grade1|+99|/|3|\n"
            "ITEM_MATERIAL 1 grade1|0(coloured)|/|1|\nITEM_MATERIAL 1 grade1|3|/|3|\nNone 0|\nNone 0|\n");
  robot.picture("materials");
  expectReusable(rows);
  robot.tap({*rows.GetItemRenderer(0), "btn_info"});
  robot.wait(300);
  EXPECT_TRUE(robot.sees("Wolf fang"));
}

}  // namespace

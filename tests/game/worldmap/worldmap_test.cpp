#include "game/worldmap/worldmap_screen.h"
#include "game/worldmap/worldmap_spot.h"
#include "support/town_robot.h"
#include "ui/ui_mgr.h"

namespace {

struct Worldmap : testing::Test {
  TownRobot robot;
  static Worldmap_UI& map() { return *kv_AwakeScreen<Worldmap_UI>(UIFileCID::Worldmap); }
};

TEST_F(Worldmap, ATappedSpotComesCloser) {
  robot.open(UIFileCID::Worldmap);
  robot.until([] { return !map().view().isCameraMoving(); });
  robot.picture("valley");
  UI_WorldmapSpot& wood = *map().findSpot(WorldmapSpotCID::names().value("wolf_wood"));
  robot.tapAt(map().view().WorldPosToScreenPos({wood.CurPos().x, wood.CurPos().y}));
  robot.until([] { return map().view().scale() == 1.8; });
  EXPECT_EQ(map().SelectedSpot(), &wood);
  robot.picture("wood");
}

}  // namespace

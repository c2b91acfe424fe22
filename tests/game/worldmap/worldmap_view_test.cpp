/*
 * Checks the arithmetic of the map's camera without any screen: keeping the view on the map,
 * gliding to a target and placing a spot beside its list. Positions are map units at the middle of
 * the view, and the scale turns them into screen units.
 */
#include "game/worldmap/worldmap_view.h"

#include <fmt/format.h>
#include <fmt/ranges.h>
#include <gtest/gtest.h>

namespace {

constexpr kv_Rectangle SCREEN{0, 0, 1136, 640};  // of a map of 2048 by 1024

std::string at(const WorldmapView& view) {
  return fmt::format("{:g},{:g} x{:g}", view.mapPoint().x, view.mapPoint().y, view.scale());
}

TEST(WorldmapView, StaysOnTheMapWithinItsZoom) {
  struct Case {
    int x, y;
    double scale;
    std::string shown;
    std::vector<int> tiles;
  };
  const Case cases[] = {
      {1024, 512, 0.8, "1024,512 x0.8", {0, 1, 2, 3, 4, 5, 6, 7}},
      {0, 0, 0.8, "710,400 x0.8", {0, 1, 2, 4, 5, 6}},
      {9999, 9999, 0.8, "1338,624 x0.8", {1, 2, 3, 5, 6, 7}},
      {600, 256, 1.8, "600,256 x1.8", {0, 1}},
      {600, 256, 0, "600,256 x1.8", {0, 1}},
      {1024, 512, -1, "1024,512 x1.8", {1, 2, 5, 6}},
      {1024, 512, 7, "1024,512 x5", {1, 2, 5, 6}},
      // A view larger than the map holds on to its left and top edge.
      {1024, 512, 0.05, "5680,3200 x0.1", {0, 1, 2, 3, 4, 5, 6, 7}},
  };
  // One view goes through all cases in order, which matters for scales 0 and -1: they keep the 1.8
  // set before. The others are held between 0.1 and 5. At 0.8 half the screen covers 568 / 0.8 =
  // 710 by 400 map units, so the middle stays within 710 to 1338 and 400 to 624.
  WorldmapView view(SCREEN);
  for (const Case& c : cases) {
    view.SetWorldMapPos(c.x, c.y, c.scale);
    EXPECT_EQ(at(view), c.shown);
    EXPECT_EQ(view.visibleTiles(), c.tiles) << c.shown;
    EXPECT_EQ(view.WorldPosToScreenPos(view.mapPoint()), (kv_Point{568, 320}));
  }
}

TEST(WorldmapView, GlidesInThirtyOneStepsFromWhereverItIs) {
  WorldmapView view(SCREEN);
  view.SetWorldMapPos(640, 520, 1.4);
  view.SetCameraEvent({1024, 512}, 0.8);
  const auto steps = [&view] {
    // Starts at 1 because the call that returns true ends the loop uncounted.
    int count = 1;
    while (!view.moveCamera()) ++count;
    return count;
  };
  for (int i = 0; i < 10; ++i) EXPECT_FALSE(view.moveCamera());
  // Ten even steps of 31 would only reach about 764 on the way from 640 to 1024.
  EXPECT_GT(view.mapPoint().x, 860);  // it is fast at first
  // A new target in mid-glide starts a full count again from the present place.
  view.SetCameraEvent({700, 500}, 1.8);
  EXPECT_EQ(steps(), 31);
  EXPECT_EQ(at(view), "700,500 x1.8");
  // The end is told once; with nothing left to do the answer is false again.
  EXPECT_FALSE(view.moveCamera());
}

// Left of the middle and above it, so that the list has room beside it.
TEST(WorldmapView, PutsASpotBesideItsList) {
  struct Case {
    kv_Point spot, shown;
  };
  // The first two have room and land on the same place. The others are held by the edges: at the
  // top left 60 and 20 appear at 60 * 1.8 = 108 and 20 * 1.8 = 36.
  const Case cases[] = {{{1000, 500}, {339.4, 291.2}},
                        {{200, 500}, {339.4, 291.2}},
                        {{60, 20}, {108, 36}},
                        {{2000, 1000}, {1049.6, 596.8}}};
  for (const auto& [spot, shown] : cases) {
    WorldmapView view(SCREEN);
    const kv_Point focus = view.CalcSpotFocusPos(int(spot.x), int(spot.y), 1.8);
    view.SetWorldMapPos(int(focus.x), int(focus.y), 1.8);
    const kv_Point seen = view.WorldPosToScreenPos(spot);
    EXPECT_NEAR(seen.x, shown.x, 1) << spot.x;
    EXPECT_NEAR(seen.y, shown.y, 1) << spot.x;
  }
}

}  // namespace

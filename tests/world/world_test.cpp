/*
 * Checks worlds from the loading of their files to the pixels they show. Some tests load a second
 * world beside the scene's, to see its return values, its events and what it answers while
 * resources are still on the way. The others open a map in the scene and read the picture back,
 * mostly through squares(), which turns the middle of each square into a letter. Pictures of four
 * coloured quarters make a shift or a mirroring visible in those letters.
 */
#include <fmt/format.h>

#include <set>

#include "base/events/event_helper.h"
#include "data/tables/world/foreground_table.h"
#include "engine/core_engine.h"
#include "files/pack_factory.h"
#include "resource/resource_factory.h"
#include "support/stages/grids.h"
#include "support/stages/map_game.h"
#include "world/maps/tile_layer.h"
#include "world/maps/world_env.h"
#include "world/paths/dijk_searcher.h"

namespace {

struct World : MapGame {
  bool load(kv_World& other) { return other.Deserialize(kv_PackFactory::INST().OpenFile("test.map"), "A/Test.map"); }

  // Red and green above, blue and yellow below.
  void writeQuarters(const std::string& key, int side) const {
    const auto picture = kv_Make<platform::Bitmap>(side, side, false, RED);
    picture->fillRect({side / 2, 0, side / 2, side / 2}, GREEN);
    picture->fillRect({0, side / 2, side / 2, side / 2}, BLUE);
    picture->fillRect({side / 2, side / 2, side / 2, side / 2}, YELLOW);
    writePicture(key, *picture);
  }
  // A letter for the middle of each square of 32 pixels, a "/" between the rows.
  std::string squares(int firstRow, int rows) {
    const auto picture = game.picture();
    const std::map<std::uint32_t, char> letters = {{BLACK, '.'}, {RED, 'r'}, {GREEN, 'g'}, {BLUE, 'b'}, {YELLOW, 'y'}};
    std::string text;
    for (int row = firstRow; row < firstRow + rows; ++row, text += '/')
      for (int x = 16; x < WIDTH; x += 32) {
        const auto letter = letters.find(picture->pixel(x, row * 32 + 16));
        text += letter != letters.end() ? letter->second : '?';
      }
    return text;
  }
};

TEST_F(World, TheCameraKeepsItsDistanceFromTheEdges) {
  // The camera stays 32 pixels from each edge, so 100 pixels beyond the view leave it 32 to 68,
  // and fractions are dropped. Below 64 the limits cross: with 50 the upper one is 50 - 32 = 18,
  // with -40 it is -72. OnMove then ends at the lower limit and OnSetMove at the upper one.
  const struct {
    int width;  // beyond the view's
    double wanted, moved, set;
  } cases[] = {{100, 50.9, 50, 50}, {100, 1000, 68, 68}, {100, -5, 32, 32}, {100, NAN, 32, 32},
               {64, 40, 32, 32},    {50, 40, 32, 18},    {-40, 40, 32, -72}};
  for (const auto& [width, wanted, moved, set] : cases) {
    SCOPED_TRACE(fmt::format("{} more, to {}", width, wanted));
    scene.openEmpty(WIDTH + width, HEIGHT + width);
    world().OnMove(wanted, wanted);
    EXPECT_EQ(world().CurPos(), (kv_Vector3D{moved, moved}));
    world().OnSetMove(wanted, wanted);
    EXPECT_EQ(world().CurPos(), (kv_Vector3D{set, set}));
  }
}

TEST_F(World, PointsConvertBetweenMapAndScreenAtAnyZoom) {
  scene.openEmpty(2048, 2048);
  for (const double zoom : {1.0, 0.5}) {
    scene.setSceneScale(zoom);
    const double width = WIDTH / zoom, height = HEIGHT / zoom;
    world().OnMoveToCenter({1000.7, 900.2});
    const kv_Vector3D camera{1000 - width / 2, 900 - height / 2};
    EXPECT_EQ(world().CurPos(), camera);
    EXPECT_EQ(world().CenterPos(), (kv_Vector3D{1000, 900}));
    EXPECT_EQ(world().ConvLogicToScreen(camera), (kv_Point{0, height}));
    // Screen y runs down from the top, so the camera's own corner is at the bottom. Here y and z
    // add up to -20.9 + 5.7 = -15.2, which goes down to -16, the same as -21 + 5. The results are
    // in map units, so they stay 10 and 16 at zoom 0.5 too.
    EXPECT_EQ(world().ConvLogicToScreen(camera + kv_Vector3D{10.9, 20.9, 5.7}), (kv_Point{10, height - 21 + 5}));
    EXPECT_EQ(world().ConvLogicToScreen(world().ConvScreenToLogic({17, 200})), (kv_Point{17, 200}));
    world().OnMoveToCenterY(0);
    EXPECT_EQ(world().CurPos(), (kv_Vector3D{camera.x, 32}));
  }
}

TEST_F(World, TheGridAndTheRoadFinderAreThereBeforeACallThatIsReservedBehindTheMap) {
  writeMap(gridOf({"....", ".#..", "...."}), {"missing.png"});
  const auto other = kv_Make<kv_World>();
  ASSERT_TRUE(load(*other));
  EXPECT_EQ(other->GetKey(), "test");
  EXPECT_EQ(other->Serialize().toBinary(), *kv_PackFactory::INST().OpenFile("test.map").bytes);
  EXPECT_FALSE(other->IsExistMapLayerType(kv_MapLayerType::FOREGROUND));
  EXPECT_FALSE(other->InsertMapLayer(kv_Make<kv_OneTileLayer>(kv_MapSize{64, 64})));

  const auto state = [&] {
    kv_DijkPath path;
    return fmt::format("{} {} {}", other->CheckCollision({40, 40}), other->CheckCollision({-1, 40}),
                       other->RoadFinder()->DoSearch({1, 40}, {100, 40}, path));
  };
  // Until the grid arrives, a point inside the map counts as free, one outside it as blocked, and
  // no road is found. Later 40, 40 lies in the blocked cell, and the road has to lead round it.
  EXPECT_EQ(state(), "0 1 false");
  std::string reserved;
  kv_ResourceFactory::ReserveEvent([&] { reserved = state(); });
  game.waitForAll();
  EXPECT_EQ(reserved, "1 1 true");

  EXPECT_EQ(other->FindDestinationPosition(0, false), (kv_Vector3D{80, 70}));
  EXPECT_FALSE(other->FindDestinationPosition(1, false));
  // The random variant moves x by up to 3 either way. If the seven values are equally likely, 500
  // draws practically never miss one.
  std::set<double> xs;
  for (int i = 0; i < 500; ++i) xs.insert(other->FindDestinationPosition(0, true)->x);
  EXPECT_EQ(xs, (std::set<double>{77, 78, 79, 80, 81, 82, 83}));

  ASSERT_TRUE(load(*other));  // and it may go while its grid is on the way
  other->dispose();
  game.waitForAll();
  // This point is free in the grid, so the 1 shows that the disposed world took no grid that came
  // late.
  EXPECT_EQ(other->CheckCollision({1, 1}), 1u);
}

TEST_F(World, AMissingCompanionFailsTheLoadExceptInPseudoMode) {
  struct Listener : kv_IBase {
    void hear(kv_Event& event, int code) { heard += fmt::format("{} {},", event.type.text, code); }
    std::string heard;
  };
  const auto listener = kv_Make<Listener>();
  const auto other = kv_Make<kv_World>();
  other->addEventListener<&Listener::hear>(kv_WorldEvent::CREATED, listener.get());
  other->addEventListener<&Listener::hear>(kv_WorldEvent::DESTORY, listener.get());
  // The second call runs only because the first returns false, so both failures are needed for
  // this to pass.
  EXPECT_FALSE(other->Deserialize({}, "none") || other->Create(0, 64, "empty"));
  writeMap(gridOf({".."}));
  EXPECT_TRUE(load(*other));
  EXPECT_EQ(listener->heard, "");
  // Events wait in a queue until the flush, which is why nothing was heard before it. Failure
  // shows as a negative code, success as 0.
  qd_EventHelper::ForceFlush();
  EXPECT_EQ(listener->heard, "created -2,destory 0,created 0,");

  for (const char* missing : {"test.layers.xml", "test.grid", "test.env.xml"}) {
    // The map is written anew in each pass, so that just one companion is missing at a time.
    writeMap(gridOf({".."}), {}, "<environment/>");
    platform::removeFile(folder.path() + "/" + missing);
    kv_DOMAIN::Refresh();
    // What the last pass loaded is let go first, or a companion still held in memory could stand
    // in for the removed one.
    other->Destory(), game.waitForAll(), kv_ResourceFactory::GC(), game.waitForAll();
    EXPECT_FALSE(load(*other)) << missing;
    kv_PackFactory::INST().setPseudoMode(true);
    EXPECT_TRUE(load(*other)) << missing;
    // The mode belongs to a singleton and would otherwise carry over into the next pass, where the
    // load has to fail.
    kv_PackFactory::INST().setPseudoMode(false);
  }
}

TEST_F(World, TilesAreMirroredFourWaysAndOnlyWholeOnesShow) {
  writeQuarters("quarters.png", 32);
  // A tile covers two by two squares, and the map is 5.5 tiles wide and 2.5 high. Only 5 by 2
  // whole ones are drawn, which leaves the dots at the right and on top. The first flag swaps left
  // and right, the second top and bottom. In the lowest row the tiles read g, gr, by, yb, rg: the
  // first is cut by the view, and the fourth is turned both ways.
  openMap(kv_CollisionGrid({WIDTH + 32, 128 + 32}),
          {"quarters.png", {{}, {true, false}, {false, true}, {true, true}, {}, {}, {false, true}}});
  // The camera stands at 32, 32: half of the first column and of the first row lie outside the view.
  EXPECT_EQ(squares(4, 4), "........../gbyrgrgrg./yrgbybyby./ggrbyybrg./");
}

TEST_F(World, TheGroundTakesTheAmbientColourOfItsMask) {
  openWhiteMap(R"(<e ambientMask="1" ambientColor="1,0,0,0,0,0,0,0,0,0,0,0,0,0,0,1,0,0,0,0"/>)");
  EXPECT_EQ(game.picture()->pixel(5, 5), RED);
  // The matrix keeps only red and alpha, so white ground turns red under mask 1. 6 is made of the
  // bits 2 and 4, without the 1 that reached the ground above.
  openWhiteMap(R"(<e ambientMask="6" ambientColor="1,0,0,0,0,0,0,0,0,0,0,0,0,0,0,1,0,0,0,0"/>)");
  EXPECT_EQ(game.picture()->pixel(5, 5), WHITE);
}

TEST_F(World, ForegroundsLieOnTheScreenOrOnTheMapAndDrift) {
  writeQuarters("quarters.png", 64);
  write("foregrounds.xml", R"(<table>
    <f Type="OnScreen" Key="stretched" Texture="quarters.png"/>
    <f Type="OnScreenFit" Key="fitted" Texture="quarters.png" DriftY="16"/>
    <f Type="OnMapTiling" Key="tiled" Texture="quarters.png" DriftX="16"/>
    <f Type="OnMapFloating" Key="floating" Texture="quarters.png" Factor="2"/>
    <f Type="OnScreen" Key="faint" Texture="quarters.png" Alpha="0.5"/></table>)");
  ASSERT_TRUE(kv_ForeGroundTable::INST().Load("foregrounds.xml"));
  const struct {
    std::string key, atFirst, later;  // two seconds later, with the camera 32 pixels higher
  } cases[] = {{"stretched", "rrrrrggggg/", "rrrrrggggg/"},
               {"fitted", "rrrrrggggg/", "bbbbbyyyyy/"},
               {"tiled", "grgrgrgrgr/", "bybybybyby/"},
               {"floating", "bybybybyby/", "bybybybyby/"},
               {"unknown", "........../", "........../"}};
  for (const auto& [key, atFirst, later] : cases) {
    openMap(kv_CollisionGrid({1024, 1024}), {}, "<e foreground='" + key + "'/>");
    EXPECT_EQ(squares(3, 1), atFirst) << key;
    // Two seconds of drift at 16 make 32 pixels, one quarter of the unscaled picture. The tiled
    // one moves by a quarter both ways, from g to b. The floating one moves by 32 * 2 = 64, its
    // whole height, and so looks the same.
    world().OnMove(0, 32), step(2000);
    EXPECT_EQ(squares(3, 1), later) << key;
  }
  openMap(kv_CollisionGrid({1024, 1024}), {}, "<e foreground='floating' foreground2='faint'/>");
  // At this point the floating picture is blue, and half of the stretched one's red lies over it.
  EXPECT_TRUE(isColour(game.picture()->pixel(16, 3 * 32 + 16), 0xFF800080));
}

TEST_F(World, TheZoomChangesOnlyWhenItsTargetComesOrGoes) {
  openMap(kv_CollisionGrid({2048, 1024}), {}, R"(<e zoom="0.9" targetType="NPC" targetCId="5" targetZoom="0.6"/>)");
  kv_WorldEnv& environment = *world().Environment();
  const auto zoomAfterFrames = [&] {
    // The target is looked for after the zoom is chosen, so a change is acted on only in the next
    // frame. One frame would be too few.
    for (int frame = 0; frame < 2; ++frame) {
      step();
      environment.IsTargetZoomEnable() ? environment.SetChangeToTargetZoom() : environment.SetBackToDefaultZoom();
      environment.FindTargetEntity();
    }
    return scene.SceneScale();
  };
  // The first two figures match the target in type or in id but not in both, and the third is too
  // far away. The zoom stays 1 and not 0.9, as no target has gone yet.
  scene.addFigure(EntityType::NPC, "media/model/man.bin.xml", {100, 100}, 4);
  scene.addFigure(EntityType::MONSTER, "media/model/man.bin.xml", {100, 100}, 5);
  const auto target = scene.addFigure(EntityType::NPC, "media/model/man.bin.xml", {1500, 100}, 5);
  EXPECT_EQ(zoomAfterFrames(), 1);
  target->ResetPos({150, 100});
  EXPECT_EQ(zoomAfterFrames(), 0.6);
  scene.setSceneScale(0.7);  // the player's own
  EXPECT_EQ(zoomAfterFrames(), 0.7);
  target->dispose();
  EXPECT_EQ(zoomAfterFrames(), 0.9);
}

}  // namespace

/*
 * Writes maps and pictures into a folder of the test's own and runs the small game on them.
 * openMap() writes the files, loads the scene and waits for its resources; after that step() moves
 * the time on, and colourAt() with isColour() checks what was drawn at a point of the map.
 */
#pragma once

#include <gtest/gtest.h>

#include <functional>

#include "base/debugger.h"
#include "data/enums/character_types.h"
#include "engine/game_option.h"
#include "files/domain.h"
#include "fresh_folder.h"
#include "gallery/small_game.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "world/maps/collision_grid.h"

// The small game on a small screen, with maps that a test writes for itself.
struct MapGame : testing::Test {
  static constexpr int WIDTH = 320, HEIGHT = 256;
  static constexpr std::uint32_t BLACK = 0xFF000000, RED = 0xFFFF0000, GREEN = 0xFF00FF00, BLUE = 0xFF0000FF,
                                 YELLOW = 0xFFFFFF00, WHITE = 0xFFFFFFFF;

  explicit MapGame(int width = WIDTH, int height = HEIGHT)
      : game({.width = width, .height = height, .folder = folder.path()}) {}
  ~MapGame() override {
    // These settings are shared by the whole process and would otherwise reach the next test.
    GameOption::reset();
    kv_Debugger::reset();  // it counts the entries of a second, and each test begins at the same one
  }

  void write(const std::string& key, std::string_view bytes) const {
    platform::writeFile(folder.path() + "/" + key, bytes);
    kv_DOMAIN::Refresh();
  }
  void writePicture(const std::string& key, const platform::Bitmap& picture) const {
    const auto png = platform::encodePng(picture.pixels());
    write(key, std::string(png.begin(), png.end()));
  }
  // Writes "test.map" with its companions.
  void writeMap(const kv_CollisionGrid& grid, kv_TileLayerRecord ground = {}, std::string_view environment = "") const {
    // The map file names its companions by path, and it is written last, when they are in place.
    kv_MapFile map;
    map.size = {grid.Width(), grid.Height()};
    map.ground = std::move(ground);
    map.entityLayerPath = "test.layers.xml", map.collisionPath = "test.grid";
    // Without an environment the map's environmentPath keeps its default and no such file is
    // written.
    if (!environment.empty()) write(map.environmentPath = "test.env.xml", environment);
    write(map.entityLayerPath,
          R"(<kv><Layer type="None"><e EntityType="DESTINATION" px="80" py="70" radius="3"/></Layer></kv>)");
    write(map.collisionPath, grid.toBinary());
    write("test.map", *map.toBinary());
  }
  void openMap(const kv_CollisionGrid& grid, kv_TileLayerRecord ground = {}, std::string_view environment = "") {
    writeMap(grid, std::move(ground), environment);
    // A failure leaves this method alone; the calling test runs on.
    ASSERT_TRUE(scene.openMap("test.map"));
    scene.setSceneScale(1);
    game.waitForAll();
    world().OnMove(0, 0);
  }
  void openWhiteMap(std::string_view environment = "") {
    writePicture("white.png", *kv_Make<platform::Bitmap>(256, 256, false, WHITE));
    openMap(kv_CollisionGrid({1024, 1024}), {"white.png"}, environment);
  }

  // The clock goes first, so the update sees the new time.
  void step(int ms = 16) { clock.advance(ms), game.update(); }
  kv_World& world() const { return *scene.World(); }
  kv_EntityFactory& entities() const { return *scene.EntityFactory(); }
  // Goes from the map to the screen and then, by the scene's scale, to a pixel. At a scale of 2
  // the screen point (50, 40) reads the pixel (100, 80).
  std::uint32_t colourAt(const platform::Bitmap& picture, const kv_Vector3D& onMap) const {
    const kv_Point screen = *world().ConvLogicToScreen(onMap);
    return picture.pixel(int(screen.x * scene.SceneScale()), int(screen.y * scene.SceneScale()));
  }

  // The order matters: game is built with the path of folder, and scene refers into game. On the
  // way out the game goes before its folder.
  platform::TestClock clock;
  FreshFolder folder;
  SmallGame game;
  SmallScene& scene = game.scene();
};

// Whether no channel differs by more than so much.
inline testing::AssertionResult isColour(std::uint32_t seen, std::uint32_t wanted, int tolerance = 2) {
  // Goes through the four bytes, alpha included. Against RED, 0xFFFE0000 is off by 1 and passes,
  // while 0xFFFC0000 is off by 3 and fails.
  for (int shift = 0; shift < 32; shift += 8)
    if (std::abs(int(seen >> shift & 0xFF) - int(wanted >> shift & 0xFF)) > tolerance)
      return testing::AssertionFailure() << (testing::Message() << std::hex << seen << " in place of " << wanted);
  return testing::AssertionSuccess();
}

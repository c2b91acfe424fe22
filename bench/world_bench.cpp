/*
 * Measures two costs on a generated map 8192 units square: a frame with walking figures, and a
 * change of map. LargeMap writes the map's three files into its own folder when it is built, and
 * open() then loads them through the scene and centres the view on them. Dice chooses the places
 * of the props and the goals of the walkers. Its seed is fixed, so runs can be compared.
 */
#include <malloc.h>

#include <random>

#include "data/records/content_id.h"
#include "engine/game_option.h"
#include "fresh_folder.h"
#include "gallery/small_game.h"
#include "measure.h"
#include "platform/clock.h"
#include "platform/files.h"
#include "resource/resource_factory.h"
#include "world/maps/collision_grid.h"

// What a map costs this thread, with Mesa's null driver.

namespace {

constexpr int SIDE = 8192, MIDDLE = SIDE / 2;

struct Dice : std::minstd_rand {
  // The upper bound is exclusive and must lie above the lower one, or the remainder is taken by
  // zero. For between(-500, 500), a draw of 1234 gives -500 + 234 = -266.
  int between(int low, int high) { return low + int((*this)() % unsigned(high - low)); }
  kv_Vector3D inView() { return {double(MIDDLE + between(-500, 500)), double(MIDDLE + between(-280, 200))}; }
  // The height stays under 3096, at least 1000 from the middle at 4096, so x may be anything.
  kv_Vector3D outOfView() { return {double(between(0, SIDE)), double(between(0, MIDDLE - 1000))}; }
};

// A game with the file "large.map", on which so many props stand in the first view and so many elsewhere.
struct LargeMap {
  LargeMap(int near, int far) {
    kv_MapEntityLayerPack layers;
    const auto add = [&](int layer, int type, int cid, const kv_Vector3D& at) {
      auto& entry = *layers.Get(layer)->m_list.emplace_back(kv_MapEntityInfo::make(type, cid));
      entry.m_PosX = int(at.x), entry.m_PosY = int(at.y);
    };
    const char* props[] = {"oak", "beech", "pine", "bush", "rock", "stump", "reeds", "fence", "daisies"};
    add(layers.DESTINATIONS, EntityType::DESTINATION, 0, {MIDDLE, MIDDLE});
    // The first ones go into view. With 240 and 1700, these are numbers 0 to 239 of 1940.
    for (int i = 0; i < near + far; ++i)
      add(layers.COMMON, EntityType::PROP, PropCID::names().value(props[i % 9]),
          i < near ? dice.inView() : dice.outOfView());
    kv_MapFile map;
    map.size = {SIDE, SIDE};
    map.ground.resource = "media/maps/brookhollow_ground.png";
    map.entityLayerPath = "large.entities", map.collisionPath = "large.collision";
    platform::writeFile(folder.path() + "/large.entities", *layers.toBinary());
    platform::writeFile(folder.path() + "/large.collision", kv_CollisionGrid(map.size).toBinary());
    platform::writeFile(folder.path() + "/large.map", *map.toBinary());
  }
  void open() {
    if (!game.scene().openMap("large.map")) throw std::runtime_error("the map cannot be opened");
    game.scene().setSceneScale(1);
    game.scene().World()->OnMoveToCenter({MIDDLE, MIDDLE});
    game.waitForAll();
    game.update();
  }

  // Members are built in their order here, so the driver's variables are set before the game
  // starts. A value that the environment already has is kept, as the last argument is 0.
  const int isNull = setenv("GALLIUM_NOOP", "true", 0) + setenv("GALLIUM_THREAD", "0", 0);
  platform::TestClock clock;
  FreshFolder folder;
  SmallGame game{{.folder = folder.path()}};
  Dice dice;
};

// 2,000 entities, 300 of them in view and 60 of those dressed and walking; by rendering quality.
void frame(benchmark::State& state) {
  LargeMap map(240, 1700);
  GameOption::setRenderingQuality(int(state.range()));
  map.open();
  std::vector<kv_Ref<PlainEntity>> walkers;
  for (int i = 0; i < 60; ++i) {
    walkers.push_back(map.game.scene().addFigure(EntityType::USER, "media/model/man.bin.xml", map.dice.inView()));
    for (const char* clothes : {"dress_swordsman", "sword", "hair_short"})
      walkers.back()->TryToEquipFile(std::string("media/model/") + clothes + ".equip.xml");
  }
  map.game.waitForAll();
  // The clock moves by a fixed 16 a step, whatever the step really took, so the walks do not
  // depend on the machine's speed.
  const auto step = [&] {
    for (const auto& walker : walkers)
      if (!walker->isWalking()) walker->walkTo(map.dice.inView());
    map.clock.advance(16);
    map.game.frame();
  };
  for (int i = 0; i < 3000; ++i) step();  // until each has walked in all directions
  measure(state, step);
  state.counters["draw calls"] = map.game.drawingCalls();
}
BENCHMARK(frame)
    ->Arg(GameOption::RENDERING_QUALITY_MEDIUM)
    ->Arg(GameOption::RENDERING_QUALITY_HIGH)
    ->Iterations(1000)
    ->Unit(benchmark::kMicrosecond);

// A change of map until its 500 props stand. Workers decode the pictures.
void load(benchmark::State& state) {
  LargeMap map(100, 400);
  // The small map comes first, so that the large one has been left when the resource factory is
  // emptied.
  const auto change = [&] {
    map.game.scene().openEmpty(1024, 1024);
    kv_ResourceFactory::DestoryForce();
    map.open();
  };
  // The heap's blocks in use and, separately, the large ones that malloc maps directly.
  const auto memory = [] { return double(mallinfo2().uordblks + mallinfo2().hblkhd); };
  // What the first loads allocate and keep should not count as growth.
  for (int i = 0; i < 3; ++i) change();
  const double before = memory();
  for (auto _ : state) change();
  state.counters["KB grown"] = (memory() - before) / 1024;
}
BENCHMARK(load)->Iterations(20)->Unit(benchmark::kMillisecond);

}  // namespace

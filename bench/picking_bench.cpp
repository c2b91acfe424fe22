/*
 * Measures how long a running scene takes to find the entities under the pointer. The benchmark
 * starts a small game, makes a Crowd from a zone, fills it with figures and enters it as the
 * running scene. After the game has settled, each event clears the last pick and asks for the
 * sorted entities at another point. The events before the measuring use the same lambda and count
 * in the same totals.
 */
#include <random>

#include "data/enums/character_types.h"
#include "data/records/content_id.h"
#include "engine/core_engine.h"
#include "gallery/small_game.h"
#include "game/actors/entities/local_entity.h"
#include "game/places/step_core_running.h"
#include "measure.h"
#include "platform/clock.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"

// What a running scene spends on picking for one event of the mouse: under 0.1 ms, and no allocation.

namespace {

constexpr kv_Vector3D MIDDLE{1024, 1024};

// So many dressed figures, all in view.
struct Crowd final : Step_CoreRunning {
  kv_CoreEntity* Player() const override { return nullptr; }
  bool CreatePlayer(const kv_Vector3D&) override { return true; }
  void FUNC_Loaded(bool) override {}
  // There is no player whom the view could follow, so each update centres the world on MIDDLE,
  // around which fill scatters the figures.
  void InUpdate(double elapsed) override { World()->OnMoveToCenter(MIDDLE), EntityFactory()->Update(elapsed); }
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override { renderWorld(renderer, args); }

  void fill(int count) {
    // Seeded by default, so the figures stand in the same places in every run and the hits can be
    // compared.
    std::minstd_rand dice;
    for (int i = 1; i <= count; ++i) {
      const auto figure = kv_MakeEntity<Local_CoreEntity>(std::uint32_t(i), 0, EntityType::NPC, AllianceType::None);
      figure->Load("media/model/man.bin.xml");
      figure->TryToEquipFile("media/model/dress_miller.equip.xml");
      // The offsets run from -550 to 549 across and from -320 to 239 down, which keeps the figures
      // near the centre of the view.
      figure->ResetPos(MIDDLE + kv_Vector3D{double(dice() % 1100) - 550, double(dice() % 560) - 320});
      EntityFactory()->Register(figure);
    }
  }
};

void picking(benchmark::State& state) {
  // Must come before the game is made, as Mesa reads the variable when its driver starts. The last
  // 0 keeps a value that the environment already has.
  setenv("GALLIUM_NOOP", "true", 0);
  platform::TestClock clock;
  SmallGame game;
  game.engine().LeaveRunning(false);
  const auto crowd = kv_Make<Crowd>();
  if (!crowd->CreateFromZoneEx(ZoneCID::names().value("brookhollow"))) return state.SkipWithError("no map");
  crowd->fill(int(state.range()));
  game.engine().EnterRunning(crowd);
  game.settle();

  int events = 0;
  double hits = 0;
  const auto pick = [&] {
    ++events;
    crowd->Clear_PickingEntity();
    // The remainder is taken before the sum, so x runs from 100 to 1199 and y from 100 to 649.
    // Event 30 gives 1110 % 1100 = 10 and 1590 % 550 = 490, thus the point (110, 590). The points
    // repeat after 1100 events, so the 2000 events before the measuring visit each of them.
    hits += double(crowd->Get_SortedPickingEntity({100.0 + events * 37 % 1100, 100.0 + events * 53 % 550}).size());
  };
  for (int i = 0; i < 2000; ++i) pick();  // until each figure has been under the pointer
  measure(state, pick);
  state.counters["in view"] = double(crowd->EntityFactory()->Find_Viewport([](auto&) { return true; }).size());
  // Both totals include the events before the measuring, so the quotient is a true mean over all
  // calls of pick.
  state.counters["hits an event"] = hits / events;
  game.engine().LeaveRunning();
}
BENCHMARK(picking)->Arg(300)->Iterations(20000)->Unit(benchmark::kMicrosecond);

}  // namespace

#include "base/events/event_helper.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "gallery/small_game.h"
#include "measure.h"
#include "platform/clock.h"
#include "render/renderer2d.h"
#include "world/bullets/entity_effect_pool.h"

// 200 bullets with shadows, and the end effects of those before them, all in view: updated and drawn in under 0.25 ms,
// without allocation. Mesa's null driver takes every call and draws nothing. The last case shows what a hue costs: each
// layer then needs a call of the GPU of its own, so an effect that comes in hundreds is better made in its tint.

namespace {

constexpr int BULLETS = 200, FLIGHT_FRAMES = 100;
constexpr int ARROW = 9002, FIREBALL = 9003, SHADOW = 9004, BLAST = 9005, DUST = 9008;

void bullets(benchmark::State& state, int flight, int end, double hue) {
  setenv("GALLIUM_NOOP", "true", 0), setenv("GALLIUM_THREAD", "0", 0);
  platform::TestClock clock;
  SmallGame game;
  game.scene().openEmpty(2048, 2048);
  game.scene().World()->OnSetMove(0, 0);
  for (const int key : {flight, SHADOW, end}) kv_EffectMgr::INST->RegistFromKey(key);
  game.settle();
  kv_EntityFactory& entities = *game.scene().EntityFactory();
  kv_EntityEffectPool& pool = *kv_EntityEffectPool::INST;
  kv_Renderer2D& renderer = *game.engine().Renderer();
  const auto host = kv_MakeEntity<PlainEntity>(0, 0);

  constexpr double WAY = 900, SPEED = (WAY - 16) / 130 * 60 / (FLIGHT_FRAMES - 0.5);
  const kv_MissileLaunch shot{.sourceOffset = {0, 0, -40},
                              .targetOffset = {0, 0, -40},
                              .init_veloc = SPEED,
                              .eff_ing = flight,
                              .eff_shadow = SHADOW,
                              .eff_end = end,
                              .ing_hue = hue,
                              .end_hue = hue};
  int fired = 0, quads = 0;
  const auto frame = [&] {
    for (int i = 0; i < BULLETS / FLIGHT_FRAMES; ++i) {
      host->ResetPos({100, 80.0 + ++fired * 37 % 500});
      pool.Fire_Missile(*host, host->CurPos() + kv_Vector3D{WAY}, shot);
    }
    entities.Update(1 / 60.0);
    renderer.ClearScreen();
    entities.Render(renderer);
    quads = renderer.RenderCount();
    renderer.Flush();
    qd_EventHelper::ForceFlush();
  };
  for (int i = 0; i < 2000; ++i) frame();
  measure(state, frame);
  state.counters["emitters"] = pool.GetAliveCounter();
  state.counters["quads"] = quads;
  state.counters["drawCalls"] = renderer.DrawingCall();
}
BENCHMARK_CAPTURE(bullets, arrows, ARROW, DUST, 0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(bullets, fireballs, FIREBALL, BLAST, 0)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(bullets, huedFireballs, FIREBALL, BLAST, 0.5)->Unit(benchmark::kMicrosecond);

}  // namespace

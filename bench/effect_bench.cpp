#include <fmt/format.h>

#include "effect/effect_mgr.h"
#include "effect/effect_owner.h"
#include "engine/core_engine.h"
#include "forge/format.h"
#include "fresh_folder.h"
#include "gallery/small_game.h"
#include "measure.h"
#include "platform/files.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"

// 128 effects of 8 layers, starting and ending, among 3,000 owners that have none: updated and drawn in under 0.25 ms,
// without allocation. Mesa's null driver takes every call and draws nothing.

namespace {

constexpr int EFFECTS = 128, WITH = 64, WITHOUT = 3000, BACK = 2, FRONT = 3;

struct Owner final : kv_EffectOwner {};

// All layers show, turn and fade all the time. A glow among them costs each effect two changes of the blend mode.
void effectsAmongOwners(benchmark::State& state) {
  const FreshFolder folder;
  platform::writeFile(folder.path() + "/in/bench.effects.xml", fmt::format(R"(<effects><picture name="dot" soft="8"/>
    <effect name="bench" ms="500"><layer show="dot" blend="{}" scale="1 2" alpha="1 0.1"/>
      <burst show="dot" count="7" reach="50" fall="20" spin="200" scale="1 0.2" alpha="1 1 0.1"/></effect></effects>)",
                                                                           state.range(0) ? "Additive" : "Normal"));
  forgeEffects(folder.path() + "/in", folder.path());
  setenv("GALLIUM_NOOP", "true", 0), setenv("GALLIUM_THREAD", "0", 0);
  SmallGame game({.folder = folder.path()});
  kv_EffectMgr& effects = *kv_EffectMgr::INST;
  kv_Renderer2D& renderer = *game.engine().Renderer();
  effects.RegistFromPath("media/effect/bench.eff");
  game.waitForAll();

  std::vector<Owner> owners(WITH + WITHOUT);
  std::size_t plays = 0, ended = 0;
  const auto frame = [&] {
    effects.Update(1 / 60.0);
    for (; effects.Length() < EFFECTS; ++plays)
      effects.PlayFromPath(&owners[plays % WITH * 47], "media/effect/bench.eff", FRONT,
                           {.timeScale = 0.8 + double(plays % 7) / 10, .leaving = [&ended] { ++ended; }});
    renderer.ClearScreen();
    for (Owner& owner : owners) owner.renderEffects(renderer, BACK), owner.renderEffects(renderer, FRONT);
    state.counters["quads"] = renderer.RenderCount();
    renderer.Flush();
  };
  for (int i = 0; i < 2000; ++i) frame();  // until every buffer has held its longest list
  measure(state, frame);
  state.counters["drawCalls"] = renderer.DrawingCall();  // each change of colour counts, though the GPU gets none
}
BENCHMARK(effectsAmongOwners)->ArgName("glow")->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace

#include "base/events/event_helper.h"
#include "engine/core_engine.h"
#include "engine/empty_scene.h"
#include "measure.h"
#include "platform/input/input.h"
#include "platform/loop.h"
#include "platform/window.h"
#include "render/context3d_manager.h"
#include "resource/resource_factory.h"

// What the frame chain itself costs: ten layers that do nothing, with the pointer moving over them. "allocations" must
// be 0. Presenting a picture is the graphics driver's work, so it is measured apart.

namespace {

class Engine final : public kv_CoreEngine {
  void _initialize_singleton(const kv_Call<>& loaded) override {
    m_registry = kv_Make<kv_Context3DManager>(Context3DProxy());
    kv_ResourceFactory::init({}, {});
    loaded();
  }
  void _dispose_singleton() override { m_registry->dispose(); }
  kv_Ref<kv_Context3DManager> m_registry;
};

void frame(benchmark::State& state) {
  setenv("SDL_VIDEODRIVER", "offscreen", 1);
  const auto window = kv_Make<platform::Window>("bench", 64, 64);
  const auto stage = kv_Make<platform::Stage>(64, 64, kv_Make<platform::GpuLayer>(window));
  platform::Input input(stage);
  const auto engine = kv_Make<Engine>();
  stage->addChild(engine);
  engine->Initialize({0, 0, 64, 64}, {1, 1});
  while (!engine->initialized()) platform::turn(1);
  engine->InputDevice()->Start();
  for (int i = 0; i < 10; ++i) engine->Enter(kv_Make<kv_EmptyScene>(), true);

  const auto run = [&] {
    input.move(10, 10);
    qd_EventHelper::ForceFlush();
    engine->Run(std::uint32_t(state.range(0)));
    qd_EventHelper::DispatchEvent(1, [&] { engine->Run(kv_RunningFilter::NEED_LOOP_VSERVER); });
    qd_EventHelper::ForceFlush();
  };
  measure(state, run);
  engine->dispose();
}

BENCHMARK(frame)->Name("inputAndUpdate")->Arg(kv_RunningFilter::NEED_INPUT | kv_RunningFilter::NEED_UPDATE);
BENCHMARK(frame)->Name("withPicture")->Arg(kv_RunningFilter::ALL);

}  // namespace

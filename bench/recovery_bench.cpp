// A lost context with 300 textures, from the loss to the moment when everything is back.
#include <benchmark/benchmark.h>

#include <cstdlib>

#include "platform/window.h"
#include "render/context3d_manager.h"
#include "render/context3d_proxy.h"

namespace {

void recover(benchmark::State& state) {
  // Has to be set before the window is made, since SDL chooses its video driver when it starts. A
  // value from outside is kept.
  setenv("SDL_VIDEODRIVER", "offscreen", 0);
  const auto layer = kv_Make<platform::GpuLayer>(kv_Make<platform::Window>("bench", 1136, 640));
  const auto proxy = kv_Make<kv_Context3DProxy>(layer, 1136, 640);
  while (!proxy->isValid()) platform::turn(1);
  const auto manager = kv_Make<kv_Context3DManager>(proxy);
  for (int i = 0; i < 300; ++i) {
    // Every tenth texture, from the first on, is a large one: 30 with a side of 512 and 270 with a
    // side of 128. Each is filled with another colour.
    const int side = i % 10 ? 128 : 512;
    manager->CreateFromExistBitmapData(kv_Make<platform::Bitmap>(side, side, true, 0xFF000000u + std::uint32_t(i)));
  }
  for (auto _ : state) {
    proxy->ActiveContext3D()->lose();
    while (manager->IsRecoveringBuffer()) platform::turn(0);
  }
  // Taken down in the reverse order of making, as the manager was built on the proxy and the proxy
  // on the layer.
  manager->dispose();
  proxy->dispose();
  layer->dispose();
}
BENCHMARK(recover)->Unit(benchmark::kMillisecond);

}  // namespace

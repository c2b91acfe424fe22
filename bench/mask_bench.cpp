#include <numbers>

#include "files/domain.h"
#include "fresh_folder.h"
#include "measure.h"
#include "platform/files.h"
#include "render/camera.h"
#include "render/renderer2d.h"
#include "support/stages/offscreen.h"
#include "ui/controls/texture_mask.h"
#include "ui/core/control_factory.h"

// Twelve skills that cool down, with the uploads of their pies. The goal: under 0.3 ms a frame, without allocation. The
// argument is the cooling time in frames; in the longer one an edge moves half a pixel only every few frames.

namespace {

void pies(benchmark::State& state) {
  const FreshFolder folder;
  const auto file = platform::encodePng(kv_Make<platform::Bitmap>(120, 120, true, 0xA0302030)->pixels());
  platform::writeFile(folder.path() + "/shade.png", std::string(file.begin(), file.end()));
  kv_DOMAIN::SetFolders(folder.path() + "/", "");
  const Offscreen screen(128, 128);
  const auto renderer = kv_Make<kv_Renderer2D>();
  renderer->Create(screen.proxy, kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0}), 128,
                   128);
  std::vector<kv_Ref<kv_TextureMask>> masks(12);
  for (auto& mask : masks) {
    mask = kv_ControlFactory::Create<kv_TextureMask>();
    mask->setImage("shade.png");
    turnsUntil([&] { return mask->external_texture() != nullptr; });
  }

  const auto frames = state.range(0);
  std::int64_t frame = 0;
  measure(state, [&] {
    renderer->ClearScreen();
    std::int64_t cooled = ++frame;
    for (const auto& mask : masks) {
      cooled += frames / 12;
      mask->DrawPieMask(double(cooled % frames) / double(frames), 60, 60, 60, -std::numbers::pi / 2);
      mask->Render(*renderer);
    }
  });
  masks.clear();
  renderer->dispose();
}
BENCHMARK(pies)->Arg(120)->Arg(3600)->Unit(benchmark::kMicrosecond);

}  // namespace

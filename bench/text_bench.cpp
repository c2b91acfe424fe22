#include <fmt/format.h>

#include "measure.h"
#include "render/camera.h"
#include "render/renderer2d.h"
#include "resource/atlas_factory.h"
#include "support/stages/offscreen.h"
#include "ui/core/control_factory.h"
#include "ui/text/text_label.h"

// The 200 labels of a large screen: building them is to be a small share of 5 ms, their first drawing under 30 ms, and
// a later frame allocates nothing. Mesa's null driver takes every call and draws nothing.

namespace {

constexpr int WIDTH = 1136, HEIGHT = 640, LABELS = 200;

using Labels = std::vector<kv_Ref<kv_TextLabel>>;

// All texts differ; one in eight glows, and one in twenty is a wrapped description.
Labels build() {
  Labels labels;
  for (int i = 0; i < LABELS; ++i) {
    kv_TextLabel& label = *labels.emplace_back(kv_ControlFactory::Create<kv_TextLabel>());
    for (const std::uint32_t color : {0x4B3A4E, 0x397408, 0xEF6565}) {
      kv_TextFormat format;
      format.size = 16 + i % 3 * 4, format.color = color;
      label.textGraphic().AddFormat(format);
    }
    const bool isLong = i % 20 == 1;
    label.MoveTo(i * 37 % WIDTH, i * 17 % HEIGHT);
    label.setWidth(260);
    label.setHeight(isLong ? 130 : 36);
    label.Field().setWordWrap(isLong);
    if (i % 8 == 0) label.AddFilter({.blurX = 3, .blurY = 3, .strength = 8, .quality = 2});
    label.setText(isLong ? fmt::format("Fresh from the mill road, {} times a day. Have a good look round!", i)
                         : fmt::format("Brook sword {{#1+{}#}}", i));
  }
  return labels;
}

struct Screen {
  Screen() { renderer->Create(offscreen.proxy, camera, WIDTH, HEIGHT); }
  ~Screen() { atlases->dispose(), renderer->dispose(); }
  void draw(const Labels& labels) const {
    for (const auto& label : labels) label->Render(*renderer);
    renderer->Flush();
  }

  const int isNull = setenv("GALLIUM_NOOP", "true", 0) + setenv("GALLIUM_THREAD", "0", 0);
  Offscreen offscreen{WIDTH, HEIGHT};
  kv_Ref<kv_AtlasFactory> atlases = kv_Make<kv_AtlasFactory>(kv_AtlasConfig());
  kv_Ref<kv_Camera> camera = kv_Make<kv_Camera>(kv_Vector3D{0, 0, -1000}, kv_Vector3D{}, kv_Vector3D{0, 1, 0});
  kv_Ref<kv_Renderer2D> renderer = kv_Make<kv_Renderer2D>();
};

void building(benchmark::State& state) {
  for (auto _ : state) build();
}
BENCHMARK(building)->Unit(benchmark::kMillisecond);

// 0: texts that were never shown, 1: the screen opens again.
void firstDrawing(benchmark::State& state) {
  const Screen screen;
  Labels labels;
  for (auto _ : state) {
    state.PauseTiming();
    labels = build();
    if (state.range() == 0) kv_TextPictures::clear();
    state.ResumeTiming();
    screen.draw(labels);
  }
}
BENCHMARK(firstDrawing)->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond);

void laterFrame(benchmark::State& state) {
  const Screen screen;
  const Labels labels = build();
  measure(state, [&] { screen.draw(labels); });
}
BENCHMARK(laterFrame)->Unit(benchmark::kMillisecond);

}  // namespace

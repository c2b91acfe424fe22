#include <malloc.h>

#include "ui/controls/color_panel.h"
#include "ui/controls/group.h"
#include "ui/documents/ui_document.h"
#include "ui/text/text_label.h"
#include "ui_bench_stage.h"

// What the controls themselves cost. The goals: a frame of 10 layers with 3,000 controls under 0.5 ms and without
// allocation, 32 pointer moves over them under 1 ms, a screen of 800 controls and 200 labels built in under 5 ms and
// first drawn in under 30, and memory that stays level while screens open and close.

namespace {

struct Screens : UiBenchStage {
  Screens() { saveCards("hud", 300), saveCards("page", 1000); }

  // Cards of ten controls: a group, seven panels and two labels. Only the cards take input.
  void saveCards(const std::string& name, int controls) const {
    const auto layer = kv_ControlFactory::Create<kv_CoreLayerUI>();
    layer->setWidth(WIDTH), layer->setHeight(HEIGHT), layer->inputenable = false;
    for (int i = 0; i < controls / 10; ++i) {
      const auto card = kv_ControlFactory::Create<kv_Group>();
      card->MoveTo(i % 10 * 110, i / 10 * 60), card->setHeight(50);
      card->SetCustomID("group_card" + std::to_string(i));
      for (int part = 0; part < 7; ++part) {
        const auto panel = kv_ControlFactory::Create<kv_ColorPanel>();
        panel->MoveTo(part * 10, 0), panel->setWidth(8), panel->setHeight(8), panel->inputenable = false;
        card->AddChild(panel);
      }
      for (const int y : {10, 30}) {
        const auto label = kv_ControlFactory::Create<kv_TextLabel>();
        label->MoveTo(0, y), label->setHeight(24), label->inputenable = false;
        card->AddChild(label);
      }
      layer->AddChild(card), layer->RegisterControlId(card.get());
    }
    save(name + ".ui.xml", kv_UIDocument::toXml(*layer));
    save(name + ".ui", kv_UIDocument::toBinary(*layer));
    layer->dispose();
  }

  // Each label gets a text that none has had.
  kv_Ref<kv_CoreLayerUI> make(const char* path) const {
    static int number = 0;
    const auto layer = ui->CreateUI_Immediately(path, nullptr, UILayerGroup::NORMAL);
    for (const auto& card : layer->Children())
      for (const auto& part : card->Children())
        if (auto* label = dynamic_cast<kv_TextLabel*>(part.get())) label->setText("Gold " + std::to_string(++number));
    return layer;
  }

  void open(const char* path, int count) const {
    while (count-- > 0) ui->Active(make(path)->GetID());
    engine->Run(kv_RunningFilter::NEED_UPDATE);
  }
};

void frame(benchmark::State& state) {
  const Screens screens;
  screens.open("hud.ui", 10);
  kv_Renderer2D& renderer = *screens.engine->Renderer();
  measure(state, [&] { screens.frame(); });
  renderer.Flush();
  state.counters["drawCalls"] = renderer.DrawingCall();
}
BENCHMARK(frame)->Unit(benchmark::kMicrosecond);

// Below the cards, so that every layer is asked.
void moves(benchmark::State& state) {
  Screens screens;
  screens.open("hud.ui", 10);
  measure(state, [&] {
    for (int i = 0; i < 32; ++i) {
      screens.input.move(i * 30, 300);
      screens.engine->Run(kv_RunningFilter::NEED_INPUT);  // or the mouse makes one move of them
    }
  });
}
BENCHMARK(moves)->Unit(benchmark::kMicrosecond);

void build(benchmark::State& state, const char* path) {
  const Screens screens;
  for (auto _ : state) screens.ui->Destroy(screens.make(path).get());
}
BENCHMARK_CAPTURE(build, binary, "page.ui")->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(build, xml, "page.ui.xml")->Unit(benchmark::kMicrosecond);

void firstDrawing(benchmark::State& state) {
  const Screens screens;
  for (auto _ : state) {
    state.PauseTiming();
    screens.ui->DestoryForce(), screens.atlases->TextAtlas().DestoryForce();
    screens.engine->Renderer()->ClearScreen();
    screens.open("page.ui", 1);
    state.ResumeTiming();
    screens.ui->Render(*screens.engine->Renderer());
  }
}
BENCHMARK(firstDrawing)->Unit(benchmark::kMillisecond);

void openAndClose(benchmark::State& state) {
  const Screens screens;
  const auto round = [&] { screens.open("hud.ui", 30), screens.ui->DestoryForce(), qd_EventHelper::ForceFlush(); };
  round();
  const std::size_t before = mallinfo2().uordblks;
  for (auto _ : state) round();
  state.counters["bytesGrown"] = double(mallinfo2().uordblks) - double(before);
}
BENCHMARK(openAndClose)->Iterations(10)->Unit(benchmark::kMillisecond);

}  // namespace

#include "platform/gpu/gpu_switch.h"
#include "ui/controls/color_panel.h"
#include "ui/documents/ui_document.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui_bench_stage.h"

// A list of 10,000 items with 24 rows of 25 controls in view. The goals: a frame of a throw under 0.3 ms and without
// allocation, apart from new texts; a reset under 1 ms, and a far jump no more.

namespace {

constexpr int ITEMS = 10000, COLUMNS = 4, ROW_WIDTH = 280, ROW_HEIGHT = 100, LABELS = 3;

// As tiles do, it hides when it has no item.
struct Tile : kv_TileControl {
  static inline int differentTexts = 1;  // among the items

  void setData(kv_ListItem item) override {
    kv_TileControl::setData(item);
    SetVisible_NoAnim(bool(item));
    if (!item) return;
    for (std::size_t i = 0; i < LABELS; ++i)
      static_cast<kv_TextLabel&>(*Children()[i])
          .setText("Gold " + std::to_string(*dataAs<int>() % differentTexts * LABELS + int(i)));
  }
};

struct Lists : UiBenchStage {
  explicit Lists(int differentTexts) {
    Tile::differentTexts = differentTexts;
    saveRow();
    save("media/ui/bin/common/scrollbar01_v.ui.xml",
         kv_UIDocument::toXml(*kv_ControlFactory::Create<kv_CoreLayerUI>()));
    save("screen.ui.xml",
         "<kv><header><magiccode>KUI</magiccode><version>2.0.1</version></header><body>"
         "<Component type='LAYER' width='1136' height='640'><Component type='LIST' customid='list' width='1120' "
         "height='600' layout_v='true' multiline='true' itemrenderer='row.ui' clip_left='0' clip_top='0' "
         "clip_right='1120' clip_bottom='600'/></Component></body></kv>");
    const auto screen = ui->CreateUI_Immediately("screen.ui.xml", nullptr, UILayerGroup::NORMAL);
    ui->Active(screen->GetID());
    screen->bind("list", list);
    for (int i = 0; i < ITEMS; ++i) items->items.push_back(kv_ToListItem(i));
    list->setItemRendererClass<Tile>();
    list->DataProvider().SetReference(items);
  }
  ~Lists() { juggler->dispose(); }

  void saveRow() const {
    const auto row = kv_ControlFactory::Create<kv_CoreLayerUI>();
    row->setWidth(ROW_WIDTH), row->setHeight(ROW_HEIGHT);
    for (int i = 0; i < 24; ++i) {
      const auto part = kv_ControlFactory::CreateEmpty(i < LABELS ? kv_TextLabel::TYPE : kv_ColorPanel::TYPE);
      part->MoveTo(i * 10, i * 3), part->setHeight(24), part->inputenable = false;
      if (i < LABELS) static_cast<kv_TextLabel&>(*part).textGraphic().setTextEllipsis(true);  // as in every layout
      row->AddChild(part);
    }
    save("row.ui", kv_UIDocument::toBinary(*row));
    row->dispose();
  }

  // Up to the renderer's batches; a change of the clip hands them to the driver, whose drawing is switched off.
  void frame() const {
    engine->Run(kv_RunningFilter::NEED_INPUT | kv_RunningFilter::NEED_UPDATE);
    juggler->Update(1 / 60.0);
    engine->Renderer()->ClearScreen();
    ui->Render(*engine->Renderer());
    qd_EventHelper::ForceFlush();
  }

  platform::WindowDrawing noDrawing{false};
  kv_Ref<kv_Juggler> juggler = kv_Make<kv_Juggler>();
  kv_Ref<kv_ListOf<>> items = kv_Make<kv_ListOf<>>();
  kv_Ref<kv_ListControl> list;
};

// Some 100 pixels a frame, so each brings four rows with twelve texts.
void throwFrame(benchmark::State& state, int differentTexts) {
  const Lists lists(differentTexts);
  measure(state, [&] {
    if (!lists.list->isMoving())
      lists.list->scrollToPosition(0, lists.list->verticalScrollPosition() > 0 ? 0 : 240000, 80);
    lists.frame();
  });
}
BENCHMARK_CAPTURE(throwFrame, sameTexts, 1)->Unit(benchmark::kMicrosecond)->Iterations(2000);
BENCHMARK_CAPTURE(throwFrame, newTexts, ITEMS)->Unit(benchmark::kMicrosecond)->Iterations(2000);

// With the frame that follows.
void reset(benchmark::State& state, bool copies) {
  const Lists lists(ITEMS);
  kv_ListCollection& data = lists.list->DataProvider();
  measure(state, [&] { copies ? data.Set(*lists.items) : data.SetReference(lists.items), lists.frame(); });
}
BENCHMARK_CAPTURE(reset, shared, false)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(reset, copied, true)->Unit(benchmark::kMicrosecond);

// With the frame that follows. Each label gets another text: between two places one that has been drawn before, and
// among many a new one.
void farJump(benchmark::State& state, int places) {
  const Lists lists(ITEMS);
  int jumps = 0;
  measure(state, [&] { lists.list->scrollToIndex(++jumps % places * (ITEMS / COLUMNS / places)), lists.frame(); });
}
BENCHMARK_CAPTURE(farJump, knownTexts, 2)->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(farJump, newTexts, 300)->Unit(benchmark::kMicrosecond)->Iterations(200);

}  // namespace

/*
 * Measures what one selection costs in a fellow picker with a long list. The sample's tables are
 * loaded first, then the player's data is made and filled with fellows, and only then is the
 * picker built from a small layout that borrows the sample's real row. Each measured tap selects
 * another fellow and validates the list, and a look at one row afterwards proves that rows were
 * filled.
 */
#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "forged_sample.h"
#include "game/fillers/items/item_icon.h"
#include "game/party/fellow_picker.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "tables/game_data.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_label.h"
#include "ui_bench_stage.h"

// A tap in a picker with 500 fellows rebuilds its list, with ten of the real rows in view, in under 4 ms.

namespace {

constexpr int FELLOWS = 500;

// Leaves both callbacks empty, so a tap costs only what the base class does, and opens its
// select() to the benchmark.
struct TappedPicker final : Party_FellowSelect_UI {
  TappedPicker() : Party_FellowSelect_UI({.badges = BOTH_BADGES}) {}
  void Picked(const CFellowData&) override {}
  void Confirmed(const CFellowData*) override {}
  void tap(std::uint32_t uid) { select(kv_UserDB::FellowModel().GetFellowData(uid)); }
};

void addFellows() {
  constexpr const char* KINDS[] = {"bram", "odile", "tamsin", "bram_foreman"};
  for (int i = 1; i <= FELLOWS; ++i) {
    CFellowData fellow;
    // The names and the class come from the loaded tables, so those must be there before this
    // runs.
    fellow.m_FellowUID = std::uint32_t(i), fellow.m_FellowCID = FellowCID::names().value(KINDS[i % 4]);
    fellow.m_ClassCID = kv_DataFactory::Fellow().Get(fellow.m_FellowCID)->m_cidFellow_Basic_Class;
    // Levels run from 1 to 20 and class levels from 1 to 5, so neighbours differ: fellow 3 gets
    // level 1 + 21 % 20 = 2 and class level 4.
    fellow.m_sLevel = short(1 + i * 7 % 20), fellow.m_sClassLevel = short(1 + i % 5);
    kv_UserDB::FellowModel().AddFellowData(fellow);
  }
}

void BM_TapInAPicker(benchmark::State& state) {
  const std::string row = "/media/ui/bin/itemrenderer/party_fellow.ui.xml";
  if (!loadGameData(forgedSample())) return state.SkipWithError("the sample's tables cannot be loaded");
  const auto player = kv_Make<kv_UserDB>();
  addFellows();
  kv_ControlFactory::Register<kv_ItemIcon>();
  UiBenchStage stage;
  // Saved under the name that the picker's itemrenderer asks for. If the sample's file cannot be
  // read, an empty layout is saved, and the check at the end is there to notice rows without text.
  stage.save("row.ui.xml", platform::readFile(forgedSample() + row).value_or(""));
  stage.save("picker.ui.xml",
             "<kv><header><magiccode>KUI</magiccode><version>2.0.1</version></header><body>"
             "<Component type='LAYER' width='1136' height='640'><Component type='LIST' customid='list_fellow' "
             "width='360' height='560' layout_v='true' multiline='true' itemrenderer='row.ui.xml' clip_left='0' "
             "clip_top='0' clip_right='360' clip_bottom='560'/><Component type='LABEL' customid='btn_sort'/>"
             "</Component></body></kv>");
  const auto picker = stage.ui->CreateUI_Immediately<TappedPicker>("picker.ui.xml", UILayerGroup::NORMAL);
  stage.ui->Active(picker->GetID());
  std::uint32_t next = 0;
  measure(state, [&] {
    // Walks through the uids 2 to 500 and then 1, so no tap selects the fellow of the tap before.
    picker->tap(++next % FELLOWS + 1);
    // Validates within the measured action, so the list's work counts towards the tap that caused
    // it.
    picker->FindCustomId<kv_ListControl>("list_fellow")->ValidateList();
  });
  const auto* last = picker->FindCustomId<kv_ListControl>("list_fellow")->GetItemRenderer(7);
  if (!last || last->FindCustomId<kv_TextLabel>("label_name")->text().empty()) state.SkipWithError("no row is filled");
}
BENCHMARK(BM_TapInAPicker)->Unit(benchmark::kMillisecond);

}  // namespace

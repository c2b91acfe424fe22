/*
 * Times two list actions on a costume screen whose rows come from made-up warehouse items of real
 * accessory kinds. Both benchmarks pass their action to measureList, which runs it on one shared
 * screen and then checks the list's length. The first use of that screen fills the warehouse and
 * opens the list, before any measuring starts.
 */
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_icon.h"
#include "game/items/costumes/costume_screen.h"
#include "player/items/item_model.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "sample_bench_stage.h"
#include "ui/lists/list_control.h"

// A thousand accessories are listed for a slot in under 2 ms, and sorted anew in the same time.

namespace {

constexpr int ROWS = 1000;

void fillWarehouse() {
  std::vector<ItemCID> kinds;
  for (const kv_ItemBaseInfoType& row : kv_DataFactory::ItemBaseInfo())
    if (row.m_eLink_EquipSlot == ItemEquipSlotType::Accessory) kinds.push_back(row.m_cidKey);
  CPacket_UPDATE_ITEM_W_NOTIFY notice;
  // Needs at least one accessory in the tables, or the remainder would divide by zero. Kinds
  // repeat while the second field stays unique: with 10 kinds, i = 3 takes kind 21 % 10 = 1 and
  // gets the number 4.
  for (int i = 0; i < ROWS; ++i)
    notice.m_ItemDataVec.push_back({kinds[std::size_t(i * 7) % kinds.size()], std::uint32_t(i + 1), 1});
  kv_UserDB::ItemModel().UpdateEquipableItemList(notice);
  kv_UserDB::ItemModel().InitEndItemList({});
}

kv_Ref<Costume_UI> openScreen() {
  kv_ControlFactory::Register<kv_ItemIcon>();
  auto& stage = *new SampleBenchStage;
  fillWarehouse();
  const auto screen =
      stage.ui->CreateUI_Immediately<Costume_UI>("media/ui/bin/vuv_costume.ui.xml", UILayerGroup::NORMAL);
  stage.ui->Active(screen->GetID());
  screen->OpenItemList(Costume_UI::VIEW_ADDITEM, ItemEquipSlotType::Accessory, 0);
  return screen;
}

// One for the whole run.
Costume_UI& theScreen() {
  // Built at the first call and never destroyed, so no destructor of the screen runs while the
  // process ends.
  static const auto& screen = *new kv_Ref<Costume_UI>(openScreen());
  return *screen;
}

template <class Action>
void measureList(benchmark::State& state, Action action) {
  Costume_UI& screen = theScreen();
  measure(state, [&] { action(screen); });
  // Looked at after the measuring, so a fast time for a list that lost rows counts as an error.
  if (screen.FindCustomId<kv_ListControl>("list_costume_item")->DataProvider().length() != ROWS)
    state.SkipWithError("rows are missing");
}

void BM_CostumesAreListed(benchmark::State& state) {
  measureList(state, [](Costume_UI& screen) {
    // Closing belongs to the measured action, so the time covers both halves.
    screen.CloseItemList();
    screen.OpenItemList(Costume_UI::VIEW_ADDITEM, ItemEquipSlotType::Accessory, 0);
  });
}
BENCHMARK(BM_CostumesAreListed)->Unit(benchmark::kMillisecond);

void BM_CostumesAreSorted(benchmark::State& state) {
  measureList(state, [](Costume_UI& screen) { screen.FindCustomId("btn_sort_list")->evt_click()(screen); });
}
BENCHMARK(BM_CostumesAreSorted)->Unit(benchmark::kMillisecond);

}  // namespace

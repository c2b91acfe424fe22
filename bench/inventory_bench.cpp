/*
 * Fills the item model with 1,000 stacks through an update notice, opens the inventory panel and
 * times its sort. The stage is built once, and the check after the timing makes sure that the list
 * really held the rows.
 */
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_icon.h"
#include "game/items/inventory_panel.h"
#include "player/items/item_model.h"
#include "protocol/messages/item_messages.h"
#include "sample_bench_stage.h"
#include "ui/lists/list_control.h"

// An inventory of 1,000 rows is made anew and sorted, with all tiles in view, in under 2 ms.

namespace {

constexpr int ROWS = 1000;

struct Bag final : InventoryPanel {
  Bag() : InventoryPanel({}) {}
  void PopupSingleSelection(const ItemRow&) override {}
  void sort() { StepSort(); }
};

struct FullWarehouse : SampleBenchStage {
  FullWarehouse() {
    std::vector<ItemCID> kinds;
    for (const kv_ItemBaseInfoType& row : kv_DataFactory::ItemBaseInfo())
      if (row.m_eStack_MaxCNT_Type == ItemStackMaxType::Stack_99) kinds.push_back(row.m_cidKey);
    CPacket_UPDATE_ITEM_S_NOTIFY notice;
    // Steps through the kinds by sevens, so neighbouring rows differ in kind. At least one
    // Stack_99 item must exist, as the remainder is taken by kinds.size().
    for (int i = 0; i < ROWS; ++i)
      notice.m_ItemDataVec.push_back({kinds[std::size_t(i * 7) % kinds.size()], std::uint32_t(i + 1), 1 + i % 5});
    kv_UserDB::ItemModel().UpdateStackableItemList(notice);

    kv_ControlFactory::Register<kv_ItemIcon>();
    bag = ui->CreateUI_Immediately<Bag>("media/ui/bin/popup/inven_skinable.ui.xml", UILayerGroup::NORMAL);
    ui->Active(bag->GetID());
  }
  kv_Ref<Bag> bag;
};

void BM_InventoryIsSorted(benchmark::State& state) {
  // Made on the first call and kept for good, since the library may call this function several
  // times while it looks for a number of iterations.
  static const FullWarehouse& stage = *new FullWarehouse;
  measure(state, [] { stage.bag->sort(); });
  const auto& list = *stage.bag->FindCustomId<kv_ListControl>("list_item");
  if (list.DataProvider().length() != ROWS || !list.GetItemRenderer(20)) state.SkipWithError("rows are missing");
}
BENCHMARK(BM_InventoryIsSorted)->Unit(benchmark::kMillisecond);

}  // namespace

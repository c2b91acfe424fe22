/*
 * Draws one item that a growth step takes, with the number held against the number needed. The row
 * keeps only the item's id; setData and the details button both look the item up through itemOf,
 * so a row without a known item shows no counts and opens nothing.
 */
#include "game/growth/consume_item_tile.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/row_item.h"
#include "game/scenes/panel.h"
#include "ui/text/text_label.h"

using namespace qd_UIDataSettingHelper;

namespace {

constexpr std::uint32_t ENOUGH_COLOR = 0xFFFFFF, LACKING_COLOR = 0x7F2201;

// Null for a missing row, for the id 0, and for whatever the item table answers with null.
const kv_ItemBaseInfoType* itemOf(const db_ConsumeItem* row) {
  return row && row->consumeItem != 0 ? kv_DataFactory::ItemBaseInfo().Get(row->consumeItem) : nullptr;
}

std::string countText(int count) {
  constexpr int MOST = 99;
  // Only counts above the limit are shortened: 99 stays "99", while 100 becomes the localized
  // prefix followed by "99".
  return count > MOST ? localText(kv_ConstTIDs::PARTYCONSUMEITEMTILE_PLUS) + std::to_string(MOST)
                      : std::to_string(count);
}

}  // namespace

void Party_Consume_Item_Tile::InitializedCall() {
  onClick("btn_info", [this] { showDetail(); });
}

void Party_Consume_Item_Tile::setData(kv_ListItem item) {
  const auto* const row = takeItem<db_ConsumeItem>(*this, std::move(item));
  if (!row) return;
  const kv_ItemBaseInfoType* const consumed = itemOf(row);
  FindCustomId_Safety<kv_ItemIcon>("icon_item").Set_ItemType(consumed, 0);
  // Hidden as well as shown here, so that a tile reused for an empty row does not keep the former
  // counts.
  for (const char* id : {"label_has_count", "label_need_count", "label_slash"}) Set_UIControlVisible(id, consumed);
  if (!consumed) return;
  auto& has = FindCustomId_Safety<kv_TextLabel>("label_has_count");
  has.setText(countText(row->hasCount));
  // Holding exactly what is needed is enough: 3 of 3 gets ENOUGH_COLOR, 2 of 3 LACKING_COLOR.
  has.DefaultFormat().color = row->hasCount >= row->needCount ? ENOUGH_COLOR : LACKING_COLOR;
  Set_UILabelText("label_need_count", std::to_string(row->needCount));
}

void Party_Consume_Item_Tile::showDetail() {
  if (const auto* const consumed = itemOf(dataAs<db_ConsumeItem>()))
    ItemDetailViewHelper::Show(this, consumed->m_cidKey);
}

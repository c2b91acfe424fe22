/*
 * Turns the material slots into list rows and shows each row as a tile. materialRows reads the
 * slots afresh, setData draws a row, and a tap on a tile's button opens the picker through the
 * MaterialReceiver of its page. A tile changes no slot itself; the page does so and then sets new
 * rows.
 */
#include "game/growth/material_tile.h"

#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/row_item.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

const CFellowData* SlotData::fellow() const { return uid != 0 ? kv_UserDB::FellowModel().GetFellowData(uid) : nullptr; }

void SlotTile::InitializedCall() {
  onClick("btn_info", [this] {
    // The row is read at the tap, not when the handler is bound, so the handler fits whatever row
    // the tile holds by then.
    const auto* const row = dataAs<SlotData>();
    if (const CFellowData* const fellow = row ? row->fellow() : nullptr)
      ItemDetailViewHelper::ShowFellowInfo(fellow->m_FellowCID, fellow->m_FellowUID);
  });
}

std::vector<kv_Ref<ConsumeFellowData>> materialRows(const MaterialSlots& slots, bool canTakeMore,
                                                    const CFellowData* sameKindAs) {
  std::vector<kv_Ref<ConsumeFellowData>> rows;
  for (int slot = 0; slot < slots.count(); ++slot) {
    const CFellowData* const fellow = slots.fellow(slot);
    const auto& row = rows.emplace_back(kv_Make<ConsumeFellowData>());
    row->uid = fellow ? fellow->m_FellowUID : 0;
    row->slot = slot;
    // With the slots filled, empty, empty, only the row of slot 1 can take input. When all are
    // filled, firstEmpty() is -1, which matches no row.
    row->is_can_input = canTakeMore && slot == slots.firstEmpty();
    // Without a fellow to compare with, no row is marked.
    row->is_sacrifice = fellow && sameKindAs && fellow->m_FellowCID == sameKindAs->m_FellowCID;
  }
  return rows;
}

void MaterialTile::InitializedCall() {
  // Binds "btn_info", which would do nothing without this call.
  SlotTile::InitializedCall();
  for (const char* const button : {"btn_input", "btn_output"}) onClick(button, [this] { openPicker(); });
}

void MaterialTile::setData(kv_ListItem item) {
  const auto* const row = takeItem<ConsumeFellowData>(*this, std::move(item));
  if (!row) return;
  const CFellowData* const fellow = row->fellow();
  SetEnableUI(&FindCustomId_Safety("group_fellow_input"), !fellow);
  SetEnableUI(&FindCustomId_Safety("group_fellow_info"), fellow);
  if (fellow) SetFellowInfo(this, fellow);
  FindCustomId_Safety("btn_input").SetEnable(row->is_can_input);
  Panel(this).show("label_sacrifice", row->is_sacrifice);
}

void MaterialTile::openPicker() {
  // The row carries its slot number, so the picker opens at the slot that was tapped, be it filled
  // or empty.
  const auto* const row = dataAs<ConsumeFellowData>();
  auto* const screen = kv_OpenScreen<MaterialReceiver>(m_screen);
  if (row && screen) screen->OpenConsumeFellow(row->slot);
}

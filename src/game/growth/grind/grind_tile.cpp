/*
 * Turns the mill's slots into list rows and draws each as a tile, for the page as well as for the
 * picker. grindRows settles what a slot allows, and setData shows the button that fits. A press
 * finds its row again and goes to the open page with the slot's number, or to the open picker with
 * the fellow's uid.
 */
#include "game/growth/grind/grind_tile.h"

#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/row_item.h"
#include "game/growth/grind/grind_picker.h"
#include "game/growth/grind/grind_screen.h"
#include "rules/fellow_growth.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

std::vector<kv_Ref<FellowGrind_Data>> grindRows(const MaterialSlots& slots, bool isInPicker) {
  std::vector<kv_Ref<FellowGrind_Data>> rows;
  for (int slot = 0; slot < slots.count(); ++slot) {
    const CFellowData* const fellow = slots.fellow(slot);
    const auto& row = rows.emplace_back(kv_Make<FellowGrind_Data>());
    row->uid = fellow ? fellow->m_FellowUID : 0;
    row->slot = slot;
    // With four slots, of which 0 and 2 are filled, the page enables 0, 1 and 2 but not 3, so
    // slots fill from the front. The picker enables just 0 and 2, as its tiles do nothing but let
    // a fellow go.
    row->is_can_inout = fellow || (!isInPicker && slot == slots.firstEmpty());
    row->is_mode_output = isInPicker;
  }
  return rows;
}

void FellowGrind_Tile::InitializedCall() {
  SlotTile::InitializedCall();
  for (const char* const button : {"btn_input", "btn_change"}) onClick(button, [this] { openPicker(); });
  onClick("btn_output", [this] { letGo(); });
}

void FellowGrind_Tile::setData(kv_ListItem item) {
  const auto* const row = takeItem<FellowGrind_Data>(*this, std::move(item));
  if (!row) return;
  const CFellowData* const fellow = row->fellow();
  const Panel panel = this;
  panel.enable("group_fellow_info", fellow);
  FindCustomId_Safety("group_fellow_info").inputenable = false;  // presses go to the buttons in it, or below it
  panel.text("label_fellow_point", fellow ? "+" + std::to_string(grindPoints({fellow, 1}).points) : "+0", fellow);
  SetFellowInfo(panel, fellow);
  // Exactly one of the three is shown: output in the picker, and on the page input for an empty
  // slot or change for a filled one.
  const struct {
    const char* id;
    bool isShown;
  } buttons[] = {{"btn_input", !row->is_mode_output && !fellow},
                 {"btn_change", !row->is_mode_output && fellow},
                 {"btn_output", row->is_mode_output}};
  for (const auto& [id, isShown] : buttons) {
    panel.enable(id, isShown);
    // A slot that can't be used still shows its button, but disabled.
    FindCustomId_Safety(id).SetEnable(row->is_can_inout);
  }
}

void FellowGrind_Tile::openPicker() {
  const auto* const row = dataAs<FellowGrind_Data>();
  auto* const mill = kv_OpenScreen<FellowGrind_UI>(UIFileCID::FellowGrind);
  // Goes through the page and not straight to the picker, because the page has the whole choice
  // that the picker must start from.
  if (row && mill) mill->OpenGrindFellow(row->slot);
}

void FellowGrind_Tile::letGo() {
  const auto* const row = dataAs<FellowGrind_Data>();
  auto* const picker = kv_OpenScreen<FellowGrind_Select_UI>(UIFileCID::FellowGrindSelect);
  if (row && picker) picker->OuputFellow(row->uid);
}

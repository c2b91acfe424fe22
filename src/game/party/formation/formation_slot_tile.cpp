/*
 * Draws one place of the party and passes its buttons' clicks on to the formation screen. setData
 * shows either the empty group or the fellow group, and the click handlers read the tile's data at
 * the moment of the click, so they act for the row that it then shows. Details are opened from
 * here without the screen.
 */
#include "game/party/formation/formation_slot_tile.h"

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/items/item_detail_view_helper.h"
#include "game/fillers/row_item.h"
#include "game/fillers/skills/skill_panels.h"
#include "game/party/formation/formation_screen.h"
#include "player/user_db.h"
#include "ui/ui_mgr.h"

// Uid 0 marks an empty place and is not looked up.
const CFellowData* FormationSlot::fellow() const {
  return fellowUID != 0 ? kv_UserDB::FellowModel().GetFellowData(fellowUID) : nullptr;
}

void Formation_Slot_Tile::InitializedCall() {
  // Wraps the shared part of the three buttons: a click does nothing unless both the row and the
  // screen are there.
  const auto ask = [this](std::string_view button, auto question) {
    onClick(button, [this, question] {
      const auto* const place = dataAs<FormationSlot>();
      auto* const screen = kv_OpenScreen<Formation_UI>(UIFileCID::Formation);
      if (place && screen) question(*screen, *place);
    });
  };
  ask("btn_input", [](Formation_UI& screen, const FormationSlot& place) { screen.OpenFellowInput(place.slot); });
  ask("btn_change", [](Formation_UI& screen, const FormationSlot& place) {
    // The fellow may have gone since the row was made, and then there is nobody to replace.
    if (place.fellow()) screen.OpenFellowChange(place.slot, place.fellowUID);
  });
  ask("btn_output", [](Formation_UI& screen, const FormationSlot& place) { screen.OutputFellow(place.slot); });
  onClick("btn_detail", [this] { showDetails(); });
}

void Formation_Slot_Tile::setData(kv_ListItem item) {
  // The item is given away here, so the rest works on place.
  const auto* const place = qd_UIDataSettingHelper::takeItem<FormationSlot>(*this, std::move(item));
  if (!place) return;
  const CFellowData* const fellow = place->fellow();
  qd_UIDataSettingHelper::SetEnableUI(&FindCustomId_Safety("group_fellow_slot"), !fellow);
  qd_UIDataSettingHelper::SetEnableUI(&FindCustomId_Safety("group_fellow_info"), fellow);
  mark(selected);
  // Filling and changing both need somebody without a place. For btn_change this comes on top of
  // mark, which switches it by selection.
  for (const char* const button : {"btn_input", "btn_change"}) FindCustomId_Safety(button).SetEnable(place->isCanAdd);
  qd_UIDataSettingHelper::SetFellowInfo(this, fellow);
  if (fellow) qd_UIDataSettingHelper_Tab::SetStat_RoleIcons(this, kv_DataFactory::Class().Get(fellow->m_ClassCID));
}

// btn_input is left out, so selection doesn't switch it.
void Formation_Slot_Tile::mark(bool isSelected) {
  for (const char* const id : {"btn_change", "btn_output", "btn_detail", "panel_selected"})
    qd_UIDataSettingHelper::SetEnableUI(&FindCustomId_Safety(id), isSelected);
}

void Formation_Slot_Tile::showDetails() {
  const auto* const place = dataAs<FormationSlot>();
  if (const CFellowData* const fellow = place ? place->fellow() : nullptr)
    ItemDetailViewHelper::ShowFellowInfo(fellow->m_FellowCID, fellow->m_FellowUID);
}

/*
 * Draws one class row: its info, the player's experience in it and whether it is the current
 * class. The colours are set before the check for a row, so an empty tile goes back to normal
 * brightness.
 */
#include "game/party/classes/class_tile.h"

#include "data/constants/const_tids.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/experience_fillers.h"
#include "game/fillers/row_item.h"

using namespace qd_UIDataSettingHelper;

void Party_Class_Tile::setData(kv_ListItem item) {
  const auto* const row = takeItem<ClassData>(*this, std::move(item));
  const bool isDark = row && !row->enable;
  // The tint below is the inverse of this one: 0.5 * 2 = 1, so a change to one factor needs the
  // matching change to the other.
  setLocalColor(isDark ? kv_ColorMatrix::tint(0.5, 0.5, 0.5, 1) : kv_ColorMatrix::IDENTITY);
  // The mark of a selected one keeps its colour.
  FindCustomId_Safety("panel_selected")
      .setLocalColor(isDark ? kv_ColorMatrix::tint(2, 2, 2, 1) : kv_ColorMatrix::IDENTITY);
  if (!row) return;
  SetClassInfo(this, row->clsInfo);
  SetClassExpInfo(this, row->clsInfo);
  Set_UIControlVisible("group_status", row->current);
  Set_UILabelText("label_status", localText(kv_ConstTIDs::PARTYCLASSTILE_CURRENT));
}

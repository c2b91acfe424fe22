#include "game/party/classes/class_tile.h"

#include "data/constants/const_tids.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/characters/experience_fillers.h"

using namespace qd_UIDataSettingHelper;

void Party_Class_Tile::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const auto* row = dataAs<ClassData>();
  const bool isDark = row && !row->enable;
  SetEnableUI(this, row != nullptr);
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

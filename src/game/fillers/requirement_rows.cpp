/*
 * Fills and toggles the class and gender lines of an item tile. Both lines are written on each
 * call, and then at most one is shown: the gender line if the item is not for the player's gender,
 * else the class line unless the item is a structure or material. The checks against the player's
 * class and gender are also open to other screens.
 */
#include "game/fillers/requirement_rows.h"

#include "data/constants/const_tids.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/items/item_tables.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/store_price.h"
#include "game/scenes/panel.h"
#include "player/items/equip_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "ui/text/text_label.h"

using namespace qd_UIDataSettingHelper;

namespace {

// Panel and label are switched together, for "class" that is "panel_class" and "label_class", so
// no empty panel stays behind a hidden label.
void show(kv_CoreLayerUI& tile, const std::string& line, bool isShown) {
  for (const char* const part : {"panel_", "label_"}) SetEnableUI(&tile.FindCustomId_Safety(part + line), isShown);
}

void write(kv_CoreLayerUI& tile, const std::string& line, const std::string& text, bool isMet) {
  auto& label = tile.FindCustomId_Safety<kv_TextLabel>("label_" + line);
  markMet(label, isMet);
  label.setText(text);
}

}  // namespace

// A required class of 0 means that any class will do. Otherwise only the present class counts, not
// one from the player's history.
bool suitsPlayersClass(const kv_ItemBaseInfoType& item) {
  return item.m_cidRequire_Class == 0 || item.m_cidRequire_Class == kv_UserDB::UserStatusModel().ClassCID();
}

bool suitsPlayersGender(const kv_ItemBaseInfoType& item) {
  return qd_EquipHelper::IsEquipableGender(&item, kv_UserDB::UserStatusModel().Gender());
}

// Class 0 has a text of its own, while an unknown class falls back on text id 0. The two cases
// must stay apart, because 0 is a valid requirement and not a missing row.
const std::string& classNameText(int classCid) {
  if (classCid == 0) return localText(kv_ConstTIDs::CLASS_NONE);
  const auto* const row = kv_DataFactory::Class().Get(classCid);
  return localText(row ? row->m_Text_Info.m_nName_TID : 0);
}

void showRequirements(kv_CoreLayerUI& tile, const kv_ItemBaseInfoType& item, const RequirementTexts& texts) {
  const bool suitsGender = suitsPlayersGender(item);
  // Whatever is not Male takes the female text. That matters only when the gender does not suit,
  // since the text is dropped otherwise.
  const bool isForMen = item.m_eRequire_Gender == GenderType::Male;
  const std::string gender = localText(texts.forGender) + localText(isForMen ? texts.male : texts.female);
  write(tile, "class", localText(texts.forClass) + classNameText(item.m_cidRequire_Class), suitsPlayersClass(item));
  // A tile may be reused for another item, so the text is emptied and the colour set back when the
  // gender suits.
  write(tile, "gender", suitsGender ? "" : gender, suitsGender);
  // The two conditions exclude each other, which lets both lines share one place. An item of the
  // wrong class and the wrong gender shows only the gender; a material that suits the gender shows
  // neither.
  show(tile, "class", suitsGender && !isStructureOrMaterial(item));
  show(tile, "gender", !suitsGender);
}

// Only hides the lines; their texts and colours stay until showRequirements writes them again.
void hideRequirements(kv_CoreLayerUI& tile) {
  show(tile, "class", false);
  show(tile, "gender", false);
}

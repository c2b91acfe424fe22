/*
 * Turns an entry of a quest's reward table into something that can be shown. showIcon sets a
 * single icon for the quest's window, while row builds the six values of a tile in the reward
 * window. Both switch on the reward's type, and where a type names an item, building level or NPC
 * they find it in the data tables, leaving picture or text blank if it is not there. The two
 * switches are separate, so a new type may need a case in each.
 */
#include "game/quests/quest_rewards.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/building_tables.h"
#include "data/tables/world/quest_tables.h"
#include "engine/vars.h"
#include "game/fillers/characters/character_fillers.h"
#include "resource/icon_factory.h"
#include "ui/controls/icon.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::shortLevelText;
using Type = QuestRewardType;
using Vars = kv_ConstVars;

namespace {

constexpr int NO_PICTURE = -1;

const kv_ItemBaseInfoType* itemOf(const kv_RewardType& reward) {
  // The target is a name, which is turned into an id and then into a table row. Callers must allow
  // for null.
  return kv_DataFactory::ItemBaseInfo().Get(ItemCID::names().value(reward.m_Reward_Target));
}
const kv_BuildingLevelInfoType* buildingLevelOf(const kv_RewardType& reward) {
  return kv_DataFactory::BuildingLevelInfoData().Get(BuildingLevelCID::names().value(reward.m_Reward_Target));
}

std::string buildingName(const kv_RewardType& reward) {
  // The target names a level and not the building, so the name is one lookup further on. If either
  // lookup fails, the result is an empty string.
  const auto* const level = buildingLevelOf(reward);
  const auto* const building = level ? kv_DataFactory::BuildingInfoData().Get(level->m_cidBuildingCID) : nullptr;
  return building ? localText(building->m_nNameTID) : "";
}
std::string npcName(const kv_RewardType& reward) {
  const auto* const npc = kv_DataFactory::NPC().Get(NPCCID::names().value(reward.m_Reward_Target));
  return npc ? localText(npc->m_Text_Info.m_nName_TID) : "";
}

struct Row {
  // These defaults are what emptyRow shows: no category, and no text in any field.
  int category = IconType::None, icon = 0;
  std::string count, name, level, grade;
  kv_Ref<kv_FormItem> item() const {
    // kv_TileQuestReward::setData reads these by position, so their order must match there.
    return kv_Make<kv_FormItem>(
        std::vector<kv_UIValue>{kv_IconCategoryName(category), icon, count, name, level, grade});
  }
};

Row rowOfItem(const kv_RewardType& reward, const std::string& number) {
  const kv_ItemBaseInfoType* const item = itemOf(reward);
  // An item that is not in the table still shows how many there are, as the bare number without
  // the multiplication sign.
  if (!item) return {IconType::ETC_64, NO_PICTURE, number, "", "", ""};
  const std::string count = kv_Vars::MultiplicationSign + number, level = shortLevelText(item->m_nRequire_BaseLevel);
  return {kv_IconFactory::GetIconTypeFromItemInfo(item),
          item->m_nItem_UI_Icon,
          count,
          localText(item->m_nName_TID),
          level,
          Vars::QUESTRWD_RES_UNCOMMONITEMIMG};
}

}  // namespace

// This relies on the order of the enum, where whatever comes after None counts as given. Callers
// deal with the Brem entry themselves.
bool QuestRewards::isGiven(const kv_RewardType& reward) { return reward.m_eReward_Type > Type::None; }

void QuestRewards::showIcon(kv_Icon& icon, const kv_RewardType& reward) {
  const auto show = [&](int category, int index) { icon.SetCategory(category), icon.index = index; };
  // Set before the switch, so that a type without a case, or a target that is not found, does not
  // keep the picture of the quest shown before.
  icon.index = NO_PICTURE;
  switch (reward.m_eReward_Type) {
    case Type::Item:
      if (const auto* item = itemOf(reward)) show(kv_IconFactory::GetIconTypeFromItemInfo(item), item->m_nItem_UI_Icon);
      break;
    case Type::Exp:
    // Both kinds of experience look alike here, whereas row() gives Building_Exp an icon index of
    // its own.
    case Type::Building_Exp:
      return show(IconType::ETC_64, Vars::COMMON_ICON_EXP);
    case Type::AddNPC:
      return show(IconType::ETC_64, Vars::QUEST_ICON_ADDNPC);
    case Type::Building_Upgrade:
      if (buildingLevelOf(reward)) show(IconType::ETC_64, Vars::QUEST_ICON_LEVELUP);
      break;
    case Type::Hometown_LevelUp:
      return show(IconType::ETC_64, Vars::QUEST_ICON_LEVELUP);
    default:
      break;
  }
}

kv_Ref<kv_FormItem> QuestRewards::emptyRow() { return Row().item(); }

kv_Ref<kv_FormItem> QuestRewards::row(const kv_RewardType& reward) {
  constexpr int BUILDING_GROWS = 4;
  // One number is prepared in three forms, and the type decides which is used. A 3 can be the
  // plain count "3", the sign followed by 3, or the text for level 3.
  const std::string number = std::to_string(reward.m_nReward_Number);
  const std::string times = kv_Vars::MultiplicationSign + number, newLevel = shortLevelText(reward.m_nReward_Number);
  Row row{.count = number};  // of what has no look of its own
  switch (reward.m_eReward_Type) {
    case Type::Item:
      row = rowOfItem(reward, number);
      break;
    case Type::Exp:  // with the star that stood in the quest's window, as a number alone says nothing
      row = {IconType::ETC_64, Vars::COMMON_ICON_EXP, number, "", "", ""};
      break;
    case Type::AddNPC:
      row = {IconType::ETC_64, Vars::QUEST_ICON_ADDNPC, times, npcName(reward), "", ""};
      break;
    case Type::Building_Exp:
      row = {IconType::ETC_64, BUILDING_GROWS, number, buildingName(reward), "", ""};
      break;
    case Type::Building_Upgrade:
      if (buildingLevelOf(reward))
        row = {IconType::ETC_64, Vars::QUEST_ICON_LEVELUP, "", buildingName(reward), newLevel, ""};
      else row.icon = NO_PICTURE;
      break;
    // The number is the level reached and not an amount, so the count stays empty. The name is a
    // fixed text that needs no target.
    case Type::Hometown_LevelUp:
      row = {
          IconType::ETC_64, Vars::QUEST_ICON_LEVELUP, "", localText(kv_ConstTIDs::QUESTRWD_RWDITEMNAME), newLevel, ""};
      break;
    default:
      break;
  }
  return row.item();
}

/*
 * Pins the place, the name and, where given, the usual value of chosen columns, so that a change
 * to a row type cannot silently shift the cells of existing files. Each case is looked up in the
 * catalogue of kv_DataFactory, which makes an empty table of that form, and the columns this table
 * reports are compared with the case. No file is read.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "data/data_factory.h"

namespace {

// Files count their cells, so a member that moves breaks every file there is.
TEST(TableColumns, StandWhereFilesHaveThem) {
  // Many cases sit at or near the end of a group or list, because such a place depends on the size
  // of everything before it. GoodsList[100].GoodsDescTID at 602, for instance, moves by about a
  // hundred cells if one member is added to each element. Elements are counted from 1 in these
  // names.
  constexpr struct {
    std::string_view table;
    // Counted as in a line of the file, so a number can be checked by counting commas. When a
    // member is added on purpose, the columns behind it move, and their numbers here have to move
    // with the files.
    std::size_t column;                 // from 0, with the keys before the fields
    // Left empty, the usual value is not compared at all.
    std::string_view name, usual = "";  // of those that are neither 0 nor empty
  } CASES[] = {
      {"MissionExInfo", 4, "Level", "1"},
      {"MissionExInfo", 18, "MissionProgressType"},
      {"ZoneExInfo", 6, "ZoneSector[1].Resource", "None"},
      {"ZoneExInfo", 13, "ZoneSector[1].PortalLinker[1].Target_SectorIndex"},
      {"WorldmapSpotInfo", 13, "Text_Info.Name_TID"},
      {"WorldmapUIInfo", 9, "ResourceInfo[8].Resource_ImgFile", "None"},
      {"NPCInfo", 15, "EquipResource.ItemAppearance_Option2"},
      {"PropInfo", 13, "Text_Info.Summary_TID"},
      {"StorySceneInfo", 10, "Qualification[4].Target"},
      {"NPCDialogInfo", 15, "Portrait[3].Shadow_Filter"},
      {"NPCInteractionInfo", 13, "Qualification[4].Target"},
      {"BuildingInfo", 8, "Sharpness_On"},
      {"BuildingLevelInfo", 14, "Building_Position_Y"},
      {"HometownLevelInfo", 5, "Adornment_Max"},
      {"QuestInfo", 37, "Purpose[3].Object_TID"},
      {"QuestInfo", 52, "Text_Info.Summary_TID"},
      {"AchievementInfo", 5, "ServiceType", "QAV"},
      {"AchievementInfo", 15, "Purpose.Purpose_Name_TID"},
      {"FishingPlaceInfo", 4, "PlaceType"},
      {"FishSpawnInfo", 17, "Fish_Rare_Value"},
      {"ItemBaseInfo", 18, "Price_Buy"},
      {"ItemBaseInfo", 34, "ChangeData_Link"},
      {"ItemAppearanceInfo", 9, "Specific_Hide"},
      {"ItemEquipmentEffectInfo", 9, "SkillEffect_SkillCID"},
      {"CraftInfo", 7, "Text_Info.Name_TID"},
      {"CraftInfo", 18, "Craft_Material[5].ItemCID"},
      {"CraftInfo", 29, "Craft_Reward[4].ItemCID"},
      {"CraftInfo", 35, "Craft_Reward_Hide[4].Craft_Reward_Hide"},
      {"CraftOpenInfo", 14, "Craft_CID[10].CraftCID"},
      {"StoreInfo", 17, "ResellBonus_Type[7].ReselBonus_Value"},
      {"CashItemInfo", 4, "Activation_Switch", "true"},
      {"CashItemInfo", 8, "PresentExpireDays", "7"},
      {"CashItemInfo", 9, "GoodsList[1].GoodsKey"},
      {"GachaInfo", 602, "GoodsList[100].GoodsDescTID"},
      {"CouponInfo", 33, "BuffList[8].Buff_NameTID"},
      {"MissionRewardExInfo", 19, "CollectionReward[5].RewardCID", "None"},
      {"MissionRewardExInfo", 34, "SpecialReward.Reward_Value"},
      {"NormalRewardInfo", 91, "NormalReward[15].RareHighlight"},
      {"DailyRewardInfo", 29, "Reward_ContinueLogin[1].Reward_Index"},
      {"DailyRewardInfo", 60, "Reward_Bonus.Reward_Count"},
      {"HUDInfo", 21, "HUDItemInfo[20].HUDItem"},
      {"NaviInfo", 3, "NodeParent"},
      {"InformationGroupInfo", 11, "OpenQualification[4].OpenValue"},
      {"InformationGroupInfo", 13, "OpenPlace.OpenPlaceUI"},
      {"InformationGroupInfo", 15, "Reward.Cash"},
      {"SoundDuckingInfo", 3, "Volume", "1"},
      {"LoadingTipInfo", 2, "Text_TID"},
      {"ErrorMessageInfo", 3, "Output_Type", "ErrorPopup"},
      {"InstantChattingInfo", 2, "State", "All"},
      {"SkillInfo", 7, "Is_Connected"},
      {"SkillInfo", 25, "StateKey", "-1"},
      {"SkillInfo", 26, "SkillEffect[1].SkillEffectCID"},
      {"SkillEffectGroupInfo", 10, "Param_Type[4].Param_Type"},
      {"SkillEffectInfo", 6, "Param_Value[4].Param_Value"},
      {"SkillConnectEffectInfo", 2, "Text_TID"},
      {"StateEffectInfo", 6, "Param_Value[1].Param_Value"},
      {"VskillInfo", 31, "Skill_Veff[5].Repeat"},
      {"VskillInfo", 49, "VdisplayEffect[2].RepeatNum"},
      {"VstateEffectGroupInfo", 11, "StateAnimation[3].VPhysicsCID"},
      {"PCInfo", 7, "ActCID"},
      {"PCClassExpInfo", 10, "PCClassExp_Type10"},
      {"ClassInfo", 18, "Class_Constant.ClassExp_Con"},
      {"PCClassChangeInfo", 18, "Active_Qualification[3].ActiveQualification_Value"},
      {"PCClassChangeInfo", 25, "Consume_Item[1].Consume_Item_CID"},
      {"CharacterMakingInfo", 10, "Icon_Info.Index"},
      {"MonsterExInfo", 16, "OnlyDisplayLv", "None"},
      {"TotemInfo", 5, "Is_Inherit_Owner_Stats"},
      {"FellowNPCInfo", 19, "FellowRecyclePoint"},
      {"FellowNPCInfo", 40, "FellowSpecificType"},
      {"FellowClassLevelUpRarityInfo", 9, "Consume_Item[4].Consume_Item_Count"},
      {"FellowSacrificeInfo", 3, "BigSuccess_BonusExp"},
      {"CostGrowthPointInfo", 4, "ItemSlot_Limit_Increase_Value"},
      {"DragonFormInfo", 24, "Resource_Body_Equip"},
      {"DragonFormInfo", 22, "Class_Def_Type", "Liquid"},
      {"CharSituationActInfo", 3, "ActSituation.ActSituationCID"},
      {"EventTriggerExInfo", 6, "LaunchRate", "100"},
  };
  for (const auto& [name, column, field, usual] : CASES) {
    // Searches by the name member of the entries. The result is used at once, so each table named
    // above has to stand in the catalogue under exactly that name.
    const auto entry = std::ranges::find(kv_DataFactory::catalogue(), name, &kv_TableEntry::name);
    // A Keyed table starts with Index and Key, the others with a single key cell. Column 4 is thus
    // the field at 2 in a Keyed table and at 3 elsewhere.
    const std::size_t keys = entry->form.layout == kv_TableLayout::Keyed ? 2 : 1;
    // The columns are those of the table's own form, which is why the entry passes its form to
    // make.
    const auto columns = entry->make(entry->form)->columns();
    // Stops before an index beyond the end. The subtraction is unsigned, so a column smaller than
    // keys turns into a huge number and is caught here as well. The cases after a failed one are
    // not run.
    ASSERT_LT(column - keys, columns.size()) << name;
    EXPECT_EQ(columns[column - keys].name, field) << name;
    // Only a case that states a usual value can fail here, and the message names both table and
    // field.
    EXPECT_TRUE(usual.empty() || columns[column - keys].usual == usual) << name << ' ' << field;
  }
}

}  // namespace

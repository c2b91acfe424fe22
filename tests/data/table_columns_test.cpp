#include <gtest/gtest.h>

#include <algorithm>

#include "data/data_factory.h"

namespace {

// Files count their cells, so a member that moves breaks every file there is.
TEST(TableColumns, StandWhereFilesHaveThem) {
  constexpr struct {
    std::string_view table;
    std::size_t column;                 // from 0, with the keys before the fields
    std::string_view name, usual = "";  // of those that are neither 0 nor empty
  } CASES[] = {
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
  };
  for (const auto& [name, column, field, usual] : CASES) {
    const auto entry = std::ranges::find(kv_DataFactory::catalogue(), name, &kv_TableEntry::name);
    const std::size_t keys = entry->form.layout == kv_TableLayout::Keyed ? 2 : 1;
    const auto columns = entry->make(entry->form)->columns();
    ASSERT_LT(column - keys, columns.size()) << name;
    EXPECT_EQ(columns[column - keys].name, field) << name;
    EXPECT_TRUE(usual.empty() || columns[column - keys].usual == usual) << name << ' ' << field;
  }
}

}  // namespace

/*
 * Checks when a fishing place opens and may be entered, where 0 means yes, and how a fish's size
 * is written out. The conditions are edited in the table row itself, so each check reads the
 * values set just before it.
 */
#include "rules/fishing_helper.h"

#include "data/tables/world/fishing_tables.h"
#include "player/progress/mission_model.h"
#include "rules/sample_rules.h"

namespace {

using namespace kv_FishingHelper;

struct FishingPlaces : SampleRules {
  FishingPlaces() { changePlayer(); }

  kv_FishingPlaceInfoType& pond = row(kv_DataFactory::FishingPlaceInfo(), "mill_pond");
  kv_FishingPlaceOpenConditionType& asked = pond.m_Condition;
};

TEST_F(FishingPlaces, OpenWithLevelAndMissions) {
  using Kind = FishingConditionType;
  asked = {};
  EXPECT_EQ(CheckFishiPlaceOpeningCondition(pond), 0);
  // Both conditions have to hold: level 8 is met from the start, the mission is not. At 9 the
  // level fails although the mission is done.
  asked.m_eOpen_Condition_TypeA = Kind::BaseLv, asked.m_nOpen_Condition_ValueA = 8;
  asked.m_eOpen_Condition_TypeB = Kind::MissionClearLog, asked.m_Open_Condition_StrB = "bog_01";
  EXPECT_NE(CheckFishiPlaceOpeningCondition(pond), 0);
  kv_UserDB::MissionModel().RecvMissionSuccess(id<MissionCID>("bog_01"));
  EXPECT_EQ(CheckFishiPlaceOpeningCondition(pond), 0);
  asked.m_nOpen_Condition_ValueA = 9;
  EXPECT_NE(CheckFishiPlaceOpeningCondition(pond), 0);

  // Entering looks at its own condition; the opening one, unmet at this point, plays no part.
  EXPECT_EQ(CheckFishingEnteringCondition(pond), 0);
  asked.m_eEntering_Condition_Type = Kind::BaseLv, asked.m_nEntering_Condition_Value = 9;
  EXPECT_NE(CheckFishingEnteringCondition(pond), 0);
}

TEST(FishSizes, ReadInCentimetresAndMetresCutNeverRounded) {
  // Sizes count in millimetres; below 1000 one decimal is kept, from there on two.
  const std::pair<int, const char*> cases[] = {
      {-5, "0.0cm"},   {0, "0.0cm"},    {7, "0.7cm"},    {523, "52.3cm"},   {999, "99.9cm"},
      {1000, "1.00m"}, {1009, "1.00m"}, {1050, "1.05m"}, {12345, "12.34m"}, {100000, "100.00m"},
  };
  for (const auto& [size, text] : cases) EXPECT_EQ(SizeToString(size), text);
}

}  // namespace

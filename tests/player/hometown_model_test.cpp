/*
 * Fills the hometown model from the server's answer, changes it piece by piece and compares its
 * lists, its level and the events it announces. Buildings are named by their level, so the
 * expected texts show both which building is held and how far it has grown.
 */
#include "player/town/hometown_model.h"

#include <gtest/gtest.h>

#include "data/enums/world_types.h"
#include "data/tables/world/building_tables.h"
#include "player/status_model.h"
#include "protocol/messages/login_messages.h"
#include "support/stages/player_stage.h"

namespace {

using Event = kv_EventType_Hometown;

class Hometown : public testing::Test, public PlayerStage {
 protected:
  static CHometownBuildingData building(std::uint32_t uid, const char* level) {
    return {uid, BuildingLevelCID::names().value(level)};
  }
  // Reads every pointer, so a null left in the list would break it.
  static std::string names(const std::vector<const CHometownBuildingData*>& buildings) {
    std::string text;
    for (const auto* held : buildings)
      text += std::string(BuildingLevelCID::names().name(held->m_BuildingLevelCID)) + " ";
    return text;
  }
  kv_HometownModel& town = kv_UserDB::HometownModel();
};

TEST_F(Hometown, HoldsOnlyItsOwnBuildingsAndFollowsChanges) {
  const CPacket_HOMETOWN_INFO_RES answer{0,
                                         {},
                                         {building(1, "forge_1"), building(2, "lottery_1"), building(3, "no such"),
                                          building(4, "alchemy_1"), building(5, "town_hall_1")},
                                         {{7}},
                                         {{8, 2}}};
  EXPECT_EQ(town.Level(), 0);
  // Delivered twice, because a repeated answer must replace the first and not double the
  // buildings.
  deliver(answer), deliver(answer);
  EXPECT_EQ(town.Level(), 1);

  events.hear(Event::ADD_BUILDING, Event::REMOVE_BUILDING, Event::MOVE_ADORN, Event::REMOVE_ADORN, Event::REMOVE_NPC);
  town.UpdateBuildingData(building(1, "forge_2"));
  town.MoveAdornDataUID(99, {1, 1});
  town.MoveAdornDataUID(7, {30, 40});
  town.RemoveAdornDataUID(99);
  town.RemoveNpcData(2);
  // An upgrade is announced as a removal and an addition. The two moves give one event, while
  // removing the unknown 99 is announced all the same.
  EXPECT_EQ(events.take(), "removebuilding addbuilding moveadorn removeadorn removenpc ");

  // The null must be gone after the call, which clears the list before filling it.
  std::vector<const CHometownBuildingData*> all{nullptr};
  town.GetBuildingDataRefList(all);
  // The lottery and the unknown level were not taken in, and the upgraded forge has moved to the
  // end.
  EXPECT_EQ(names(all), "alchemy_1 town_hall_1 forge_2 ");
  EXPECT_EQ(names(town.GetBuildingDataListByBuildingFunc(BuildingFunctionType::Craft)), "forge_2 alchemy_1 ");
  EXPECT_EQ(town.GetAdornmentDataByUID(7)->m_vPos.y, 40);
  // The NPC was removed by its second number, 2, but is looked up by its UID, 8.
  EXPECT_EQ(town.GetNpcDataByUID(8), nullptr);
}

TEST_F(Hometown, ItsFirstExperienceAnnouncesLevelOne) {
  deliver(CPacket_HOMETOWN_INFO_RES{});
  events.hear(kv_EventType_UserStatus::HOMETOWN_EXP, kv_EventType_UserStatus::HOMETOWN_LEVEL);
  // Taking the events after each call keeps one step's events out of the next.
  const auto heard = [&](int level, int exp) { return town.UpdateHometownExp(level, exp), events.take(); };
  EXPECT_EQ(heard(1, 30), "hometownxp hometowlevel ");
  EXPECT_EQ(heard(1, 60), "hometownxp ");
  EXPECT_EQ(heard(2, 0), "hometownxp hometowlevel ");
  // Experience rises from 0 here too, but only level 1 is announced that way; level 2 was
  // announced when it was reached.
  EXPECT_EQ(heard(2, 10), "hometownxp ");
}

}  // namespace

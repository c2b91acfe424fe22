/*
 * Plays through what the world map offers: worldMap() asks the opening and entering conditions of
 * spots and missions and writes the answers as one line of text, which is compared after the
 * player's level, cleared missions, quests or announced events have changed. Event missions need
 * two steps, the announcement and then the refresh of the spots. Further tests cover how the time
 * left is told and what is remembered about an earlier clear.
 */
#include <fmt/format.h>

#include "base/time/utc_helper.h"
#include "data/tables/characters/npc_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/worldmap_tables.h"
#include "player/progress/mission_model.h"
#include "player/progress/quest_manager.h"
#include "protocol/messages/quest_messages.h"
#include "rules/event_rules.h"
#include "rules/missions/game_event_helper.h"
#include "rules/missions/mission_helper.h"

namespace {

using namespace kv_MissionHelper;
using namespace GameEventHelper;
using Condition = MissionConditionType;

struct Missions : EventRules {
  Missions() {
    // One mission in the wood is enough here.
    row(kv_DataFactory::WorldmapSpotInfo(), "wolf_wood").m_vecLinked_Mission = {{id<MissionCID>("forest_01")}};
  }

  static kv_MissionExInfoType& mission(const char* name) { return row(kv_DataFactory::MissionEx(), name); }
  static void clear(const char* name) { kv_UserDB::MissionModel().RecvMissionSuccess(id<MissionCID>(name)); }

  // The open spots, each with its open missions; those that may not be entered stand in brackets.
  static std::string worldMap() {
    std::string text;
    for (const auto& spot : kv_DataFactory::WorldmapSpotInfo()) {
      // Conditions answer 0 for met, so anything else skips the spot. An open spot without open
      // missions still appears, as a bare name with a colon.
      if (CheckSpotOpeningCondition(spot) != 0) continue;
      text += fmt::format("{}:", WorldmapSpotCID::names().name(spot.m_cidKey));
      for (const kv_LinkedMissionType& link : linkedMissions(spot)) {
        const auto* offered = kv_DataFactory::MissionEx().Get(link.m_cidMission);
        if (!offered || CheckMissionOpeningCondition(*offered) != 0) continue;
        const std::string name(MissionCID::names().name(link.m_cidMission));
        text += CheckMissionEnteringCondition(*offered) == 0 ? name : '(' + name + ')';
      }
      text += ' ';
    }
    return text;
  }

  const int thirst = id<MissionCID>("old_thirst");
};

TEST_F(Missions, OpenAsThePlayerGetsOn) {
  const auto reach = [](int level) { changePlayer([&](CUserData& user, CUserStatusData&) { user.m_sLevel = level; }); };
  reach(0);
  EXPECT_EQ(worldMap(), "");
  reach(1);
  EXPECT_EQ(worldMap(), "wolf_wood:forest_01 ");
  clear("forest_01"), clear("bog_01");
  EXPECT_EQ(worldMap(), "wolf_wood:forest_01 low_bog:bog_01 mill: ");

  CPacket_QUEST_INFO_RES quests;
  quests.m_QuestDataVec.push_back({id<QuestCID>("brook_1"), QuestStatusType::Complete});
  kv_UserDB::QuestManager().RecvInitQuestData(quests);
  EXPECT_EQ(worldMap(), "wolf_wood:forest_01 low_bog:bog_01 mill:mill_01 ");
  clear("mill_01"), reach(4);
  // Level 4 lets the dragon mission be seen but not entered, hence the brackets; 5 is enough.
  EXPECT_TRUE(worldMap().ends_with("dragon_spring:(dragon_01) "));
  reach(5);
  EXPECT_TRUE(worldMap().ends_with("dragon_spring:dragon_01 "));
}

TEST_F(Missions, SpotsAndMissionsReadTheirConditionsDifferently) {
  const int talk = kv_DataFactory::NpcInterractiveInfo().Keys().front();
  const std::string_view talkName = NpcInterractionCID::names().name(talk);
  // For BaseLv the spot reads the text, so 9 is too high there, while the mission goes by the 8
  // handed over beside it. A name that nothing bears counts as met for missions; for spots it does
  // not, save with NPCInteraction.
  const struct {
    int type;
    std::string_view text;
    bool ofMission, ofSpot;
  } cases[] = {
      {Condition::QuestProperty, "lost", true, false},
      {Condition::MissionClearLog, "lost", true, false},
      {Condition::NPCInteraction, "lost", true, true},
      {Condition::NPCInteraction, talkName, false, true},
      {Condition::QuestProperty, "brook_1", false, false},
      {Condition::BaseLv, "9", true, false},
      {Condition::BaseLv, "high", true, true},
      {Condition::DayOfWeek, "Monday", true, true},
      {-1, "", true, true},
  };
  for (const auto& c : cases) {
    EXPECT_EQ(meetsMissionCondition(c.type, c.text, 8), c.ofMission) << &c - cases;
    EXPECT_EQ(meetsSpotCondition(c.type, c.text), c.ofSpot) << &c - cases;
  }
  kv_UserDB::QuestManager().finishedInteractions = {talk};
  EXPECT_TRUE(meetsMissionCondition(Condition::NPCInteraction, talkName, 0));
}

TEST_F(Missions, EventsFillTheirSpotsUntilTheyEnd) {
  clear("dragon_01");
  const std::string usual = "wolf_wood:forest_01 ";
  auto& board = row(kv_DataFactory::WorldmapSpotInfo(), "notice_board");
  board.m_vecLinked_Mission = {{id<MissionCID>("forest_01")}};
  EXPECT_EQ(worldMap(), usual + "standing_stones: ");

  // Numbered 1 to 5. Number 1 is a MULTI event, 2 names no known mission and 3 is the ordinary
  // forest_01, so the board goes to number 4, and 5 fills the standing stones.
  announce({event(MULTI, moon, 9000), event(SINGLE, 9999), event(SINGLE, id<MissionCID>("forest_01")),
            event(SINGLE, moon, 180), event(SINGLE, thirst, 600)});
  EXPECT_EQ(worldMap(), "notice_board:forest_01 " + usual + "standing_stones: ");
  // Until the refresh the spots keep their former missions.
  Refresh_GameEventSpot(), Refresh_GameLegendSpot();
  EXPECT_EQ(worldMap(), "notice_board:wolf_moon " + usual + "standing_stones:old_thirst ");
  EXPECT_EQ(linkedMissions(board).front().m_nTempEventDBID, 4);

  // Exactly 180 seconds are left, which still passes; at 179 it does not.
  EXPECT_TRUE(Check_MissionExpiredTime_by1Min(SINGLE, moon));
  clock.advance(1000);
  EXPECT_FALSE(Check_MissionExpiredTime_by1Min(SINGLE, moon));
  // One second remains after this and entering is allowed; with the next one the time is up and it
  // is not.
  clock.advance(178000);
  EXPECT_EQ(CheckMissionEnteringCondition(mission("wolf_moon")), 0);
  clock.advance(1000);
  EXPECT_EQ(CheckMissionEnteringCondition(mission("wolf_moon")), -1);
  EXPECT_EQ(worldMap(), "notice_board: " + usual + "standing_stones:old_thirst ");
  // As a Multi mission it goes by event 1 instead, which began with 9000 seconds.
  mission("wolf_moon").m_eMultiPlay = MissionPlayType::Multi;
  EXPECT_EQ(CheckMissionOpeningCondition(mission("wolf_moon")), 0);

  // This notice replaces the former one. wolf_moon is Multi since the lines above and so finds no
  // number for its single event.
  announce({event(SINGLE, thirst, -1), event(SINGLE, thirst), event(SINGLE, moon)});
  EXPECT_FALSE(Check_MissionExpiredTime(SINGLE, thirst));  // the first decides,
  EXPECT_EQ(GetEventID(thirst), 2u);                       // but the last gives the number
  EXPECT_EQ(GetEventID(moon), 0u);
}

TEST_F(Missions, RemainingTimeIsToldInItsLargestUnit) {
  const std::pair<int, const char*> cases[] = {{-5, "over"},  {0, "over"},     {59, "0 min"}, {3599, "59 min"},
                                               {3600, "1 h"}, {86399, "23 h"}, {86400, "1 d"}};
  for (const auto& [left, text] : cases) EXPECT_EQ(GetRemainTimeString(NOW + left), text);
}

TEST_F(Missions, AFirstClearIsKnownAfterwards) {
  // The state before the clear is noted at this call, so a mission cleared afterwards still counts
  // as a first clear.
  SetPrevClearMission(moon);
  clear("wolf_moon");
  EXPECT_FALSE(CheckPrevClearMission());
  SetPrevClearMission(moon);
  EXPECT_TRUE(CheckPrevClearMission());
}

}  // namespace

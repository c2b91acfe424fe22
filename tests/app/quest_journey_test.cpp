/*
 * Plays quests from the town's side: being asked by a neighbour, accepting, clearing the mission,
 * taking the reward and seeing what it brings. Each test first shapes the veteran's account on the
 * server and then signs in, or signs in with the account as it is. From there it goes through
 * quest icons and screens as a player would, and checks the client's models and the labels shown.
 */
#include "game/quests/achievement_icon.h"
#include "game/quests/quest_icons.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "support/journeys/home_view.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/on_the_worldmap.h"

using namespace HomeView;

namespace {

using Id = UIFileCID;

struct QuestJourney : testing::Test, OnTheWorldmap {
  // The veteran as she was when Maud had not asked yet.
  void goBackInTime() {
    // Has to run before the sign-in, as it edits the server's account and not the client's models.
    Account& account = robot.server.account("veteran");
    const int first = QuestCID::names().value("brook_1");
    // Relies on the ids' order: brook_1 and every quest with a higher id go.
    std::erase_if(account.m_vecQuest, [=](const auto& quest) { return quest.m_QuestCID >= first; });
    // Wren moves in as part of the first quest's outcome, so she must not live here yet.
    std::erase_if(account.m_vecResident, [](const auto& npc) { return npc.m_NPCCID == NPCCID::names().value("wren"); });
    account.m_vecClearedMission.pop_back();
    account.m_vecObjective.clear(), account.m_vecInteraction.clear(), account.m_vecAchievement.clear();
    account.m_Contacts.m_nCodeCount = 0;
  }

  // Walks up until she stands clear of the HUD.
  void goToMaud() {
    // The place is read anew on every round because the view moves with the walk. After ten taps
    // of a second each the assertion gives up, which ends this helper but not by itself the test.
    for (int taps = 0; maudsPlace().y < 200; ++taps) {
      ASSERT_LT(taps, 10);
      robot.tapAt({480, 130});
      robot.wait(1000);
    }
  }
  static kv_Point maudsPlace() { return onScreen(npc("maud")->CurPos(), 20); }
  // The icon is looked up and dereferenced when the target is made, so it must exist by then.
  static Target questIcon(const std::string& quest, const std::string& control) {
    return {*QuestIcon_UI::GetQuestIconWith_QuestCID(quest), control};
  }

  MissionRobot robot;
};

TEST_F(QuestJourney, FromMaudsLineToTheNextQuest) {
  goBackInTime();
  robot.signIn();
  robot.wait(1000);
  goToMaud();
  robot.picture("a mark over Maud");
  robot.tapAt(maudsPlace());
  robot.until([&] { return robot.sees("Somebody should go up the brook and look. Somebody with boots."); });
  robot.wait(1000);
  robot.picture("her line");
  robot.tapAt({500, 300});

  robot.until([&] { return robot.isOpen(Id::Quest); });
  robot.wait(800);
  robot.picture("the quest");
  EXPECT_EQ(robot.text(Id::Quest, "quest_title"), "The dry brook");
  robot.tap(Id::Quest, "btn_quest_accept");
  // Accepting this quest opens the world map, unlike wolves_again below, which goes straight to
  // the mission's brief.
  robot.until([&] { return robot.isOpen(Id::Worldmap); });
  robot.wait(1500);
  robot.picture("the way there");
  const kv_Point wood = placeOf("wolf_wood");
  // The map must have brought the wood near the point (568, 320): x between 418 and 718, y between
  // 170 and 470.
  EXPECT_TRUE(std::abs(wood.x - 568) < 150 && std::abs(wood.y - 320) < 150) << wood.x << " " << wood.y;

  tapSpot(robot, "wolf_wood");
  choose(robot, "Wolf wood");
  setOut(robot);
  robot.awaitBrief();
  robot.confirmBrief();
  robot.wait(1000);
  robot.win();
  robot.leaveResults();
  robot.wait(1000);
  robot.picture("done");
  // Read after the mission, so that anything earned there stays out of the sums below.
  const int before = kv_UserDB::UserStatusModel().Brem();
  robot.tap(questIcon("brook_1", "btn_quest"));
  robot.until([&] { return robot.isOpen(Id::QuestReward); });
  robot.wait(1000);
  robot.picture("counting");
  // The money is already booked while the label is still counting up to 300.
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), before + 300);
  robot.until([&] { return robot.text(Id::QuestReward, "label_brem") == "300"; });
  robot.picture("all of it");
  robot.tap(Id::QuestReward, "btn_quest_reward_get");
  robot.until([&] { return !robot.isOpen(Id::QuestReward) && npc("wren"); });
  robot.wait(1500);
  robot.picture("a new neighbour");
  // The next quest is offered once the first one's reward is taken.
  EXPECT_TRUE(robot.sees(questIcon("brook_2", "btn_quest")));

  EXPECT_EQ(robot.text(Id::Achievement_icon, "label_cnt_num"), "1");
  robot.tap(Id::Achievement_icon, "btn_icon");
  robot.until([&] { return robot.sees("Take it"); });
  robot.wait(500);
  robot.picture("an achievement");
  robot.tap("Take it");
  robot.until([&] { return !robot.sees("Take it"); });
  robot.wait(500);
  robot.picture("taken");
  // 300 from the quest and 100 from the achievement.
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), before + 300 + 100);
  // Taps the icon only if the list is closed, so the test goes on from either state.
  if (!robot.isOpen(Id::Achievement)) robot.tap(Id::Achievement_icon, "btn_icon");
  robot.until([&] { return robot.isOpen(Id::Achievement); });
  robot.tap("Done");
  robot.wait(500);
  robot.picture("on the shelf");
  EXPECT_TRUE(robot.sees("Clear a mission"));
}

TEST_F(QuestJourney, ARepeatableQuestIsPaidAndOpensAnew) {
  Account& account = robot.server.account("veteran");
  const QuestCID grit = QuestCID::names().value("grit_for_tobias");
  account.m_vecClearedMission.push_back({MissionCID::names().value("mill_01")});
  // The quest is ongoing with its count at 3 of 3, so the first tap on its icon opens the reward
  // and not the quest.
  account.m_vecQuest.push_back({grit, QuestStatusType::Ongoing});
  account.m_vecObjective.push_back({grit, 1, 3});
  account.m_vecStack.at(1).m_nstack = 3;
  robot.signIn();
  robot.wait(1000);
  robot.tap(questIcon("grit_for_tobias", "btn_quest"));
  robot.until([&] { return robot.isOpen(Id::QuestReward); });
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::QuestReward); });
  // The same icon now leads to the quest screen, with the count back at 0/3: the quest was paid
  // and has begun anew.
  robot.tap(questIcon("grit_for_tobias", "btn_quest"));
  robot.until([&] { return robot.isOpen(Id::Quest); });
  robot.wait(500);
  robot.picture("once more");
  EXPECT_EQ(robot.text(Id::Quest, "label_clear_target_num"), "0/3");
}

TEST_F(QuestJourney, AQuestMakesTheTownGrow) {
  Account& account = robot.server.account("veteran");
  account.m_vecObjective.at(0).m_sCount = 10;
  // The store and Jasper are taken away before the sign-in, so finding them at the end shows that
  // the reward brought them.
  std::erase_if(account.m_vecBuilding, [](const auto& building) { return building.m_PropUID == 2; });
  std::erase_if(account.m_vecResident, [](const auto& npc) { return npc.m_NPCCID == NPCCID::names().value("jasper"); });
  robot.signIn();
  robot.wait(1000);
  robot.picture("no store");
  robot.tap(questIcon("brook_2", "btn_quest"));
  robot.until([&] { return robot.isOpen(Id::QuestReward); });
  robot.wait(1000);
  robot.picture("rewards");
  robot.tap(Id::QuestReward, "btn_quest_reward_get");
  robot.until([&] { return !robot.isOpen(Id::QuestReward); });
  // Leaves time for the town to change before the picture and the checks.
  robot.wait(3000);
  robot.picture("a store");
  EXPECT_TRUE(building("general_store_2") && npc("jasper"));
  EXPECT_EQ(kv_UserDB::HometownModel().Level(), 2);
}

TEST_F(QuestJourney, ANewQuestLeadsStraightIntoItsMissionAndIsAccepted) {
  const QuestCID wolves = QuestCID::names().value("wolves_again");
  robot.signIn();
  robot.wait(1000);
  robot.tap(questIcon("wolves_again", "btn_quest"));
  robot.until([&] { return robot.isOpen(Id::Quest); });
  robot.wait(500);
  robot.tap(Id::Quest, "btn_quest_accept");
  robot.awaitBrief();
  robot.picture("in the wood");
  // Accepting must do two things at once: enter the right mission and mark the quest as ongoing.
  EXPECT_EQ(robot.scene().DoingMissionCID(), robot.idOf("forest_01"));
  EXPECT_TRUE(kv_UserDB::QuestManager().VerifyingQuestStatus(wolves, QuestStatusType::Ongoing));
}

}  // namespace

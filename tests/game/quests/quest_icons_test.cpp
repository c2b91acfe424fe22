/*
 * Follows quests from their icon in the town through the quest window to the reward screen. The
 * quest manager is changed by notices that the tests push from the server, and the column of icons
 * has to follow. Closing the window of a new quest accepts it, and tapping the icon of a finished
 * one asks the server to complete it. The reward screen darkens the town behind it, so the tests
 * also check that the light comes back.
 */
#include "game/quests/quest_icons.h"

#include <fmt/ranges.h>

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "data/tables/characters/npc_tables.h"
#include "game/menu/navi_handler.h"
#include "game/quests/quest_reward_screen.h"
#include "game/quests/step_hometown_quest_reward.h"
#include "game/story/portrait_manager.h"
#include "player/progress/quest_manager.h"
#include "player/user_db.h"
#include "protocol/messages/hometown_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "support/changed_row.h"
#include "support/journeys/home_view.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/robot/middle.h"
#include "support/sample_items.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/ui_mgr.h"

namespace {

constexpr UIFileCID ICONS = UIFileCID::QuestIcon, WINDOW = UIFileCID::Quest, REWARD = UIFileCID::QuestReward;
constexpr int REFUSED = -32040;

int quest(std::string_view name) { return QuestCID::names().value(name); }
int status(std::string_view name) {
  const kv_Quest* const held = kv_UserDB::QuestManager().GetQuest(quest(name));
  return held ? held->Status() : 0;
}

struct QuestIcons : testing::Test {
  static kv_CoreControl* icon(std::string_view name) { return QuestIcon_UI::GetQuestIconWith_QuestCID(name); }
  // Finds each place's quest by comparing its control with the icon of every known name. A free
  // place stays a dash, so "brook_2 - wolves_again" means that the second place is empty.
  static std::string column() {
    const auto& places = kv_OpenScreen<QuestIcon_UI>(ICONS)->Children();
    std::vector<std::string> shown(places.size(), "-");
    QuestCID::names().forEach([&](std::string_view name, int) {
      for (std::size_t i = 0; i < places.size(); ++i)
        if (places[i] == icon(name)) shown[i] = name;
    });
    return fmt::format("{}", fmt::join(shown, " "));
  }
  // The step exists as long as a reward is being shown, and the town is dark for that time.
  static bool isDark() { return kv_EngineINST->FindFromClass<Step_Hometown_QuestReward>(); }

  void arrive() { robot.signIn(), robot.wait(500); }
  void tapIcon(std::string_view name) {
    robot.tap(*icon(name));
    robot.wait(500);
  }
  // Returns after the server is settled and the game has had 100 ms to react. Where two notices
  // have to arrive together, the first goes straight through robot.server.push.
  void push(kv_MessageView notice) {
    robot.server.push("veteran", notice);
    robot.server.settle();
    robot.wait(100);
  }
  // The badge at the foot of the icon is a green tick.
  bool isTicked(std::string_view name) {
    const kv_Rectangle box = robot.box(*icon(name));
    const int left = int(box.x + box.width / 2) + 24, top = int(box.bottom()) - 14;
    const auto shown = robot.picture("badge");
    int green = 0;
    for (int x = left - 6; x < left + 6; ++x)
      for (int y = top - 6; y < top + 6; ++y) {
        // Green is in bits 8 to 15 and red in bits 16 to 23. A pixel with green 180 and red 100
        // counts, since 180 is more than 140; of the 144 looked at, more than 20 have to.
        const std::uint32_t pixel = shown->pixel(x, y);
        green += (pixel >> 8 & 255) > (pixel >> 16 & 255) + 40;  // than red
      }
    return green > 20;
  }
  bool walks() {
    const kv_Vector3D stood = HomeView::player().CurPos();
    robot.tapAt({700, 300});
    robot.wait(300);
    return HomeView::player().CurPos() != stood;
  }
  std::uint32_t paper() { return robot.picture("paper")->pixel(30, 590); }  // of a button of the town

  TownRobot robot{{.isSeen = true}};
};

TEST_F(QuestIcons, EachKindHasItsPlaceAndASecondEventStandsBesideTheFirst) {
  arrive();
  EXPECT_EQ(column(), "brook_2 - wolves_again feast_garland feast_guests");
  robot.picture("all kinds");
  const QuestIcon_UI& icons = *kv_OpenScreen<QuestIcon_UI>(ICONS);
  EXPECT_TRUE(icons.isCheckSameQuestType(QuestType::Event) && icons.isCheckSameQuestType(QuestType::Shadow));
  EXPECT_FALSE(icons.isCheckSameQuestType(QuestType::Hometown));

  // The second stays where it is when the first has gone.
  push(CPacket_UPDATE_QUEST_DELETE_NOTIFY{.m_QuestCID = quest("feast_garland")});
  push(CPacket_UPDATE_QUEST_STATUS_NOTIFY{
      {{quest("feast_guests"), QuestStatusType::Ongoing}, {quest("grit_for_tobias"), QuestStatusType::Open}}});
  EXPECT_EQ(column(), "brook_2 grit_for_tobias wolves_again - feast_guests");
  robot.picture("a villager's");

  // What nobody knows.
  push(CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{9999, QuestStatusType::Open}}});
  // Progress, a start and a completion for the unknown 9999 must pass without changing the column.
  push(CPacket_UPDATE_QUEST_ACTION_NOTIFY{{{quest("brook_2"), 7, 100}, {9999, 1, 1}}});
  push(CPacket_START_QUEST_RES{0, 9999});
  push(CPacket_COMPLETE_QUEST_RES{0, 9999});
  EXPECT_EQ(column(), "brook_2 grit_for_tobias wolves_again - feast_guests");

  // After a lost connection the whole list comes again.
  push(CPacket_QUEST_INFO_RES{.m_QuestDataVec = {{quest("brook_2"), QuestStatusType::Complete},
                                                 {quest("wolves_again"), QuestStatusType::Ongoing},
                                                 {quest("feast_garland"), QuestStatusType::Add}}});
  // The new list replaces the old one: brook_2 is completed and has no icon, feast_guests is not
  // listed and goes, and a quest with Add is shown like an open one.
  EXPECT_EQ(column(), "- - wolves_again feast_garland -");

  push(CPacket_UPDATE_QUEST_DELETE_NOTIFY{.m_bbAll = true});
  EXPECT_EQ(column(), "- - - - -");
}

TEST_F(QuestIcons, WhoeverClosesTheWindowOfANewQuestHasItAndWhoeverAcceptsGoesThere) {
  arrive();
  tapIcon("wolves_again");
  robot.picture("new quest");
  EXPECT_EQ(robot.text(WINDOW, "quest_title"), "Wolves again");
  EXPECT_EQ(robot.text(WINDOW, "label_reward_gold"), "150");
  // Closing the window sends the request to start the quest. After the refusal the quest keeps its
  // status, so the second attempt below can succeed.
  robot.server.next<CPacket_START_QUEST_REQ>().refuse<CPacket_START_QUEST_RES>(REFUSED);
  robot.tap(WINDOW, "btn_close");
  robot.wait(1000);
  robot.picture("refused");
  robot.back();
  robot.wait(500);
  EXPECT_EQ(status("wolves_again"), QuestStatusType::Open);

  tapIcon("wolves_again");
  robot.tap(WINDOW, "btn_close");
  robot.until([&] { return status("wolves_again") == QuestStatusType::Ongoing && !robot.isOpen(WINDOW); });
  EXPECT_TRUE(robot.isOpen(ICONS));

  const ChangedRow wren(kv_DataFactory::NPC().Get(NPCCID::names().value("wren")));
  wren->m_NPC_Portrait_Img = "None";
  tapIcon("brook_2");
  robot.picture("on the way");
  // With "None" as wren's portrait, the window still has to show some picture.
  EXPECT_NE(dynamic_cast<kv_ImageLoadable&>(robot.control({WINDOW, "loadable_portrait"})).image(), "");
  EXPECT_EQ(robot.text(WINDOW, "label_clear_target_num"), "4/10");
  robot.tap(WINDOW, "btn_quest_accept");
  robot.until([&] { return robot.isOpen(UIFileCID::Worldmap) && !robot.isOpen(ICONS); });
  robot.wait(1000);
  robot.goToRoot();
  robot.until([&] { return robot.isOpen(ICONS); });

  // One that the server takes back meanwhile.
  tapIcon("feast_guests");
  robot.picture("things to win");
  push(CPacket_UPDATE_QUEST_DELETE_NOTIFY{.m_QuestCID = quest("feast_guests")});
  // Empties the log after the quest was taken back, so the search below sees just what the button
  // sends.
  robot.server.log();
  robot.tap(WINDOW, "btn_quest_accept");
  robot.wait(300);
  EXPECT_EQ(robot.server.log().find("START_QUEST"), std::string::npos);
}

TEST_F(QuestIcons, ANewQuestCountsWhatThePlayerHasToBring) {
  robot.server.account("veteran").m_vecStack = {{itemNamed("wolf_fang"), 1, 7}};
  arrive();
  tapIcon("feast_garland");
  robot.picture("seven");
  // The quest has not been started, so the seven fangs in the bag are counted. Closing the window
  // accepts it, and the server's count has to agree.
  EXPECT_EQ(robot.text(WINDOW, "label_clear_target_num"), "7/10");
  robot.tap(WINDOW, "btn_close");
  robot.wait(500);
  tapIcon("feast_garland");
  EXPECT_EQ(robot.text(WINDOW, "label_clear_target_num"), "7/10") << "as the server has counted";
}

TEST_F(QuestIcons, ATapOnADoneQuestBringsItsRewardAndTheNext) {
  Account& account = robot.server.account("veteran");
  account.m_vecQuest.push_back({quest("wolves_again"), QuestStatusType::Ongoing});
  account.m_vecObjective = {{quest("brook_2"), 1, 10}, {quest("wolves_again"), 1, 5}};
  arrive();
  robot.picture("done");
  robot.server.log();
  // The delay keeps the first request unanswered while the second tap falls, so the game itself
  // has to hold the second one back.
  robot.server.next<CPacket_COMPLETE_QUEST_REQ>().delay(300);
  for (int twice = 0; twice < 2; ++twice) robot.tap(*icon("brook_2"));
  robot.until([&] { return robot.isOpen(REWARD); });
  robot.wait(1000);
  robot.picture("reward");
  const std::string log = robot.server.log();
  // The first and the last find are the same place, so the request was sent once.
  EXPECT_EQ(log.find("COMPLETE_QUEST_REQ"), log.rfind("COMPLETE_QUEST_REQ"));
  EXPECT_TRUE(isDark());
  EXPECT_FALSE(robot.isOpen(WINDOW));
  // The gold counts up to 400 on the screen. It is caught on the way here, and the tap below takes
  // it straight to the end.
  const int counted = std::stoi(robot.text(REWARD, "label_brem"));
  EXPECT_TRUE(counted > 10 && counted < 400) << counted;
  robot.tapAt({30, 400});  // no button of the town
  robot.wait(100);
  EXPECT_EQ(robot.text(REWARD, "label_brem"), "400");
  EXPECT_EQ(robot.text(REWARD, "list_reward_item"), "Jasper the angler ×1 The town grows Lv2 Ilse's store Lv2");
  robot.tap(REWARD, "btn_quest_reward_get");
  robot.until([] { return !isDark(); });
  EXPECT_EQ(column(), "brook_3 - wolves_again feast_garland feast_guests");
  robot.picture("the next");
  robot.until([&] { return robot.isOpen(UIFileCID::HomeTownLevelUp); });
  robot.tap(UIFileCID::HomeTownLevelUp, "Button");
  robot.until([&] { return !robot.isOpen(UIFileCID::HomeTownLevelUp); });

  // One that comes again is deleted in between. What was refused can be asked for again.
  robot.server.next<CPacket_COMPLETE_QUEST_REQ>().ignore();
  tapIcon("wolves_again");
  // The request was swallowed, and this refusal ends the wait for it. A request still counted as
  // pending would hold back the next tap.
  push(CPacket_COMPLETE_QUEST_RES{REFUSED, quest("wolves_again")});
  robot.back();
  robot.wait(500);
  robot.tap(*icon("wolves_again"));
  robot.until([&] { return robot.isOpen(REWARD); });
  robot.wait(500);
  robot.tap(REWARD, "btn_quest_reward_get");
  robot.until([] { return !isDark(); });
  EXPECT_EQ(status("wolves_again"), QuestStatusType::Open);
  EXPECT_EQ(column(), "brook_3 - wolves_again feast_garland feast_guests");

  // Or it opens only some time after.
  robot.server.push("veteran", CPacket_COMPLETE_QUEST_RES{0, quest("wolves_again")});
  // The quest can be gone from the manager before its reward opens, and the reward still has to
  // show its 150.
  push(CPacket_UPDATE_QUEST_DELETE_NOTIFY{.m_QuestCID = quest("wolves_again")});
  robot.until([&] { return robot.isOpen(REWARD); });
  robot.wait(500);  // the one before may still be leaving
  robot.tapAt({30, 400});
  robot.wait(100);
  EXPECT_EQ(robot.text(REWARD, "label_brem"), "150");
  EXPECT_EQ(column(), "brook_3 - - feast_garland feast_guests");
  robot.tap(REWARD, "btn_quest_reward_get");
  robot.until([] { return !isDark(); });

  // Two at once. The second of a double tap was not meant for the next.
  robot.server.push("veteran", CPacket_COMPLETE_QUEST_RES{0, quest("feast_garland")});
  push(CPacket_COMPLETE_QUEST_RES{0, quest("feast_guests")});
  for (const char* name : {"feast_garland", "feast_guests"}) {
    robot.until([&] { return kv_OpenScreen<QuestReward_UI>(REWARD)->rewardQuestCID == quest(name); });
    robot.wait(500);
    EXPECT_TRUE(isDark());
    // The button's place is measured once and tapped twice, since a tap by name would need the
    // button to be there still. If the second tap took the next reward too, the loop would wait
    // for feast_guests in vain.
    const kv_Point button = middleOf(robot, Target{REWARD, "btn_quest_reward_get"});
    for (int twice = 0; twice < 2; ++twice) robot.tapAt(button);
  }
  robot.until([] { return !isDark(); });

  // Or without having been deleted.
  push(CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{quest("wolves_again"), QuestStatusType::Ongoing}}});
  push(CPacket_UPDATE_QUEST_ACTION_NOTIFY{{{quest("wolves_again"), 1, 5}}});
  // Open arrives with no deletion before it. The progress of 5 belongs to the round before, so a
  // tap has to bring the quest window and not a completion.
  push(CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{quest("wolves_again"), QuestStatusType::Open}}});
  tapIcon("wolves_again");
  EXPECT_TRUE(robot.isOpen(WINDOW));
}

// The server may tell of the town's level only after the reward.
TEST_F(QuestIcons, AWindowThatComesOverTheRewardStandsInFullLight) {
  arrive();
  push(CPacket_COMPLETE_QUEST_RES{0, quest("feast_guests")});
  robot.until([&] { return robot.isOpen(REWARD); });
  push(CPacket_HOMETOWN_LEVELUP_NOTIFY{3});
  robot.until([&] { return robot.isOpen(UIFileCID::HomeTownLevelUp); });
  robot.wait(1000);
  const kv_Rectangle button = robot.box({UIFileCID::HomeTownLevelUp, "Button"});
  // A point 20 to the left of the button lies on the window's paper. Its lowest byte, blue, is
  // above 200 as long as the dark does not lie over it.
  EXPECT_GT(robot.picture("level")->pixel(int(button.x) - 20, int(button.y)) & 0xFF, 200U);  // its paper
}

TEST_F(QuestIcons, WhatIsDoneIsNotHiddenByAnotherOfItsKindAndNoLongerSoWhenItsThingsAreSold) {
  arrive();
  // Sets the first step of a quest to this count. Selling things shows as a count that falls back
  // to 0.
  const auto count = [&](std::string_view name, int number) {
    push(CPacket_UPDATE_QUEST_ACTION_NOTIFY{{{quest(name), 1, number}}});
  };
  push(CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{quest("feast_garland"), QuestStatusType::Ongoing}}});
  count("feast_garland", 10);
  EXPECT_TRUE(isTicked("feast_garland"));
  count("feast_garland", 0);
  EXPECT_FALSE(isTicked("feast_garland"));

  count("brook_2", 10);
  push(CPacket_UPDATE_QUEST_STATUS_NOTIFY{
      {{quest("brook_3"), QuestStatusType::Ongoing}, {quest("brook_4"), QuestStatusType::Open}}});
  // brook_2 is done with 10 and keeps the place although brook_3 and brook_4 have come, as neither
  // of them is done.
  EXPECT_EQ(column(), "brook_2 - wolves_again feast_garland feast_guests");
  count("brook_3", 1);
  // Now both are done and the later one is shown. With its count back at 0, brook_2 returns.
  EXPECT_EQ(column(), "brook_3 - wolves_again feast_garland feast_guests");
  count("brook_3", 0);
  EXPECT_EQ(column(), "brook_2 - wolves_again feast_garland feast_guests") << "it is still done";
  count("brook_3", 1);
  push(CPacket_COMPLETE_QUEST_RES{0, quest("brook_2")});
  robot.until([&] { return robot.isOpen(REWARD); });
  EXPECT_EQ(column(), "brook_3 - wolves_again feast_garland feast_guests");
  push(CPacket_UPDATE_QUEST_DELETE_NOTIFY{.m_QuestCID = quest("brook_3")});
  // brook_2 is completed and brook_3 deleted, so the open brook_4 is what is left of the kind.
  EXPECT_EQ(column(), "brook_4 - wolves_again feast_garland feast_guests");
}

TEST_F(QuestIcons, ACompletionOverAnOpenWindowLeavesNothingDark) {
  arrive();
  const std::uint32_t bright = paper();
  tapIcon("wolves_again");
  EXPECT_NE(paper(), bright);
  // The completion comes for another quest than the one in the window. It has to close that window
  // and not leave its shade behind.
  push(CPacket_COMPLETE_QUEST_RES{0, quest("feast_guests")});
  robot.wait(1000);
  EXPECT_TRUE(isDark() && !robot.isOpen(WINDOW));
  robot.picture("without money");
  EXPECT_EQ(robot.text(REWARD, "label_brem"), "000");
  EXPECT_EQ(robot.text(REWARD, "list_reward_item"), "80 Fat worm Lv0 ×3");
  const Target experience = ListHand(robot, {REWARD, "list_reward_item"}).row(0, "icon_reward");
  // The 80 without a name in the list is experience, as its icon shows.
  EXPECT_EQ(dynamic_cast<kv_Icon&>(robot.control(experience)).index, kv_ConstVars::COMMON_ICON_EXP);
  robot.back();
  robot.wait(1000);
  EXPECT_FALSE(isDark() || robot.isOpen(REWARD));
  EXPECT_EQ(paper(), bright);
  EXPECT_TRUE(walks());
}

TEST_F(QuestIcons, ATalkPutsThemAwayAndBringsThemBack) {
  arrive();
  // Starts the talk directly, with no walk up to wren. TryToLeave below ends it, and the icons
  // have to return in the same places.
  PortraitMgr::INST->PlayInteraction(NpcInterractionCID::names().value("wren_talks"));
  robot.wait(500);
  EXPECT_FALSE(robot.isOpen(ICONS));
  NaviHandler::INSTANCE().OnUI_Inventory();
  EXPECT_FALSE(robot.isOpen(UIFileCID::InventoryNew)) << "no feature opens over a talk";
  PortraitMgr::INST->TryToLeave();
  robot.wait(500);
  EXPECT_TRUE(robot.isOpen(ICONS));
  EXPECT_EQ(column(), "brook_2 - wolves_again feast_garland feast_guests");
}

}  // namespace

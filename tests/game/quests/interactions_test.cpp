/*
 * Plays conversations with villagers from the walk up to the last window, with a robot that taps
 * and a test server that answers. When a story ends, the game asks the server to record the talk,
 * and the answer leads on to an item, a quest window or nothing more. The event that names the
 * talk comes after that last window is closed. Talks that repeat ask the server nothing. Changes
 * to the account are made before sign-in, and a scripted answer has to be set before the story
 * ends.
 */
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/npc_tables.h"
#include "game/quests/interaction_manager.h"
#include "game/story/portrait_manager.h"
#include "game/story/portraits/portrait_controller.h"
#include "game/story/portraits/portrait_screen.h"
#include "player/items/item_model.h"
#include "player/progress/information_model.h"
#include "protocol/messages/quest_messages.h"
#include "support/journeys/home_view.h"
#include "support/journeys/mission_robot.h"
#include "support/player_events.h"
#include "support/robot/middle.h"

namespace {

using namespace HomeView;

int talk(std::string_view name) { return NpcInterractionCID::names().value(name); }

struct Talks : testing::Test {
  // Events are heard from after the sign-in on, so what happens while signing in does not count.
  void arrive(const std::string& account = "veteran") {
    robot.signIn(account);
    events.hear(kv_EventType_Information::NPC_INTERACTION);
    robot.wait(500);
  }
  // The player walks up and hears the first line.
  void talkTo(std::string_view name) {
    const Home_Npc& person = *npc(name);
    // Puts the player next to the villager, and takes the tap's place from where the villager
    // stands after the wait.
    player().ResetPos(person.CurPos() + kv_Vector3D{160, 60, 0});
    robot.wait(500);
    robot.tapAt(onScreen(person.CurPos(), 20));
    robot.until([] { return TownRobot::seesStory(); });
  }
  void hearOut(const std::string& line) {
    robot.until([&] { return robot.sees(line); });
    robot.tapAt({500, 300});
  }
  void accept(const std::string& answer) {  // the words lie over their button
    robot.until([&] { return robot.sees(answer); });
    robot.wait(300);
    robot.picture(answer);
    robot.tapAt(middleOf(robot, answer));
    robot.until([&] { return !robot.sees(answer); });
  }
  // With 12 as the talk's number this gives "npcinteraction(12) ", trailing space included. Tests
  // compare it with everything heard since the last take, so a second event would fail them too.
  static std::string ended(std::string_view name) { return fmt::format("npcinteraction({}) ", talk(name)); }
  static bool isMarked(std::string_view name) { return npc(name)->isInteraction(); }

  MissionRobot robot;
  PlayerEvents events;
};

TEST_F(Talks, LeadToWhatThePersonGivesAndEndWithIt) {
  arrive();
  player().ResetPos(npc("jasper")->CurPos() + kv_Vector3D{160, 60, 0});
  robot.wait(1000);
  robot.picture("marks");
  const int worm = ItemCID::names().value("fat_worm");
  // The bag may hold worms already, so the test looks for one more than before and not for a fixed
  // number.
  const int worms = kv_UserDB::ItemModel().GetItemStackCount(worm);
  talkTo("jasper");
  EXPECT_FALSE(InteractionMgr::INST().isCheckNpcTypeQuest());
  hearOut("A good worm beats a good rod. Here, take one.");
  robot.until([&] { return robot.sees("Take"); });
  EXPECT_EQ(kv_UserDB::ItemModel().GetItemStackCount(worm), worms + 1);
  EXPECT_FALSE(TownRobot::seesStory() || isMarked("jasper"));
  // The worm is in the bag and the mark is gone, but the talk is not reported until the player
  // accepts.
  EXPECT_EQ(events.take(), "");
  accept("Take");
  EXPECT_EQ(events.take(), ended("jasper_gives_worm"));

  talkTo("gerrit");
  robot.skipStory();
  accept("Thank you!");
  EXPECT_EQ(events.take(), ended("gerrit_thanks"));

  talkTo("maud");
  robot.skipStory();
  EXPECT_EQ(events.take(), ended("maud_praises"));
  EXPECT_FALSE(isMarked("maud"));
}

TEST_F(Talks, ThatRepeatNeedNoServerAndTheirSpeakerRestsBetween) {
  arrive();
  // Reading the log empties it, so the empty log expected below covers just the talks.
  robot.server.log();
  for (int time = 0; time < 2; ++time) {
    talkTo("wren");
    robot.skipStory();
    robot.wait(500);
    EXPECT_EQ(events.take(), ended("wren_talks"));
    EXPECT_EQ(npc("wren")->GetCurStateType(), int(kv_FsmType::IDLE));
    EXPECT_TRUE(isMarked("wren"));
  }
  EXPECT_EQ(robot.server.log(), "");

  // One that a new place has broken off plays again.
  talkTo("wren");
  // Breaking off must leave the talk on offer, since the next talkTo waits until a story is seen.
  PortraitMgr::INST->TryToLeave();
  robot.wait(500);
  talkTo("wren");
  robot.skipStory();
}

// Whoever asks for help has their quest's window opened. Closing it accepts the quest.
TEST_F(Talks, LeadToAQuestUnlessSomebodyIsBeingHelpedAlready) {
  Account& account = robot.server.account("veteran");
  std::erase_if(account.m_vecQuest, [](const CQuestData& quest) {
    const std::string_view name = QuestCID::names().name(quest.m_QuestCID);
    return name == "brook_1" || name == "brook_2";
  });
  account.m_vecInteraction.clear();
  // Both tests in which tobias asks for help have mill_01 cleared beforehand.
  account.m_vecClearedMission.push_back({.m_ncid = MissionCID::names().value("mill_01")});
  arrive();
  const auto closeQuest = [&](const std::string& title) {
    robot.until([&] { return robot.isOpen(UIFileCID::Quest) && robot.sees(title); });
    robot.wait(500);
    robot.picture("quest");
    // The window stands without the story behind it, and the event has to wait until it is closed.
    EXPECT_FALSE(TownRobot::seesStory());
    EXPECT_EQ(events.take(), "");
    robot.tap(UIFileCID::Quest, "btn_close");
    robot.until([&] { return !robot.isOpen(UIFileCID::Quest); });
  };
  talkTo("maud");
  robot.skipStory();
  closeQuest("The dry brook");
  EXPECT_EQ(events.take(), ended("maud_asks"));

  talkTo("tobias");
  EXPECT_TRUE(InteractionMgr::INST().isCheckNpcTypeQuest());
  robot.skipStory();
  closeQuest("Grit for the smith");
  EXPECT_EQ(events.take(), ended("tobias_asks"));
  robot.wait(500);
  // His quest was accepted by closing its window, so the same talk now ends in a notice, and OK is
  // what brings the event.
  talkTo("tobias");
  robot.skipStory();
  robot.until([&] { return robot.sees("You are helping somebody here already. Do that first."); });
  robot.wait(300);
  robot.picture("helping");
  EXPECT_EQ(events.take(), "");
  robot.tap("OK");
  robot.until([&] { return !robot.sees("OK"); });
  EXPECT_EQ(events.take(), ended("tobias_asks"));
}

TEST_F(Talks, ThatLeadToAQuestWhichIsOpenAlreadyShowIt) {
  Account& account = robot.server.account("veteran");
  std::erase_if(account.m_vecQuest, [](const CQuestData& quest) {
    return QuestCID::names().name(quest.m_QuestCID) == std::string_view("brook_2");
  });
  for (CQuestData& quest : account.m_vecQuest)
    if (QuestCID::names().name(quest.m_QuestCID) == std::string_view("brook_1"))
      quest.m_sStatus = QuestStatusType::Open;
  account.m_vecInteraction.clear();
  arrive();
  // Code 0 means success. No quest notice follows it, so the window has to come from the quest the
  // player holds as open.
  robot.server.next<CPacket_ADD_NPC_INTERACTION_REQ>().refuse<CPacket_ADD_NPC_INTERACTION_RES>(0);  // an answer alone
  talkTo("maud");
  robot.skipStory();
  robot.until([&] { return robot.isOpen(UIFileCID::Quest) && robot.sees("The dry brook"); });
}

// The next notice is of something else, while somebody is being helped.
TEST_F(Talks, ThatLeadToAQuestWhichIsOverOrStillToComeHeedNoOtherNotice) {
  robot.server.account("veteran").m_vecInteraction = {{talk("maud_praises")}};
  arrive();
  const int grit = QuestCID::names().value("grit_for_tobias"), brook = QuestCID::names().value("brook_1");
  for (const bool isOver : {true, false}) {
    if (!isOver) robot.server.push("veteran", CPacket_UPDATE_QUEST_DELETE_NOTIFY{.m_QuestCID = brook});
    // Takes maud's talk back out of the finished ones, so that the second round can have it again.
    InteractionMgr::INST().SetInteractionInfo(robot.server.account("veteran").m_vecInteraction);
    robot.server.next<CPacket_ADD_NPC_INTERACTION_REQ>().refuse<CPacket_ADD_NPC_INTERACTION_RES>(0);
    talkTo("maud");
    robot.skipStory();
    robot.wait(500);
    // A change to tobias's quest arrives while maud's talk has led to nothing yet. It must not be
    // taken for the quest she meant, or the notice would appear.
    robot.server.push("veteran", CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{grit, QuestStatusType::Ongoing}}});
    robot.wait(1000);
    EXPECT_FALSE(robot.sees("You are helping somebody here already. Do that first.")) << isOver;
  }
  // Now her own quest opens while grit_for_tobias is under way, so the notice is due.
  robot.server.push("veteran", CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{brook, QuestStatusType::Open}}});
  robot.until([&] { return robot.sees("You are helping somebody here already. Do that first."); });
}

TEST_F(Talks, LeadToAQuestHoweverItsServerOffersIt) {
  robot.server.account("veteran").m_vecClearedMission.push_back({.m_ncid = MissionCID::names().value("mill_01")});
  arrive();
  const int grit = QuestCID::names().value("grit_for_tobias");
  // The quest comes with Add and not Open, before the talk, and its window still has to open.
  robot.server.push("veteran", CPacket_UPDATE_QUEST_STATUS_NOTIFY{{{grit, QuestStatusType::Add}}});
  talkTo("tobias");
  robot.skipStory();
  robot.until([&] { return robot.isOpen(UIFileCID::Quest); });
}

TEST_F(Talks, WithoutAnAnswerCanBeHadAgain) {
  arrive();
  for (const bool isLost : {false, true}) {
    auto& request = robot.server.next<CPacket_ADD_NPC_INTERACTION_REQ>();
    if (isLost) request.ignore();
    else request.refuse<CPacket_ADD_NPC_INTERACTION_RES>(-32042);
    talkTo("jasper");
    if (isLost) {
      // Without an answer the story stays on the screen, so the skip button is tapped directly and
      // endAll then gives up the waiting request.
      robot.until(TownRobot::seesStory);
      robot.tap(Target{*PortraitMgr::INST->GetPortrait().GetPortraitUI(), "btn_skip"});
      robot.wait(500);
      kv_PendingRequest::endAll();
    } else {
      robot.skipStory();
      robot.until([&] { return robot.sees("You have talked about this already."); });
      robot.wait(300);
      robot.picture("failed");
      robot.tap("OK");
    }
    robot.wait(500);
    EXPECT_FALSE(robot.sees("Take"));
    // Being able to walk shows that the failed talk has left no block on the player's input.
    const kv_Vector3D stood = player().CurPos();
    robot.tapAt({300, 400});
    robot.wait(500);
    EXPECT_NE(player().CurPos(), stood);
  }
  // What came too late is known all the same.
  const CPacket_ADD_NPC_INTERACTION_RES late{0, talk("gerrit_thanks")};
  // No talk waits for this answer, so it takes the mark away but opens no window.
  robot.server.push("veteran", late);
  robot.until([] { return !isMarked("gerrit"); });
  EXPECT_FALSE(robot.sees("Thank you!"));

  talkTo("jasper");
  robot.skipStory();
  accept("Take");
}

TEST_F(Talks, CanBeLeftWhenNoAnswerComesAndLeadOnWhenItComesAfterAll) {
  arrive();
  robot.server.next<CPacket_ADD_NPC_INTERACTION_REQ>().ignore();
  talkTo("gerrit");
  robot.wait(500);
  robot.back();
  robot.wait(1000);
  // A second back about a second after the first is too early to leave. Five seconds later it
  // works, and the answer that comes then still opens the window.
  robot.back();
  robot.wait(300);
  EXPECT_TRUE(TownRobot::seesStory());
  robot.wait(5000);
  robot.back();
  robot.until([] { return !TownRobot::seesStory(); });
  robot.server.push("veteran", CPacket_ADD_NPC_INTERACTION_RES{0, talk("gerrit_thanks")});
  accept("Thank you!");
}

TEST_F(Talks, LeftWithoutAnAnswerDisturbNothingElse) {
  arrive();
  const auto leaveUnanswered = [&](std::string_view name) {
    robot.server.next<CPacket_ADD_NPC_INTERACTION_REQ>().ignore();
    talkTo(name);
    robot.wait(500);
    robot.back();
    robot.wait(6000);
    robot.back();
    robot.until([] { return !TownRobot::seesStory(); });
  };
  leaveUnanswered("gerrit");
  talkTo("jasper");
  robot.wait(500);
  // This ends gerrit's old request while jasper is talking, and must not close his story.
  kv_PendingRequest::endAll();
  robot.wait(500);
  EXPECT_TRUE(TownRobot::seesStory());
  robot.skipStory();
  accept("Take");

  leaveUnanswered("gerrit");
  robot.begin("forest_01");
  // In a mission the late answer stays silent, unlike in the town.
  robot.server.push("veteran", CPacket_ADD_NPC_INTERACTION_RES{0, talk("gerrit_thanks")});
  robot.wait(1000);
  EXPECT_FALSE(robot.sees("Thank you!"));
}

// The sample's talks end without a fade.
TEST_F(Talks, SkippedWhileTheLastPageFadesAreReportedOnce) {
  arrive();
  talkTo("jasper");
  const auto* const row = kv_DataFactory::NpcInterractiveInfo().Get(talk("jasper_gives_worm"));
  const int page = row->m_vecSequence.front().m_nNPC_Dialog_TID;
  PortraitMgr::INST->GetPortrait().SetPortraitEffect(page, EPortraitEffectType::FADEOUTALL, "0.8");
  PortraitMgr::INST->NextPage(page);
  robot.server.log();
  robot.server.next<CPacket_ADD_NPC_INTERACTION_REQ>().ignore();
  robot.until([&] { return robot.sees("A good worm beats a good rod. Here, take one."); });
  robot.wait(500);
  robot.tapAt({500, 300});
  robot.wait(300);
  robot.picture("fades");
  // The tap has started the fade and back skips while it runs, so the end of the story could be
  // reported twice.
  robot.back();
  robot.wait(1500);
  robot.server.settle();
  const std::string asked = robot.server.log();
  const std::size_t first = asked.find("ADD_NPC_INTERACTION_REQ");
  EXPECT_NE(first, std::string::npos);
  // The search starts one past the first find, so a hit here would be a second request.
  EXPECT_EQ(asked.find("ADD_NPC_INTERACTION_REQ", first + 1), std::string::npos);
}

}  // namespace

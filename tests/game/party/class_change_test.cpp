/*
 * Drives the class change screen the way a player would, by taps, and then checks texts, the
 * client's models and the screens that open. The first fixture starts with the screen open, and
 * its tests run from choice to question, request, cut-in and result. Answers that are refused,
 * delayed or lost are arranged at the server before the request is sent. The second fixture plays
 * in a town, where the notice of new classes, the look of the figure and the reconnection can be
 * seen as well.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/characters/class_tables.h"
#include "engine/core_engine.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/party/classes/class_change_cut_screens.h"
#include "game/party/classes/class_change_screen.h"
#include "game/party/classes/class_tile.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "player/status_model.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/login_messages.h"
#include "rules/missions/game_event_helper.h"
#include "server/game/refusals.h"
#include "support/changed_row.h"
#include "support/journeys/account_in_models.h"
#include "support/journeys/new_classes.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/sample_missions.h"
#include "support/stages/item_stage.h"
#include "ui/lists/list_control.h"
#include "world/actors/stat_slots.h"
#include "world/entities/core_entity.h"
#include "world/entities/stats.h"

namespace {

using Id = UIFileCID;

// Reads the client's model and not the server's account, so it tells what the answer has brought
// to the player.
std::string present() { return std::string(ClassCID::names().name(kv_UserDB::UserStatusModel().ClassCID())); }

struct ClassChange : testing::Test {
  // Each test starts with the screen open and no class chosen.
  ClassChange() { open(); }

  void open() {
    kv_UIMgr::INST->ckey_active(Id::ClassChange);
    robot.wait(300);
  }
  ListHand classes() { return {robot, {Id::ClassChange, "list_class"}}; }
  // Takes the name shown in the list, such as "Pikewoman"; the table key of the same class is
  // "pikewoman".
  void choose(const char* name) { classes().tap(name), robot.wait(200); }
  bool canConfirm() { return robot.control({Id::ClassChange, "btn_confirm"}).IsEnable(); }

  // Up to the request, which the server gets with the next turn.
  void ask() {
    // The choice is part of the request, so whatever was chosen before is replaced by the
    // pikewoman.
    choose("Pikewoman");
    robot.tap(Id::ClassChange, "btn_confirm");
    robot.tap("OK");
  }
  // Returns as soon as the cut-in is open, so waits that follow are counted from its beginning.
  void change() {
    ask();
    robot.until([&] { return robot.isOpen(Id::ClassChange_Cut); });
  }

  ItemStage robot;
};

TEST_F(ClassChange, ItsPagesTellOfTheChosenClass) {
  EXPECT_FALSE(canConfirm());
  EXPECT_FALSE(robot.sees("What it takes"));
  robot.picture("first_class");
  choose("Pikewoman");
  EXPECT_TRUE(canConfirm());
  EXPECT_TRUE(robot.sees("What it takes"));
  EXPECT_TRUE(robot.sees("Class level 3"));
  robot.picture("conditions");
  for (const auto& [tab, page] : {std::pair{"btn_tab_basicinfo", "stats"}, {"btn_tab_skillinfo", "skills"}})
    robot.tap(Id::ClassChange, tab), robot.wait(200), robot.picture(page);
  // The skill tab was the last one tapped, and another choice has to leave it open.
  choose("Ruffian");
  EXPECT_TRUE(robot.sees(Id::ClassChange, "group_skillinfo"));
}

TEST_F(ClassChange, AClassThatNobodyChangesIntoHasItsOwnTexts) {
  choose("Pikewoman");
  kv_UIMgr::INST->ckey_deActive(Id::ClassChange);
  // This is a copy: the model learns of the new class through UpdateLevelUp alone. The screen is
  // closed meanwhile and meets the wrestler when it opens again.
  CLoginUserData player = kv_UserDB::UserStatusModel().userData();
  player.m_UserBasicInfo.m_nClass = ClassCID::names().value("wrestler");
  kv_UserDB::UserStatusModel().UpdateLevelUp(player);
  robot.wait(300);
  open();
  robot.picture("no_row");
  EXPECT_EQ(robot.text(Id::ClassChange, "label_desc"), "");
  EXPECT_FALSE(robot.sees("What it takes"));
}

TEST_F(ClassChange, AConditionNamesTheSpotWhereItsEventIsNow) {
  // The screen is open already, but the conditions appear with a choice. Row, event and spots
  // therefore have to be ready before the pikewoman is tapped.
  const ChangedRow pikewoman(kv_DataFactory::PCClassChangeInfo().Get(ClassCID::names().value("pikewoman")));
  pikewoman->m_vecActive_Qualification = {{PCClassActiveQualificationType::Mission, "wolf_moon"}};
  CPacket_GAME_EVENT_NOTIFY events;
  events.m_GameEventDataListVec.push_back(
      {.m_sEventType = GameEventType::SINGLE_MISSION, .m_EventCID = missionNamed("wolf_moon")});
  robot.push(events);
  // Called by hand after the event has arrived, as the spots are worked out from the events that
  // are known by then.
  GameEventHelper::Refresh_GameEventSpot();
  choose("Pikewoman");
  EXPECT_TRUE(robot.sees("Notice board"));
}

TEST_F(ClassChange, AQuestionThatIsNotAnsweredWithYesChangesNothing) {
  choose("Pikewoman");
  for (const bool byBackKey : {false, true}) {
    robot.tap(Id::ClassChange, "btn_confirm");
    robot.wait(300);
    robot.picture("question");
    byBackKey ? robot.back() : robot.tap("Cancel");
    robot.wait(300);
    EXPECT_TRUE(canConfirm());
    // Going to another class and back shows that the list still works, and gives the second round
    // the same start as the first.
    choose("Ruffian"), choose("Pikewoman");
  }
  EXPECT_EQ(present(), "swordsman");
}

TEST_F(ClassChange, TheCutInLeadsToTheResultAndBackToTheClasses) {
  // Gives health and attack as one text, for comparison before and after the change. The tab is
  // tapped only while its button is enabled. If both labels are empty the result is a single
  // space, which is why the first reading is compared with " ".
  const auto stats = [&] {
    const Target tab{Id::ClassChange, "btn_tab_basicinfo"};
    if (robot.control(tab).IsEnable()) robot.tap(tab), robot.wait(200);
    return robot.text(Id::ClassChange, "label_hp") + " " + robot.text(Id::ClassChange, "label_atk");
  };
  choose("Pikewoman");
  const std::string offered = stats();
  EXPECT_NE(offered, " ");
  choose("Swordsman");
  const std::string withSword = stats();
  // Asks for the pikewoman again, although the swordsman was chosen last to read his numbers.
  change();
  // The pictures are taken about 50, 1250 and 2750 ms after the cut-in has opened.
  robot.wait(50);
  robot.picture("cut_begins");
  robot.wait(1200);
  robot.picture("cut_goes_on");
  robot.wait(1500);
  robot.picture("cut_is_complete");
  robot.until([&] { return robot.isOpen(Id::ClassChange_Result); });
  robot.wait(500);
  robot.picture("result");
  robot.tap(Id::ClassChange_Result, "btn_after_class_info_skill");
  robot.wait(300);
  robot.picture("new_skills");
  // The half for the former class keeps its basic page while the other half turns to the skills.
  EXPECT_TRUE(robot.sees(Id::ClassChange_Result, "group_before_class_info_basic"));
  // The back key must leave the result open; its own button closes it.
  robot.back();
  robot.wait(300);
  EXPECT_TRUE(robot.isOpen(Id::ClassChange_Result));
  robot.tap(Id::ClassChange_Result, "btn_close");
  robot.wait(500);
  EXPECT_FALSE(robot.isOpen(Id::ClassChange_Result));
  // The list comes back without a choice, so there is nothing to confirm until a row is tapped.
  EXPECT_FALSE(canConfirm());
  EXPECT_EQ(robot.text(classes().row("Pikewoman", "label_status")), "Now");
  choose("Pikewoman");
  EXPECT_EQ(stats(), offered);
  robot.picture("changed");
  choose("Swordsman");
  EXPECT_EQ(stats(), withSword);  // which is still worn
}

TEST_F(ClassChange, TheResultOpensOnceOrNever) {
  // A copy from before the first change, with which each round is undone.
  const Account swordsman = robot.account();
  // Back leads on to the result, early in the cut-in as well as late. Closing both screens from
  // outside must not bring it up, neither at once nor through something that was still waiting.
  const struct {
    const char* closedBy;
    int afterMs;
    bool opens;
  } cases[] = {{"back", 500, true}, {"back", 3500, true}, {"menu", 500, false}, {"menu", 3500, false}};
  for (const auto& [closedBy, afterMs, opens] : cases) {
    SCOPED_TRACE(closedBy + std::to_string(afterMs));
    change();
    robot.wait(afterMs);
    if (closedBy == std::string("back")) robot.back();
    else
      for (const Id screen : {Id::ClassChange, Id::ClassChange_Cut}) kv_UIMgr::INST->ckey_deActive(screen);
    robot.wait(500);
    EXPECT_EQ(robot.isOpen(Id::ClassChange_Result), opens);
    kv_UIMgr::INST->ckey_deActive(Id::ClassChange);
    // Long enough for a leftover of the cut-in to open the result a second time.
    robot.wait(5000);
    EXPECT_FALSE(robot.isOpen(Id::ClassChange_Result));

    // The server's account and the client's data are both put back. With only one of them
    // restored, the next round would start with two different classes.
    robot.account() = swordsman;
    robot.push(CPacket_PC_CLASS_CHANGE_RES{.m_LoginUserData = swordsman.m_User});
    open();
  }
}

// Whatever has become of the answer, the player's data is the server's, and the class screen can be used again.
TEST_F(ClassChange, ARequestLeavesNoDeafScreenBehind) {
  // The refusal has to be arranged before the request leaves, since it applies to the next one the
  // server gets.
  robot.server.next<CPacket_PC_CLASS_CHANGE_REQ>().refuse<CPacket_PC_CLASS_CHANGE_RES>(CLASS_CLOSED);
  ask();
  robot.until([&] { return robot.sees("This class is not open to you."); });
  EXPECT_FALSE(canConfirm());
  robot.back();
  robot.wait(300);
  EXPECT_EQ(present(), "swordsman");

  robot.server.next<CPacket_PC_CLASS_CHANGE_REQ>().delay(500);
  choose("Ruffian");
  ask();
  // After 100 of the 500 ms the answer is still on its way, so the loading overlay must be up. The
  // screen is then closed under it: the answer must still change the class and remove the overlay,
  // but open no cut-in.
  robot.wait(100);
  EXPECT_TRUE(qd_LoadingBarHelper::NowSemiLoading());
  kv_UIMgr::INST->ckey_deActive(Id::ClassChange);
  robot.until([] { return present() == "pikewoman"; });
  EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading());
  robot.wait(500);
  EXPECT_FALSE(robot.isOpen(Id::ClassChange_Cut));
  open();
  // He is a former class by now and can be chosen like the others.
  choose("Swordsman");
  EXPECT_TRUE(canConfirm());
}

struct ClassChangeInTown : testing::Test {
  void ask(const char* name) {
    ListHand(robot, {Id::ClassChange, "list_class"}).tap(name);
    robot.tap(Id::ClassChange, "btn_confirm");
    robot.tap("OK");
  }
  // Needs a running scene with a player in it, as both are dereferenced unchecked.
  static kv_CoreEntity& figure() { return *kv_RunningScene()->Player(); }
  TownRobot robot{{.phone = true}};  // which reconnects by itself
};

TEST_F(ClassChangeInTown, TheTownTellsOnceOfNewClassesAndShowsTheNewLook) {
  robot.startAtLogin();
  // Must happen between the start and the sign-in: the town tells of classes that have not been
  // seen, and it does so on entering.
  forgetSeenClasses();
  robot.signIn();
  robot.until([&] { return robot.sees("A new class is open to you. Have a look?"); });
  robot.picture("notice");
  robot.tap("OK");
  robot.until([&] { return robot.isOpen(Id::ClassChange); });
  robot.wait(300);
  robot.picture("classes");
  ask("Pikewoman");
  robot.until([&] { return robot.isOpen(Id::ClassChange_Result); });
  robot.tap(Id::ClassChange_Result, "btn_close");
  robot.wait(500);
  robot.back();
  robot.wait(1000);
  robot.picture("new_look");
  EXPECT_EQ(present(), "pikewoman");
  // An empty text means that the server's account and the client's models agree.
  EXPECT_EQ(differencesFromModels(robot.server->world(), robot.server.account("veteran")), "");

  // Leaves the scene and enters the town again in the same session; the notice has been given and
  // must not come back.
  robot.client().LeaveRunning();
  Step_Hometown::SwitchStepToHometown();
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
  robot.wait(500);
  EXPECT_FALSE(robot.sees("A new class is open to you. Have a look?"));
  robot.picture("entered_again");
}

TEST_F(ClassChangeInTown, AChangeWhoseAnswerIsLostIsThereAfterTheReconnection) {
  robot.open(Id::ClassChange);
  // The server carries out the change and the connection breaks before the answer, so the new
  // class can reach the client only through the reconnection.
  robot.server.next<CPacket_PC_CLASS_CHANGE_REQ>().dropAfter();
  ask("Pikewoman");
  // The beginning is awaited first. Waiting just for the end would succeed at once, before the
  // loss has been noticed.
  robot.until([] { return Step_RestoreDisconnecting::DoingRestoreDisconnecting(); });
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  robot.until([] { return !qd_LoadingBarHelper::NowLoading() && !qd_LoadingBarHelper::NowSemiLoading(); });
  EXPECT_EQ(present(), "pikewoman");
  robot.picture("page_after_the_reconnection");
  // Looks at the data behind the rows, since the list was open during the loss: a row marked as
  // current must be that of the class in the model.
  const kv_ListCollection& rows = ListHand(robot, {Id::ClassChange, "list_class"}).control().DataProvider();
  for (int i = 0; i < rows.length(); ++i)
    if (const auto* const row = rows.getItemAt<ClassData>(i); row->current)
      EXPECT_EQ(int(row->clsInfo->m_cidKey), kv_UserDB::UserStatusModel().ClassCID());
  robot.goToRoot();
  // The figure in the scene carries the class among its own stats, so the model being right does
  // not prove this.
  EXPECT_EQ(figure().Stats().GetInt(kv_EStatsBasic::CLASS_TYPE), kv_UserDB::UserStatusModel().ClassCID());
  robot.picture("new_look_after_the_reconnection");
  robot.open(Id::ClassChange);
  ask("Ruffian");
  robot.until([&] { return robot.isOpen(Id::ClassChange_Cut); });
}

}  // namespace

/*
 * Plays guides in the running town and checks what the player sees and may tap meanwhile. A test
 * first writes its steps into the table rows held by GuideRows, then raises a trigger event, and
 * the manager reads the rows and runs their commands. Tests of one step go through begin(), which
 * uses the third row; tests of several steps fill the rows themselves and call trigger(). The
 * outcome is read from the states of the commands, from where taps arrive, and from single pixels
 * of pictures.
 */
#include "base/time/time_helper.h"
#include "data/tables/world/story_tables.h"
#include "engine/mouse.h"
#include "game/menu/navi_handler.h"
#include "game/party/cut_in.h"
#include "game/places/step_core_running.h"
#include "game/story/guide_rows.h"
#include "game/story/guides/commands/arrow.h"
#include "game/story/information_manager.h"
#include "player/items/item_events.h"
#include "player/items/item_model.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "protocol/messages/hometown_messages.h"
#include "protocol/messages/quest_messages.h"
#include "support/journeys/mission_robot.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/popup_ui.h"
#include "ui/screens/screen_part.h"
#include "ui/ui_mgr.h"
#include "world/maps/map.h"

namespace {

using Activate = InformationActivateType;
using Close = InformationCloseSituationType;
using Manager = kv_InformationManager;
using Open = InformationOpenSituationType;
using Type = kv_EInformationCmdType;

// A base of its own, listed before GuideRows, so that the robot is signed in before the rows are
// looked up and outlives them.
struct InTown {
  InTown() { robot.signIn(), robot.goToRoot(); }
  MissionRobot robot{{.isSeen = true}};
};

// The veteran stands in the town, and a guide of one step begins when a test says so.
struct GuideCommands : InTown, GuideRows, testing::Test {
  // Makes the guide open for the trigger "Test", as often as asked. The first and second step are
  // set to wait for an interaction, so a trigger opens the third alone unless a test rewrites
  // them.
  GuideCommands() {
    group->m_vecOpenQualification = {};
    group->m_vecOpenQualification.push_back({InformationGroupOpenType::Trigger, "Test"});
    group->m_Open_RepeatCheck = true;
    third->m_CloseSituation = {.m_eClose_Type = Close::Touch};
    for (auto* other : {&first, &second}) (*other)->m_OpenSituation = {.m_eOpen_Type = Open::Interaction};
    forget("first_journey");
  }
  static void forget(std::string_view guide) {  // as if the player had not seen it
    kv_UserDB::InformationModel().UpdateInfoGroupState(InformationGroupCID::names().value(guide),
                                                       kv_EInformationGroupState::E_NONE);
  }

  // Callers fill in only the commands: the opening type is overwritten with Trigger here. The rows
  // must be complete before trigger(), and the 400 ms at the end let the commands appear before a
  // test looks at them.
  void begin(kv_InformationOpenSituationType situation, int eCloseType = Close::Touch) {
    situation.m_eOpen_Type = Open::Trigger;
    third->m_OpenSituation = std::move(situation);
    third->m_CloseSituation.m_eClose_Type = eCloseType;
    trigger();
    robot.until([] { return isRunning(); });
    robot.wait(400);
  }
  // The default name has to match the qualification set in the constructor; another guide needs
  // its own name.
  static void trigger(const std::string& name = "Test") {
    kv_UserDB::InformationModel().DispatchEventWith(kv_EventType_Information::TRIGGER, name);
  }
  static bool isRunning() { return Manager::RunningInfoGroup() != 0; }
  // The command is asked for by its type and not through a running step, so this also works after
  // the guide has ended; 0 is then expected for what has been taken away.
  static int stateOf(int type) { return Manager::GetInformationCmd(type)->GetCmdState(); }
  bool asksForTap() { return robot.sees(UIFileCID::InformationLayout, "image_cursor"); }
  // Raises a question over a running guide, and checks that the guide outlasts it and that the
  // answer arrives. A longer meanwhileMs shows that the question can still be answered after a
  // while, as with 5000 ms over a movie.
  void askAndAnswer(const std::string& name, int meanwhileMs = 500) {
    bool isAnswered = false;
    kv_DialogCloser::tell("", "Somebody wants to be your friend.", "Fine", [&] { isAnswered = true; });
    robot.wait(meanwhileMs);
    robot.picture(name);
    EXPECT_TRUE(isRunning());
    robot.tap("Fine");
    robot.wait(500);
    EXPECT_TRUE(isAnswered);
  }
  // The wait in front keeps this tap from counting as the second of a double tap with the one
  // before; the wait behind gives the guide time to react.
  void tap(double x, double y) { robot.wait(kv_SecondTap::MOST_MS), robot.tapAt({x, y}), robot.wait(700); }

  // How much of its light a place still has.
  double light(const std::string& name, int x, int y) {
    const auto green = [&](const platform::Bitmap& picture) { return double(picture.pixel(x, y) >> 8 & 0xFF); };
    return green(*robot.picture(name)) / green(*bright);
  }

  // Taken as the fixture is built, when the robot has reached the root and no guide has darkened
  // anything yet.
  const kv_Ref<platform::Bitmap> bright = robot.picture("before");
};

// A text panel in the middle of the screen. With Close::Touch it comes with the cursor that
// asksForTap() looks for.
kv_InformationLayoutType layout(int priority) {
  return {.m_eActivate = Activate::Once,
          .m_nPriority = priority,
          .m_eLayoutType = 2,
          .m_LayoutValue01 = "7110038",
          .m_LayoutValue02 = "The world map shows where the brook comes from.",
          .m_LayoutValue03 = "None",
          .m_eScreen_HAlignment = InformationHAlignmentType::Center,
          .m_eScreen_VAlignment = InformationVAlignmentType::Middle};
}

// With the type Screen the offsets count from the lower right corner, hence the negative numbers
// such as -40, -110. With the type World the tests pass a place on the map instead.
kv_InformationArrowType arrow(int type, int x, int y) {
  return {.m_eActivate = Activate::Once,
          .m_nPriority = 5,
          .m_eArrowType = type,
          .m_eDirectionType = InformationArrowDirectionType::Turn0,
          .m_eScreen_HAlignment = InformationHAlignmentType::Right,
          .m_eScreen_VAlignment = InformationVAlignmentType::Bottom,
          .m_nScreen_OffsetX = x,
          .m_nScreen_OffsetY = y};
}

kv_InformationCommandType use(const std::string& value1 = "", const std::string& value2 = "", int priority = 5) {
  return {.m_eActivate = Activate::Once, .m_nPriority = priority, .m_Value01 = value1, .m_Value02 = value2};
}

// The percentage is the light that remains: 40 leaves a pixel at 0.4 of its brightness. Priority 9
// lets the darkness come before commands of priority 5.
kv_InformationScreenBlackSwitchType darkness(int percent) {
  return {.m_eActivate = Activate::Once, .m_nPriority = 9, .m_eScreenType = percent};
}

TEST_F(GuideCommands, OnlyTheLitControlCanBeTappedInTheDark) {
  begin({.m_SpotlightObject = use("hometown_world"),
         .m_Layout = layout(5),
         .m_Arrow = arrow(InformationArrowType::Screen, -40, -110),
         .m_ScreenBlackSwitch = darkness(40)},
        Close::TouchObject);
  EXPECT_NEAR(light("guide", 600, 520), 0.4, 0.05);  // the meadow
  EXPECT_NEAR(light("guide", 1100, 560), 1, 0.05);   // the button
  EXPECT_FALSE(asksForTap());
  // A control in the dark must neither close the step nor do its own work.
  tap(60, 590);  // "Town"
  EXPECT_TRUE(isRunning());
  EXPECT_FALSE(kv_UIMgr::INST->LastestFullScreenActivated());
  // The one tap has two effects: it closes the step and still reaches the lit button, which opens
  // the world map.
  tap(1074, 590);
  robot.until([] { return kv_UIMgr::INST->ckey_isActivated(UIFileCID::Worldmap); });
  EXPECT_FALSE(isRunning());
  EXPECT_EQ(stateOf(Type::SCREEN_BLACK_SWITCH), 0);

  // Over a full screen each screen is dark by itself, and what the guide shows is not too bright.
  robot.wait(1000);
  // The picture taken in the constructor shows the town, so the map needs one of its own to be
  // compared with.
  const auto map = robot.picture("worldmap");
  begin({.m_Layout = layout(5), .m_ScreenBlackSwitch = darkness(50)});
  EXPECT_NEAR((robot.picture("dark")->pixel(300, 560) >> 8 & 0xFF) / double(map->pixel(300, 560) >> 8 & 0xFF), 0.5,
              0.05);
  EXPECT_TRUE(asksForTap());
  tap(300, 300);
  EXPECT_FALSE(isRunning());
}

// The first tap presses the lit button and so closes its step, which opens the step with the
// panel. The second comes 120 ms later, too soon to be an answer to a text that has just appeared,
// and must leave it standing.
TEST_F(GuideCommands, TheSecondOfADoubleTapIsNotMeantForTheNextStep) {
  first->m_OpenSituation = {.m_eOpen_Type = Open::Trigger, .m_SpotlightObject = use("hometown_world")};
  first->m_CloseSituation = {.m_eClose_Type = Close::TouchObject};
  third->m_OpenSituation = {.m_eOpen_Type = Open::Information, .m_Open_Value1 = "journey_brook", .m_Layout = layout(5)};
  trigger();
  robot.until([] { return stateOf(Type::SPOTLIGHT_OBJECT) == kv_EInformationCmdState::COMPLETED; });
  robot.tapAt({1074, 590}), robot.wait(120), robot.tapAt({1074, 590});
  robot.wait(700);
  EXPECT_TRUE(isRunning() && asksForTap());
  tap(600, 500);
  EXPECT_FALSE(isRunning());
}

TEST_F(GuideCommands, WhoeverTapsQuicklyNeedsTwoTapsAStepAtMost) {
  const auto after = [](const char* step) {
    return kv_InformationOpenSituationType{
        .m_eOpen_Type = Open::Information, .m_Open_Value1 = step, .m_Layout = layout(5)};
  };
  first->m_OpenSituation = {.m_eOpen_Type = Open::Trigger, .m_Layout = layout(5)};
  second->m_OpenSituation = after("journey_brook");
  third->m_OpenSituation = after("journey_equipment");
  for (auto* const step : {&first, &second}) (*step)->m_CloseSituation = {.m_eClose_Type = Close::Touch};
  trigger();
  int taps = 0;
  // Three steps at two taps each give the limit of 6. The bound of 30 ends the loop if the guide
  // swallows every tap, so that the expectation below can report it.
  for (; taps < 30; ++taps) {
    robot.until([] { return !isRunning() || Manager::isWaitingForTouch(); });
    if (!isRunning()) break;
    robot.tapAt({600, 500});
    robot.wait(100);
  }
  EXPECT_LE(taps, 6);
}

TEST_F(GuideCommands, TheIconOfAQuestIsLitByTheQuestsName) {
  // The first value names the quest and the second the screen that holds its icon, as the icons
  // have no fixed names of their own to light.
  begin({.m_SpotlightObject = use("brook_2", "QuestIcon"), .m_ScreenBlackSwitch = darkness(40)}, Close::TouchObject);
  EXPECT_NEAR(light("quest", 24, 16), 1, 0.05);
  EXPECT_NEAR(light("quest", 24, 215), 0.4, 0.05);  // the day's
  tap(50, 30);
  robot.until([&] { return robot.isOpen(UIFileCID::Quest); });
  EXPECT_FALSE(isRunning());
}

TEST_F(GuideCommands, TheNextStepsSpeakOfTheWindowThatALitControlOpens) {
  const auto after = [](const char* step) {
    return kv_InformationOpenSituationType{.m_eOpen_Type = Open::Information, .m_Open_Value1 = step};
  };
  // The chain runs from the quest's icon to a text about the window it opens, and then to a button
  // in that window. Each later step opens on the completion of the one before.
  first->m_OpenSituation = {.m_eOpen_Type = Open::Trigger, .m_SpotlightObject = use("brook_2", "QuestIcon")};
  first->m_CloseSituation = {.m_eClose_Type = Close::TouchObject};
  second->m_OpenSituation = after("journey_brook");
  second->m_OpenSituation.m_Layout = layout(5);
  second->m_CloseSituation = {.m_eClose_Type = Close::Touch};
  third->m_OpenSituation = after("journey_equipment");
  third->m_OpenSituation.m_SpotlightObject = use("btn_quest_accept", "Quest");
  third->m_CloseSituation = {.m_eClose_Type = Close::TouchObject};
  trigger();
  robot.until([] { return stateOf(Type::SPOTLIGHT_OBJECT) == kv_EInformationCmdState::COMPLETED; });
  tap(50, 30);
  // Both have to hold: a panel that came before its window would speak of something the player
  // cannot see.
  robot.until([&] { return robot.isOpen(UIFileCID::Quest) && asksForTap(); });
  EXPECT_GT(robot.picture("text about the window")->pixel(500, 280) & 0xFF, 200U) << "its paper is in full light";
  tap(600, 320);
  robot.until([] { return stateOf(Type::SPOTLIGHT_OBJECT) == kv_EInformationCmdState::COMPLETED; });
  robot.picture("its button");
  // The robot's own tap does not wait as the fixture's does, so the time of a double tap after the
  // previous touch has to pass here.
  robot.wait(kv_SecondTap::MOST_MS);
  robot.tap(UIFileCID::Quest, "btn_quest_accept");
  robot.until([] { return !isRunning(); });
}

TEST_F(GuideCommands, ALitControlThatIsMissingOrGoneLocksNobodyIn) {
  // Both ways of closing are tried with a control that never existed and with one that is lost
  // during the step. In each case a tap anywhere has to end the guide, as there is nothing lit to
  // tap.
  for (const int closeType : {Close::TouchObject, Close::Next}) {
    begin({.m_SpotlightObject = use("no such thing"), .m_ScreenBlackSwitch = darkness(40)}, closeType);
    robot.wait(1000);
    tap(600, 500);
    EXPECT_FALSE(isRunning()) << closeType;
    kv_CoreControl& button = robot.control(TownRobot::naviButton(NaviNodeId::HOME_WORLD));
    const int place = button.local_x();
    // A control can be lost in two ways: it is hidden, or it still counts as visible but lies far
    // outside the screen.
    const std::function<void()> disappears[] = {[&] { button.setVisible(false); }, [&] { button.setLocal_x(5000); }};
    for (const auto& disappear : disappears) {
      begin({.m_SpotlightObject = use("hometown_world"), .m_ScreenBlackSwitch = darkness(40)}, closeType);
      // As long as the button is there, a tap beside it does not count. This shows that the later
      // tap succeeds because the button has gone.
      tap(600, 500);
      EXPECT_TRUE(isRunning()) << closeType;
      disappear();
      tap(600, 500);
      EXPECT_FALSE(isRunning()) << closeType;
      // Both changes are undone whichever was made, since the next round lights the same button.
      button.setVisible(true), button.setLocal_x(place);
    }
  }
}

TEST_F(GuideCommands, TheViewGoesElsewhereAMovieRunsAndTheClockStands) {
  const Step_CoreRunning& town = *Step_CoreRunning::running();
  // Held by value, because the view moves during the guide and has to return to exactly this place
  // afterwards.
  const kv_Vector3D before = town.World()->CurPos();
  begin({.m_Arrow = arrow(InformationArrowType::World, 1500, 900),
         .m_ScreenBlackSwitch = darkness(60),
         .m_ScrollMove = use("1500", "900", 8)});
  robot.until([&] { return town.World()->CurPos().x != before.x && stateOf(Type::ARROW) >= 3; });
  robot.picture("scrolled");
  tap(600, 500);
  EXPECT_FALSE(isRunning());
  robot.wait(100);
  EXPECT_EQ(town.World()->CurPos().x, before.x);

  // The priorities make the clock stop first (5), then the movie start (3) and the view move last
  // (2). The movie has to run to its end although the clock stands.
  begin({.m_PauseSwitch = use(), .m_ScrollMove = use("1500", "900", 2), .m_PlayMovie = use("pvdemo.flv", "", 3)},
        Close::MovieEnd);
  EXPECT_TRUE(qd_TimeHelper::IsPaused());
  robot.wait(700);
  robot.picture("movie");
  robot.until([] { return !isRunning(); });
  EXPECT_FALSE(qd_TimeHelper::IsPaused());

  // Announced beforehand, as the report is part of this case. Without a movie there is no end to
  // wait for, yet the step must still close.
  robot.expect(Trouble::FATAL, "no movie in");
  begin({.m_PlayMovie = use("missing.flv")}, Close::MovieEnd);
  robot.until([] { return !isRunning(); });
}

TEST_F(GuideCommands, WhatIsKeptOnStaysUntilALaterStepChangesIt) {
  // Works on a copy and returns it, so one lambda serves arrows, darkness and plain commands
  // alike.
  const auto keep = [](auto settings) { return settings.m_eActivate = Activate::Keep_On, settings; };
  const auto next = [](const char* before) {
    return kv_InformationOpenSituationType{.m_eOpen_Type = Open::Information, .m_Open_Value1 = before};
  };
  // The first step keeps on an arrow, a darkness and a disabled icon. The second replaces the
  // arrow and the darkness; the third switches the darkness off and mentions neither of the
  // others, which therefore stay until the guide ends.
  first->m_OpenSituation = {.m_eOpen_Type = Open::Trigger,
                            .m_Arrow = keep(arrow(InformationArrowType::World, 1000, 600)),
                            .m_ScreenBlackSwitch = keep(darkness(70)),
                            .m_DisabledUI = keep(use("NoticeIcon"))};
  second->m_OpenSituation = next("journey_brook");
  second->m_OpenSituation.m_Arrow = keep(arrow(InformationArrowType::Screen, -300, -300));
  second->m_OpenSituation.m_ScreenBlackSwitch = keep(darkness(40));
  auto last = next("journey_equipment");
  last.m_Layout = layout(5);
  last.m_ScreenBlackSwitch.m_eActivate = Activate::Off;
  third->m_OpenSituation = last;
  for (auto* row : {&first, &second, &third}) (*row)->m_CloseSituation = {.m_eClose_Type = Close::Touch};
  kv_CoreLayerUI* const notices = kv_UIMgr::INST->ckey_find(UIFileCID::NoticeIcon);
  const auto request = kv_Make<kv_RequestLock>(*notices);  // its answer comes during the guide
  request->begin();
  trigger();
  robot.until([] { return stateOf(Type::SCREEN_BLACK_SWITCH) == kv_EInformationCmdState::COMPLETED; });
  // The end of the request must not give the icon its input back while the guide still holds it
  // disabled.
  request->end();

  EXPECT_NEAR(light("first", 600, 520), 0.7, 0.05);
  tap(600, 520);
  // The new darkness replaces the kept one. Were both drawn, 0.7 times 0.4 would leave only 0.28
  // of the light.
  EXPECT_NEAR(light("second", 600, 520), 0.4, 0.05);  // and no second darkness on the first
  tap(600, 520);
  robot.picture("third");
  EXPECT_EQ(stateOf(Type::ARROW), kv_EInformationCmdState::COMPLETED);
  // Disabled by the first step and still so in the third; the guide's end is what gives the input
  // back.
  EXPECT_FALSE(notices->inputchildren);
  tap(600, 520);
  EXPECT_FALSE(isRunning());
  EXPECT_TRUE(notices->inputchildren);
  EXPECT_NEAR(light("after", 600, 520), 1, 0.05);
}

// Two guides are asked for behind a question whose answer leads to a page.
TEST_F(GuideCommands, ThoseThatWaitComeOneAfterTheOtherAndOverNoOtherPage) {
  const ChangedRow other(kv_DataFactory::InformationGroup().Get(InformationGroupCID::names().value("first_wolves")));
  const auto wolves = step("wolves_ahead");
  forget("first_wolves");
  other->m_vecOpenQualification = {{InformationGroupOpenType::Trigger, "Other"}};
  other->m_OpenPlace = {InformationGroupOpenPlaceType::Hometown_Start};
  wolves->m_OpenSituation = {.m_eOpen_Type = Open::Trigger, .m_Layout = layout(5)};
  third->m_OpenSituation = {.m_eOpen_Type = Open::Trigger, .m_Layout = layout(5)};
  // While the question stands, neither trigger may begin its guide, but both have to be
  // remembered.
  kv_DialogCloser::ask(
      "Set out?", "Yes", [] { NaviHandler::INSTANCE().OnUI_WorldMap(); }, "No");
  robot.wait(300);
  trigger("Other"), robot.wait(50);
  trigger("Test");
  robot.wait(300);
  EXPECT_FALSE(isRunning());
  robot.tap("Yes");
  // The answer has opened the world map, and a guide meant for the town must not begin on top of
  // it; going back to the root releases the first one.
  robot.wait(1000);
  robot.picture("page");
  EXPECT_FALSE(isRunning());
  robot.goToRoot();
  // "Other" was triggered first but is expected second, so the order of the triggers is not what
  // decides.
  for (const int guide : {groupId(), int(other->m_cidKey)}) {
    robot.until([=] { return Manager::RunningInfoGroup() == guide; });
    robot.until([&] { return asksForTap(); });
    tap(600, 500);
  }
  robot.until([] { return !isRunning(); });
}

TEST_F(GuideCommands, AQuestionThatComesMeanwhileIsAnsweredFirst) {
  begin({.m_Layout = layout(5), .m_ScreenBlackSwitch = darkness(60)});
  askAndAnswer("question");
  EXPECT_TRUE(asksForTap());
  tap(600, 500);
  EXPECT_FALSE(isRunning());

  // A step may do without a panel.
  begin({.m_SpotlightObject = use("hometown_world"), .m_ScreenBlackSwitch = darkness(60)}, Close::TouchObject);
  // Without a panel there is nothing that asks for a tap, so only the running guide and the lit
  // button, tapped next, show that the step has survived the question.
  askAndAnswer("question without a panel");
  EXPECT_TRUE(isRunning());
  tap(1074, 590);
  EXPECT_FALSE(isRunning());
  robot.until([&] { return robot.isOpen(UIFileCID::Worldmap); });
  robot.goToRoot();

  // A movie would hide it.
  begin({.m_PlayMovie = use("pvdemo.flv")}, Close::MovieEnd);
  // The long wait leaves the question standing over the movie before it is answered; afterwards
  // the guide still has to reach its end.
  askAndAnswer("question during a movie", 5000);
  robot.until([] { return !isRunning(); });
}

TEST_F(GuideCommands, SoIsAWindowThatComesByItselfAlsoWhileTheClockStands) {
  begin({.m_Layout = layout(5), .m_PauseSwitch = use(), .m_ScreenBlackSwitch = darkness(60)});
  // The window is opened by the server and not by the player. It has to appear, take its tap and
  // close although the guide has stopped the clock, and the panel must ask again afterwards.
  robot.server.push("veteran", CPacket_HOMETOWN_LEVELUP_NOTIFY{3});
  robot.until([&] { return robot.isOpen(UIFileCID::HomeTownLevelUp); });
  robot.wait(500);
  robot.picture("level");
  robot.tap(UIFileCID::HomeTownLevelUp, "Button");
  robot.until([&] { return !robot.isOpen(UIFileCID::HomeTownLevelUp); });
  EXPECT_TRUE(isRunning() && asksForTap());
  tap(600, 500);
  EXPECT_FALSE(isRunning());
}

// What opens it also opens a window.
TEST_F(GuideCommands, ThatFollowOnAQuestComeAfterItsReward) {
  const int quest = QuestCID::names().value("feast_guests");
  group->m_vecOpenQualification = {{InformationGroupOpenType::QuestClear_CID, "feast_guests"}};
  third->m_OpenSituation = {.m_eOpen_Type = Open::Hometown, .m_Layout = layout(5), .m_ScreenBlackSwitch = darkness(60)};
  // One reply both opens the reward window and fulfils the qualification of the guide. The guide
  // has to hold back until the reward has been taken.
  robot.server.push("veteran", CPacket_COMPLETE_QUEST_RES{0, quest});
  robot.until([&] { return robot.isOpen(UIFileCID::QuestReward); });
  robot.wait(1000);
  robot.picture("reward");
  EXPECT_FALSE(isRunning());
  robot.tap(UIFileCID::QuestReward, "btn_quest_reward_get");
  robot.until([&] { return asksForTap(); });
  tap(600, 500);

  // So does a step.
  group->m_vecOpenQualification = {{InformationGroupOpenType::Trigger, "Test"}};
  third->m_OpenSituation = {.m_eOpen_Type = Open::QuestDone, .m_Layout = layout(5)};
  trigger();
  // Here the guide is running already and only its step waits for the quest, so the state of the
  // panel is checked and not isRunning().
  robot.until([] { return isRunning(); });
  robot.server.push("veteran", CPacket_COMPLETE_QUEST_RES{0, QuestCID::names().value("feast_garland")});
  robot.until([&] { return robot.isOpen(UIFileCID::QuestReward); });
  robot.wait(1000);
  EXPECT_EQ(stateOf(Type::INFO_LAYOUT), 0);
  robot.tap(UIFileCID::QuestReward, "btn_quest_reward_get");
  robot.until([&] { return asksForTap(); });
  tap(600, 500);
  EXPECT_FALSE(isRunning());
}

// What a step has kept on is no question: the player goes on meanwhile.
TEST_F(GuideCommands, OneThatWaitsForSomethingWantsNoAnswer) {
  // Darkness and pause are kept on by a step that closes at once. The guide then runs without
  // showing a question until the warehouse changes, and must not block the player or other
  // effects.
  auto dark = darkness(60);
  auto pause = use();
  dark.m_eActivate = pause.m_eActivate = Activate::Keep_On;
  first->m_OpenSituation = {.m_eOpen_Type = Open::Trigger, .m_PauseSwitch = pause, .m_ScreenBlackSwitch = dark};
  first->m_CloseSituation = {.m_eClose_Type = Close::AtOnce};
  third->m_OpenSituation = {.m_eOpen_Type = Open::Warehouse, .m_Layout = layout(5)};
  trigger();
  robot.wait(1000);
  EXPECT_TRUE(isRunning() && qd_TimeHelper::IsPaused());
  // The chat opens although a guide is running and the clock stands, since no step wants an answer
  // now.
  robot.key(192);
  robot.until([&] { return robot.isOpen(UIFileCID::ChattingInput); });
  robot.key(192);

  const auto show =
      kv_UIMgr::INST->CreateUI_Immediately<Popup_UI>("media/ui/bin/test/cut_in.ui.xml", UILayerGroup::TOP);
  const auto cut = kv_Make<CutIn>(*show);
  // Starts the same effect in two situations and expects it to end by itself within 4000 ms. It
  // would stay on the screen if it depended on the clock that the guide has stopped.
  const auto train = [&](const std::string& name) {
    cut->start({.ms = 500, .mark = "img_success", .effects = {6103, 6104, 6105}});
    kv_UIMgr::INST->Active(show->GetID());
    robot.wait(1000);
    robot.picture(name);
    robot.until([&] { return !show->IsActivated(); }, 4000);
  };
  train("between two steps");
  // This event is what the third step waits for; it brings the panel without any tap.
  kv_UserDB::ItemModel().DispatchEventWith(kv_EventType_Item::UPDATE_WAREHOUSE);
  robot.until([&] { return asksForTap(); });
  train("during a step, which waits itself");
  tap(600, 500);
  EXPECT_FALSE(isRunning());
}

TEST_F(GuideCommands, AStepWaitsForTheSceneThatComesWithItsScreen) {
  const ChangedRow scene(kv_DataFactory::StorySceneInfo().Get(StorySceneCID::names().value("at_the_bog")));
  // The same screen now starts a scene and fulfils the step's situation, so the two compete. The
  // scene goes first, and the panel follows once it has been skipped.
  scene->m_OpenPlace = {StorySceneOpenPlaceType::UI_Start, "Worldmap"};
  third->m_OpenSituation = {.m_eOpen_Type = Open::ScreenOn, .m_Open_Value1 = "Worldmap", .m_Layout = layout(5)};
  auto pause = use();
  pause.m_eActivate = Activate::Keep_On;
  first->m_OpenSituation = {.m_eOpen_Type = Open::Trigger, .m_PauseSwitch = pause};
  first->m_CloseSituation = {.m_eClose_Type = Close::AtOnce};
  trigger();
  robot.wait(300);
  NaviHandler::INSTANCE().OnUI_WorldMap();
  robot.until(TownRobot::seesStory);
  robot.wait(1000);
  EXPECT_TRUE(isRunning() && stateOf(Type::INFO_LAYOUT) == 0);
  EXPECT_FALSE(qd_TimeHelper::IsPaused());  // or the scene would stand still
  robot.skipStory();
  robot.until([&] { return asksForTap(); });
  // The pause was only lifted for the scene: the first step has kept it on, so it has to be in
  // force again.
  EXPECT_TRUE(qd_TimeHelper::IsPaused());
}

// The popup that says so lies below the guide.
TEST_F(GuideCommands, ALostConnectionIsToldInFullLight) {
  begin({.m_SpotlightObject = use("hometown_world"), .m_PauseSwitch = use(), .m_ScreenBlackSwitch = darkness(40)},
        Close::TouchObject);
  robot.server.dropAll();
  robot.until(kv_UIMgr::_existApplicationExit);
  robot.wait(500);
  // The lowest byte of a pixel of the popup; under the guide's 40 percent it could reach 102 at
  // most, so more than 200 proves that the darkness has gone.
  EXPECT_GT(robot.picture("lost")->pixel(568, 220) & 0xFF, 200U);  // its paper
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

// The sample's own guide in the wood.
TEST_F(GuideCommands, WolvesAreShownWhileTheMissionWaits) {
  forget("first_wolves");
  robot.begin("forest_01");
  robot.until([] { return stateOf(Type::INFO_LAYOUT) == kv_EInformationCmdState::COMPLETED; });
  robot.picture("wolves");
  EXPECT_TRUE(qd_TimeHelper::IsPaused());
  robot.tapAt({600, 200});
  robot.until([] { return !isRunning(); });
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
  // The panel has to vanish within a second, or it would cover the fight that now goes on.
  robot.until([&] { return !robot.sees("Wolves ahead"); }, 1000);
  robot.picture("fight");
}

// For people: an arrow in each direction.
TEST_F(GuideCommands, ArrowsPointEachWay) {
  std::vector<kv_Ref<kv_InformationCmd_Arrow>> arrows;
  for (int direction = 1; direction <= 8; ++direction) {
    auto settings = arrow(InformationArrowType::Screen, direction * 100, 300);
    settings.m_eDirectionType = direction;
    settings.m_eScreen_HAlignment = InformationHAlignmentType::Left;
    settings.m_eScreen_VAlignment = InformationVAlignmentType::Top;
    // InitCmd reads the row of this step, so the settings have to be written before each command
    // is initialised. All eight share the one row in turn, each 100 further to the right than the
    // last.
    third->m_OpenSituation.m_Arrow = settings;
    arrows.push_back(kv_Make<kv_InformationCmd_Arrow>(nullptr));
    arrows.back()->InitCmd(id("journey_world"));
    EXPECT_TRUE(arrows.back()->Begin());
  }
  robot.wait(300);
  robot.picture("arrows");
  // These commands were made without a manager, so nobody else takes them off the screen.
  for (const auto& one : arrows) one->dispose();
}

// Whatever a guide has done to the game goes with it.
TEST_F(GuideCommands, AChangeOfPlaceInTheMiddleLeavesNothingBehind) {
  // Bound to the town, so entering a mission has to end it, together with its pause, darkness,
  // movie and moved view.
  group->m_OpenPlace = {.m_eOpenPlaceType = InformationGroupOpenPlaceType::Hometown_Start};
  kv_InformationOpenSituationType everything = {.m_SpotlightObject = use("hometown_world"),
                                                .m_Layout = layout(5),
                                                .m_Arrow = arrow(InformationArrowType::World, 900, 700),
                                                .m_PauseSwitch = use(),
                                                .m_ScreenBlackSwitch = darkness(40),
                                                .m_ScrollMove = use("900", "700"),
                                                .m_PlayMovie = use("pvdemo.flv"),
                                                .m_DisabledUI = use("ChattingMain")};
  begin(everything);
  robot.picture("everything");
  robot.begin("forest_01");
  EXPECT_FALSE(isRunning());
  EXPECT_FALSE(qd_TimeHelper::IsPaused());
  EXPECT_EQ(stateOf(Type::SCREEN_BLACK_SWITCH), 0);

  // This one goes on in the next place, and is as dark there.
  group->m_OpenPlace = {};
  // The settings that are left go through a second guide, begun inside the mission. Without a
  // place it has to outlast the way home and light the button there.
  everything.m_PauseSwitch = {}, everything.m_PlayMovie = {};
  begin(everything, Close::TouchObject);
  robot.picture("mission");
  robot.goHome();
  EXPECT_TRUE(isRunning());
  EXPECT_NEAR(light("home", 60, 470), 0.4, 0.05);  // "Build"
  // The panel's paper is brighter than the ground that was here before, hence a ratio above 1 in
  // spite of the darkness.
  EXPECT_GT(light("home", 600, 410), 1);           // the panel
  tap(1074, 590);
  EXPECT_FALSE(isRunning());
  robot.until([] { return kv_UIMgr::INST->ckey_isActivated(UIFileCID::Worldmap); });
}

}  // namespace

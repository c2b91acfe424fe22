/*
 * Checks the decisions of the guide manager apart from what guides look like. The manager is built
 * with commands that only note when they begin and end, events are raised as the game would raise
 * them, and the notes collected in one shared string are compared with the expected order. A test
 * changes the rows first and then calls arrive(), which lets the guide begin. The last two tests
 * use a real mission and a real login, where the fight, the news and the connection decide.
 */
#include <fmt/format.h>

#include "engine/core_engine.h"
#include "engine/empty_scene.h"
#include "engine/mouse.h"
#include "engine/vars.h"
#include "game/fillers/buffs/expire_coupon_popup.h"
#include "game/story/guide_rows.h"
#include "game/story/guides/information_cmd.h"
#include "game/story/information_manager.h"
#include "player/progress/information_model.h"
#include "player/progress/mission_events.h"
#include "player/progress/quest_manager.h"
#include "player/status_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "support/journeys/mission_robot.h"
#include "support/journeys/web_view_hand.h"
#include "ui/ui_mgr.h"

namespace {

using Close = InformationCloseSituationType;
using Cmd = kv_EInformationCmdType;
using Event = kv_EventType_Information;
using Manager = kv_InformationManager;
using Open = InformationOpenSituationType;
using Place = InformationGroupOpenPlaceType;
using Qualification = InformationGroupOpenType;

std::string seen;  // what the commands have been told: "+3 " begins the third, "-3 " ends it

// Is shown at once, and says what becomes of it.
class NotedCmd final : public kv_InformationCmdBase {
 public:
  NotedCmd(int type, kv_EventDispatcher* events) : kv_InformationCmdBase(events), m_type(type) {}
  int CmdType() const override { return m_type; }
  int DelayMS() const override { return m_type == delayed ? 300 : 0; }
  // A command set as missing fails here without leaving a note. The others count as shown at once,
  // so a test need not wait for an animation.
  bool Begin() override {
    if (m_type == missing) return false;
    seen += fmt::format("+{} ", m_type);
    kv_InformationCmdBase::Begin();
    SetCmdState(kv_EInformationCmdState::SHOWN);
    return true;
  }
  // The state has to be read before the base class ends the command. One that never began is also
  // told to end, and leaves no note.
  void End() override {
    if (GetCmdState() != kv_EInformationCmdState::IDLE) seen += fmt::format("-{} ", m_type);
    kv_InformationCmdBase::End();
  }
  // The darkness keeps a press to itself while the other commands pass it on, which the test with
  // the scene below relies on.
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override {
    return m_type == Cmd::SCREEN_BLACK_SWITCH ? kv_ReturnCodeType::E_FAILED_BREAK
                                              : kv_ReturnCodeType::E_FAILED_CONTINUE;
  }

  // Types of command, with 0 for none. They are shared by all commands, so the fixture resets them
  // before each test.
  static inline int missing = 0, delayed = 0;

 private:
  const int m_type;
};

kv_Ref<kv_InformationCmdBase> makeNoted(int type, kv_EventDispatcher& events) {
  return kv_Make<NotedCmd>(type, &events);
}

// Stands below the guides, and counts the presses that get through.
struct Below final : kv_EmptyScene {
  Below() { setVisible(false); }  // or a guide would wait for its end
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) override {
    // Adds 1 for a fresh press and 0 for other mouse events, such as a button that is held.
    presses += mouse.IsKeyDownOnce(kv_MouseType::LBUTTON);
    return kv_ReturnCodeType::S_OK_BREAK;
  }
  int EPriority() const override { return 7000; }
  int presses = 0;
};

// Each step opens for its trigger and closes on a touch.
struct Rows : GuideRows {
  Rows() {
    group->m_vecOpenQualification = {};
    for (auto* step : {&first, &second, &third}) {
      (*step)->m_OpenSituation = {.m_eOpen_Type = Open::Trigger};
      (*step)->m_CloseSituation = {.m_eClose_Type = Close::Touch};
    }
  }
};

struct WithClient {  // whose tables the rows belong to
  OnlineRobot robot;
};

bool isRunning() { return Manager::RunningInfoGroup() != 0; }
// Empties the notes as it returns them, so each expectation covers only what has happened since
// the last one.
std::string take() { return std::exchange(seen, {}); }

// The veteran has logged in and seen no guide yet. No scene runs: the places are only told.
struct Guides : WithClient, Rows, testing::Test {
  Guides() {
    // The client has already made a manager with the game's own commands. It has to go before the
    // noting one takes its place.
    kv_SafeDispose(Manager::INST);
    manager = kv_Make<Manager>(makeNoted);
    seen.clear();
    NotedCmd::missing = NotedCmd::delayed = 0;
    group->m_OpenPlace = {.m_eOpenPlaceType = Place::Hometown_Start};
    first->m_OpenSituation.m_eOpen_Type = Open::Hometown;
    // The first step opens on arrival, while the other two wait for their own names, so a guide
    // stops after its first step until a test goes on.
    second->m_OpenSituation.m_Open_Value1 = "second", third->m_OpenSituation.m_Open_Value1 = "third";
    // The empty list is the server's answer that no guide has been seen; without it the model
    // would not know.
    model().RecvInitInformationGroup({});
    robot.step();
  }
  // Disposed here because the bases, which hold the rows and the client, are destroyed after this
  // body.
  ~Guides() override { manager->dispose(); }

  static kv_InformationModel& model() { return kv_UserDB::InformationModel(); }
  template <class... P>
  void raise(const kv_EventType<P...>& type, std::type_identity_t<P>... payload) {
    model().DispatchEventWith(type, payload...);
    robot.step();
  }
  void trigger(const std::string& name) { raise(Event::TRIGGER, name); }
  void arrive() { raise(kv_EventType_Hometown::BEGIN_HOMETOWN), robot.wait(100); }
  void leave() { raise(kv_EventType_Hometown::END_HOMETOWN); }
  // Waits out the time of a double tap, so that two touches in a row count as two.
  void touch() { robot.wait(kv_SecondTap::MOST_MS), robot.tapAt({500, 300}), robot.wait(100); }

  kv_Ref<Manager> manager;
};

TEST_F(Guides, OneBeginsWhenAllThatItAsksForHolds) {
  const struct {
    int type;
    std::string value;
    bool begins;
    // By default the trigger only makes the manager look again. It matches no qualification, so
    // the row's own value decides; only the last row asks for the name that is raised.
    std::string trigger = "Other";
  } cases[] = {
      {Qualification::None, "", true},
      {Qualification::Hometown_Rank, "99", true},
      {Qualification::Level, "8", true},
      {Qualification::Level, "9", false},
      {Qualification::Level, "hero", true},
      {Qualification::Cash, "200 coins", true},
      {Qualification::Cash, "201", false},
      {Qualification::Cash, "many", true},
      {Qualification::Brem, "5001", false},
      {Qualification::FriendPoint, "120", true},
      {Qualification::Quest_CID, "brook_2", true},
      {Qualification::Quest_CID, "brook_1", false},
      {Qualification::QuestClear_CID, "brook_1", true},
      {Qualification::QuestClear_CID, "nonsense", false},
      {Qualification::Item_CID, "wolf_fang", true},
      {Qualification::Item_CID, "copper_ring", false},  // it is worn
      {Qualification::Item_CID, "nonsense", false},
      {Qualification::Achievement_CID, "wolf_friend", true},
      {Qualification::AchievementClear_CID, "wolf_friend", false},
      {Qualification::AchievementClear_CID, "first_steps", true},
      {Qualification::Mission_Clear, "forest_01", true},
      {Qualification::Mission_Clear, "old_bridge", false},
      {Qualification::Mission_CID, "forest_01", false},  // the player is in none
      {Qualification::InformationGroup_CID, "first_journey", false},
      {Qualification::Trigger, "Craft", false},
      {Qualification::Trigger, "Craft", true, "Craft"},
  };
  arrive();
  for (const auto& one : cases) {
    Manager::ForceStopRunning();
    // The blank entry in front must not stand in the way. For numbers the cases expect the leading
    // digits to count, so "200 coins" holds where "201" does not, and a text without digits asks
    // for nothing.
    group->m_vecOpenQualification = {{}, {one.type, one.value}};
    trigger(one.trigger);
    EXPECT_EQ(isRunning(), one.begins) << one.type << " " << one.value;
  }
}

TEST_F(Guides, ItStaysWithItsPlaceAndScreen) {
  constexpr UIFileCID SCREEN = UIFileCID::ExpiredServices;
  // Place and screen have to hold together: arriving is not enough until the screen is open, and
  // losing the screen ends the guide.
  group->m_OpenPlace = {Place::Hometown_Start, SCREEN};
  arrive();
  EXPECT_FALSE(isRunning());
  kv_UIMgr::INST->ckey_active(SCREEN);
  robot.step();
  EXPECT_TRUE(isRunning());
  kv_UIMgr::INST->ckey_force_sleep(SCREEN);  // gone when the news of it comes
  robot.step();
  EXPECT_FALSE(isRunning() || Manager::IsRunningUI(SCREEN));

  group->m_OpenPlace = {Place::Hometown_Start};
  kv_Vars::Disabled_Information = true;
  arrive();
  EXPECT_FALSE(isRunning());
  kv_Vars::Disabled_Information = false;
  // Three things hold the guide back in turn: the setting, an open popup and a visible scene. The
  // scene enters before the popup closes, so there is no gap in which the guide could begin.
  ExpireCouponBuffPopupHelper::OpenPopup();
  arrive();
  EXPECT_FALSE(isRunning());
  const auto story = kv_Make<Below>();
  story->setVisible(true);
  kv_EngineINST->Enter(story, true);
  ExpireCouponBuffPopupHelper::ClosePopup();
  robot.wait(500);
  EXPECT_FALSE(isRunning());
  kv_EngineINST->Leave(story.get());
  robot.wait(200);
  EXPECT_TRUE(isRunning() && model().CheckGroupState(groupId(), kv_EInformationGroupState::E_OPEN));
  // A guide broken off by leaving goes back from open to unseen, so it can be shown again.
  leave();
  EXPECT_TRUE(!isRunning() && model().CheckGroupState(groupId(), kv_EInformationGroupState::E_NONE));
}

// What it waits for may hold when the guide begins, or come later. A name that differs is no reason.
TEST_F(Guides, AStepOpensForItsSituation) {
  constexpr UIFileCID SCREEN = UIFileCID::ExpiredServices;
  using Quest = kv_EventType_Quest;
  const auto mission = [](std::string_view name) { return MissionCID::names().value(name); };
  const auto quest = [](std::string_view name) { return QuestCID::names().value(name); };
  // "other" is an event that comes close but must not open the step, such as a quest completed
  // with -1 or a teleport with 1 in place of 2; "comes" is the right one. The order matters: the
  // cases about the screen use the one that an earlier case has opened.
  const struct {
    kv_InformationOpenSituationType situation;
    std::function<void()> other, comes;  // neither: it holds at once
  } cases[] = {
      {{Open::Hometown}},
      {{Open::QuestOpen, "wolves_again"}},
      {{Open::QuestDone, "brook_1"}},
      {{Open::Warehouse, "wolf_fang"}},
      {{Open::Information, "journey_world"},
       [&] { raise(Event::COMPLETE_INFORMATION, id("journey_brook")); },
       [&] { raise(Event::COMPLETE_INFORMATION, id("journey_world")); }},
      {{Open::QuestDone, "brook_2"},
       [&] { raise(Quest::COMPLETE_QUEST, quest("brook_2"), -1); },
       [&] { raise(Quest::COMPLETE_QUEST, quest("brook_2"), 0); }},
      {{Open::Teleport, "forest_01", "2"},
       [&] { raise(kv_EventType_Mission::TELEPORT, mission("forest_01"), 1); },
       [&] { raise(kv_EventType_Mission::TELEPORT, mission("forest_01"), 2); }},
      {{Open::Trigger}, [&] { raise(Event::TOUCH_ANYWHERE); }, [&] { trigger("any"); }},
      {{Open::ScreenOn, "ExpiredServices"}, [&] { trigger("any"); }, [&] { kv_UIMgr::INST->ckey_active(SCREEN); }},
      {{Open::ScreenOn, "ExpiredServices"}},  // it is open now
      {{Open::Button, "btn_link"}, [&] { robot.tap(SCREEN, "btn_quit"); }, [&] { robot.tap(SCREEN, "btn_link"); }},
      {{Open::ScreenOff, "ExpiredServices"},
       [&] { raise(Event::TOUCH_ANYWHERE); },
       [&] { kv_UIMgr::INST->ckey_deActive(SCREEN); }},
  };
  arrive();
  for (const auto& one : cases) {
    Manager::ForceStopRunning();
    take();
    first->m_OpenSituation = one.situation;
    // A single pause is enough to show the opening, as "+4 " in the notes.
    first->m_OpenSituation.m_PauseSwitch = {InformationActivateType::Once};
    SCOPED_TRACE(one.situation.m_eOpen_Type);
    // An unrelated event, raised so that the stopped guide is considered again without a new
    // arrival.
    raise(kv_EventType_UserStatus::LEVEL_UP);
    robot.wait(100);
    EXPECT_EQ(take(), one.comes ? "" : "+4 ");
    if (!one.comes) continue;
    one.other(), robot.wait(100);
    EXPECT_EQ(take(), "");
    one.comes(), robot.wait(100);
    EXPECT_EQ(take(), "+4 ");
  }
}

TEST_F(Guides, StepsComeByTheirIdsAndCommandsByTheirPriorities) {
  first->m_OpenSituation.m_ScreenBlackSwitch = {InformationActivateType::Keep_On, 9};
  first->m_OpenSituation.m_Layout = {InformationActivateType::Once, 5};
  first->m_OpenSituation.m_Layout.m_eLayoutType = InformationLayoutType::Layout02;
  first->m_OpenSituation.m_PauseSwitch = {InformationActivateType::Once, 5};
  first->m_OpenSituation.m_Arrow = {InformationActivateType::Once, 7};  // of no type
  second->m_OpenSituation.m_PauseSwitch = {InformationActivateType::Once};
  third->m_OpenSituation.m_ScreenBlackSwitch = {InformationActivateType::Once};
  third->m_CloseSituation = {Close::AtOnce, 200};
  arrive();
  // Priority 9 comes first; the arrow without a type is passed over in spite of its 7; of the two
  // with 5 the pause comes before the panel.
  EXPECT_EQ(take(), "+5 +4 +2 ");
  // Raised in the wrong order and while the first step is still open. Both have to be remembered,
  // and the second step still comes before the third.
  trigger("third"), trigger("second");
  touch();
  // Commands end in the reverse of their order. The darkness is kept on, so no "-5 " appears here.
  EXPECT_EQ(take(), "-2 -4 +4 ");
  touch();
  EXPECT_EQ(take(), "-4 +5 ");
  robot.wait(400);
  EXPECT_EQ(take(), "-5 ");
}

// The first touch comes before the 500 ms of the closing delay have passed and is lost, not stored
// for later; the step needs another one.
TEST_F(Guides, ATouchCountsOnceTheDelayHasPassed) {
  first->m_OpenSituation.m_PauseSwitch = {InformationActivateType::Once};
  first->m_CloseSituation.m_nDelayms = 500;
  arrive();
  touch();
  EXPECT_EQ(take(), "+4 ");
  robot.wait(500);
  touch();
  EXPECT_EQ(take(), "-4 ");
}

TEST_F(Guides, AMovieThatEndsEarlyWaitsForWhatIsStillToBeShown) {
  first->m_OpenSituation.m_PlayMovie = {InformationActivateType::Keep_On, 9, 0, "brook.flv"};
  first->m_OpenSituation.m_DisabledUI = {InformationActivateType::Once, 5, 0, "Worldmap"};
  first->m_CloseSituation.m_eClose_Type = Close::MovieEnd;
  // This command is to appear after 300 ms, but the movie ends at once. The step must stay until
  // "+8 " has come, and then ends only that one, as the movie is kept on.
  NotedCmd::delayed = Cmd::DISABLED_UI;
  arrive();
  raise(Event::MOVIE_END);
  robot.wait(600);
  EXPECT_EQ(take(), "+6 +8 -8 ");
}

TEST_F(Guides, OneThatEndsMidwayLeavesNothingAndBeginsAnew) {
  first->m_OpenSituation.m_PauseSwitch = {InformationActivateType::Once};
  second->m_OpenSituation.m_ScreenBlackSwitch = {InformationActivateType::Keep_On, 9};
  second->m_OpenSituation.m_DisabledUI = {InformationActivateType::Once, 5, 0, "Worldmap"};
  NotedCmd::delayed = Cmd::DISABLED_UI;
  arrive(), touch();
  trigger("second"), trigger("third");
  // Shorter than the delay of 300 ms, so the guide is broken off while one command is still to
  // come. The long wait after leaving shows that it never appears.
  robot.wait(100);
  EXPECT_EQ(take(), "+4 -4 +5 ");
  leave();
  robot.wait(1000);
  EXPECT_EQ(take(), "-5 ");
  arrive();
  EXPECT_EQ(take(), "+4 ");

  touch();
  Manager::ForceStopRunning();  // as a reconnect does
  EXPECT_FALSE(isRunning());
  // No new arrival is needed: the manager still knows the place, and any event makes it start the
  // guide over.
  trigger("any");
  robot.wait(100);
  EXPECT_EQ(take(), "-4 +4 ");  // from its first step: the player is still in the town
}

TEST_F(Guides, NoStepLocksThePlayerIn) {
  const auto below = kv_Make<Below>();
  kv_EngineINST->Enter(below);
  NotedCmd::missing = Cmd::SPOTLIGHT_OBJECT;
  first->m_OpenSituation.m_ScreenBlackSwitch = {InformationActivateType::Keep_On, 9};
  first->m_OpenSituation.m_SpotlightObject = {InformationActivateType::Once, 7, 0, "nothing"};
  // None of these ways of closing can be fulfilled here: the lit object is missing, no movie runs,
  // and 0 and -1 are no known ways. A plain touch has to close the step in each case.
  for (const int close : {int(Close::TouchObject), int(Close::MovieEnd), int(Close::Next), 0, -1}) {
    first->m_CloseSituation.m_eClose_Type = close;
    arrive();
    touch();
    // The darkness has kept the press that closed the step from the scene below.
    EXPECT_EQ(below->presses, 0) << close;
    EXPECT_TRUE(model().CheckInformationState(id("journey_brook"), kv_EInformationState::E_COMPLETE)) << close;
    touch();  // whatever the next step waits for, the player may have to do it
    // The darkness is still kept on, but no step is open now, so the press passes through. The
    // counter is cleared for the next round.
    EXPECT_EQ(std::exchange(below->presses, 0), 1) << close;
    leave();
  }
  kv_EngineINST->Leave(below.get());
}

TEST_F(Guides, TheServerHearsOfItAndNoFaultKeepsItRunning) {
  using Request = CPacket_INFORMATION_COMPLETE_REQ;
  // Completing the first step completes the whole guide, so the other two need not be opened.
  group->m_cidCloseQualification = id("journey_brook");
  first->m_OpenSituation.m_PauseSwitch = {InformationActivateType::Once};
  // Plays the guide once and tells whether it is over and recorded as complete. Both are needed,
  // so false can also mean that it ended without a record.
  const auto finish = [&] {
    model().RecvInitInformationGroup({});
    arrive();
    EXPECT_TRUE(isRunning());
    touch();
    robot.wait(300);
    return model().CheckGroupState(groupId(), kv_EInformationGroupState::E_COMPLETE) && !isRunning();
  };
  robot.account().m_vecSeenGuide = {};
  EXPECT_TRUE(finish());
  EXPECT_EQ(robot.account().m_vecSeenGuide.size(), 1U);

  // The refusal must not bring the guide back: for the player it is over all the same.
  robot.server.next<Request>().refuse<CPacket_INFORMATION_COMPLETE_RES>(-1);
  EXPECT_TRUE(finish());

  // A guide that may repeat ends too, but returns to unseen instead of complete, so finish() is
  // false here without a failure.
  group->m_Open_RepeatCheck = true;
  EXPECT_FALSE(finish());
  EXPECT_TRUE(!isRunning() && model().CheckGroupState(groupId(), kv_EInformationGroupState::E_NONE));
  group->m_Open_RepeatCheck = false;

  // With no answer the guide stays in its last state and waits. News about some other guide must
  // not release it, while the loss of the connection does.
  robot.server.next<Request>().ignore();
  EXPECT_FALSE(finish());
  model().UpdateInfoGroupState(4711, kv_EInformationGroupState::E_COMPLETE);
  robot.step();
  EXPECT_TRUE(isRunning());
  kv_NetworkUtil::PhysicalSocket().Close();
  robot.wait(100);
  EXPECT_FALSE(isRunning());
  EXPECT_TRUE(finish());  // not even sent
}

// What only a fight tells: who is near, whom the player aims at, and who dies.
TEST(GuidesInAMission, StepsFollowTheFight) {
  MissionRobot robot;
  // Done before the robot logs in to play, since the server would otherwise report the guide as
  // seen and it would not begin.
  std::erase_if(robot.server.account("veteran").m_vecSeenGuide,
                [](const CInformationData& seen) { return seen.m_GroupCID == Rows::groupId(); });
  robot.begin("forest_01");
  const std::string enemy(MonsterCID::names().name(MissionRobot::nearestEnemy()->CID()));
  Manager::INST->dispose();
  const auto manager = kv_Make<Manager>(makeNoted);
  Rows rows;
  // Builds a step about the nearest enemy. The command only serves as a mark: pause and disabled
  // screen alternate, so the notes tell which step has opened.
  const auto situation = [&](int type, int cmd, const std::string& distance = "") {
    kv_InformationOpenSituationType row{type, enemy, distance};
    (cmd == Cmd::PAUSE_SWITCH ? row.m_PauseSwitch : row.m_DisabledUI) = {InformationActivateType::Once, 0, 0, "Map"};
    return row;
  };
  rows.group->m_OpenPlace = {Place::None};
  rows.first->m_OpenSituation = situation(Open::Enter, Cmd::PAUSE_SWITCH, "5000");
  rows.second->m_OpenSituation = situation(Open::Combat, Cmd::DISABLED_UI);
  rows.third->m_OpenSituation = situation(Open::Death, Cmd::PAUSE_SWITCH);
  take();
  kv_UserDB::UserStatusModel().DispatchEventWith(kv_EventType_UserStatus::LEVEL_UP);
  robot.wait(500);
  EXPECT_EQ(take(), "+4 ");
  // The first step ends as the fight begins, the second runs while the player aims at the enemy,
  // and the third opens on its death. The robot plays on in each round, because nothing would die
  // otherwise.
  robot.until([&] { return robot.playOn(), seen.find("-4 +8 -8 +4 ") != seen.npos; }, 60000);
  // Disposed while the changed rows are still there, as they are destroyed before the manager's
  // reference.
  manager->dispose();
}

// With the game's own commands, on a phone, which connects again by itself.
TEST(GuidesInTheTown, TheyWaitForTheNewsAndEndWithTheConnectionAndThePlace) {
  MissionRobot robot{{.phone = true}};
  std::erase_if(robot.server.account("veteran").m_vecSeenGuide,
                [](const CInformationData& seen) { return seen.m_GroupCID == Rows::groupId(); });
  robot.startAtLogin();
  const ChangedRow group(kv_DataFactory::InformationGroup().Get(Rows::groupId()));
  group->m_vecOpenQualification = {{Qualification::QuestClear_CID, "brook_1"}};
  robot.submit("veteran", SampleServer::PASSWORD);
  robot.until(showsWebView);
  robot.wait(1000);
  // The qualification is met at login, but the news lies on top, and the guide has to wait until
  // it is closed.
  EXPECT_FALSE(isRunning());
  closeNews(robot);
  robot.until(isRunning);
  robot.wait(1000);
  robot.picture("guide");

  robot.server.dropAll();
  robot.until([] { return !isRunning(); });
  // Once the connection is back the guide begins again, since it was broken off and not completed.
  // The longer limit leaves time for the new login.
  robot.until(isRunning, 20000);
  robot.wait(1000);
  robot.client().LeaveRunning();
  robot.wait(100);
  // Leaving the running place must take the guide with it and let the clock go on, and the manager
  // itself must be gone from the engine.
  EXPECT_FALSE(isRunning() || qd_TimeHelper::IsPaused());
  EXPECT_FALSE(kv_EngineINST->IsExist(Manager::INST));
}

}  // namespace

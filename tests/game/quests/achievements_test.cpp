/*
 * Signs a sample player in and checks how achievements are claimed, shown and reported to outside
 * services. A claim goes out as a request, which Claims notes on its way, while the scripted
 * server is told to ignore it; the tests then push the answers themselves, at the moment they want
 * to try. Until an answer comes, an achievement counts as reached but is not offered a second
 * time. The display tests skip the server, put records, marks and events straight into the models,
 * and read the icon and the window.
 */
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/quest_tables.h"
#include "game/login/ane_helper.h"
#include "game/login/login_helper.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/menu/navi_handler.h"
#include "game/quests/achievement_helper.h"
#include "game/quests/achievement_icon.h"
#include "game/quests/achievement_tile.h"
#include "game/quests/achievement_window.h"
#include "game/scenes/panel.h"
#include "player/progress/achievement_manager.h"
#include "player/progress/game_event_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/quest_messages.h"
#include "support/changed_row.h"
#include "support/journeys/home_view.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/scripted_phone.h"
#include "ui/controls/icon.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

namespace {

constexpr UIFileCID ICON = UIFileCID::Achievement_icon, WINDOW = UIFileCID::Achievement;
constexpr int FIRST_STEPS = 1, WOLF_FRIEND = 2, ONE_FRIEND = 3, THREE_FRIENDS = 4;

using Info = kv_AchievementInfoType;
const Info* row(int cid) { return kv_DataFactory::AchievementInfo().Get(cid); }
const std::string& nameOf(int cid) {
  return qd_UIDataSettingHelper::localText(row(cid)->m_Purpose.m_nPurpose_Name_TID);
}
// The second field is the progress. With 100 a sample achievement is reached, without it just
// begun, and {2, 50} further down is still under way.
CAchievementData reached(int cid) { return {cid, 100}; }
CAchievementData begun(int cid) { return {cid}; }
// The third field marks it as completed, and the fourth orders the completed page, the highest
// first.
CAchievementData claimed(int cid) { return {cid, 100, 1, 2}; }

// Notes which achievements the client claims, and lets the requests through.
struct Claims {
  Claims() {
    // The handler holds its own share of the list, so it stays valid even if it is called after
    // this object is gone. Returning true lets the request go on to the server.
    kv_DefClientPacket::INST().onSend<CPacket_ACHIEVEMENT_ACHIEVED_REQ>(
        [taken = taken](CPacket_ACHIEVEMENT_ACHIEVED_REQ& request) {
          taken->push_back(request.m_AchievementCID);
          return true;
        });
  }
  // Empties the list, so each check covers just the claims since the last one.
  std::vector<int> take() { return std::exchange(*taken, {}); }
  std::shared_ptr<std::vector<int>> taken = std::make_shared<std::vector<int>>();
};

// --- Claiming ---

struct ClaimChain : testing::Test {
  ClaimChain() {
    robot.server.account("veteran").m_vecAchievement = {reached(FIRST_STEPS), reached(WOLF_FRIEND),
                                                        reached(ONE_FRIEND)};
    robot.signIn();
    // Set up after the sign-in, so whatever was sent during it is not counted.
    claims.emplace();
    // Four is as many claims as the longest of these tests makes. A further one would no longer be
    // ignored.
    for (int i = 0; i < 4; ++i) robot.server.next<CPacket_ACHIEVEMENT_ACHIEVED_REQ>().ignore();  // the test answers
  }
  void answer(kv_MessageView message) {
    robot.server.push("veteran", message);
    robot.wait(100);
  }
  // Waits first, because the next popup needs time to come up. "none" stands for no popup, so that
  // the callers can compare one string in either case.
  std::string popup() {
    robot.wait(400);
    return robot.sees("Take it") ? robot.text(Target::inPopup("skinable_content.label_title")) : "none";
  }

  TownRobot robot;
  std::optional<Claims> claims;
};

TEST_F(ClaimChain, ClaimsEachOnceWhileAnswersArriveBetweenItsPopups) {
  robot.picture("three are reached");
  EXPECT_EQ(robot.text(ICON, "label_cnt_num"), "3");
  robot.tap(ICON, "btn_icon");
  // The chain runs from the highest number down: the friend is 3, the wolves are 2, the first
  // steps 1.
  EXPECT_EQ(popup(), nameOf(ONE_FRIEND));
  robot.picture("the first reward");
  robot.tap("Take it");
  EXPECT_EQ(popup(), nameOf(WOLF_FRIEND));

  // Its answer brings another that is reached at once, and so moves all places of the list.
  answer(CPacket_ACHIEVEMENT_ACHIEVED_RES{0, claimed(ONE_FRIEND)});
  answer(CPacket_ACHIEVEMENT_OPEN_NOTIFY{begun(THREE_FRIENDS)});
  answer(CPacket_ACHIEVEMENT_UPDATE_NOTIFY{reached(THREE_FRIENDS)});
  robot.tap("Take it");
  EXPECT_EQ(popup(), nameOf(FIRST_STEPS));
  // Going back closes the popup without a claim and ends the chain, so the first steps are missing
  // from the claims below.
  robot.back();
  EXPECT_EQ(popup(), "none");
  EXPECT_EQ(claims->take(), (std::vector{ONE_FRIEND, WOLF_FRIEND}));

  // That of the wolves has no answer yet. It is not claimed again.
  robot.tap(ICON, "btn_icon");
  EXPECT_EQ(popup(), nameOf(THREE_FRIENDS));
  robot.picture("a fellow as reward");
  robot.tap("Take it");
  EXPECT_EQ(popup(), nameOf(FIRST_STEPS));
  robot.tap("Take it");
  EXPECT_EQ(popup(), "none");
  EXPECT_EQ(claims->take(), (std::vector{THREE_FRIENDS, FIRST_STEPS}));
  answer(CPacket_ACHIEVEMENT_ACHIEVED_RES{0, claimed(THREE_FRIENDS)});
  // Two claims still lack an answer, those of the wolves and the first steps. The icon goes on
  // counting them, although neither is offered again.
  EXPECT_EQ(robot.text(ICON, "label_cnt_num"), "2");
  robot.tap(ICON, "btn_icon");
  EXPECT_EQ(popup(), "none");

  answer(CPacket_ACHIEVEMENT_ACHIEVED_RES{0, claimed(WOLF_FRIEND)});
  answer(CPacket_ACHIEVEMENT_ACHIEVED_RES{0, claimed(FIRST_STEPS)});
  EXPECT_FALSE(robot.sees(ICON, "label_cnt_num"));
  EXPECT_EQ(claims->take(), std::vector<int>());
  // With nothing left to claim, the same button opens the window.
  robot.tap(ICON, "btn_icon");
  robot.until([&] { return robot.isOpen(WINDOW); });
}

TEST_F(ClaimChain, ARefusedClaimShowsItsErrorAndCanBeMadeAgain) {
  robot.tap(ICON, "btn_icon");
  robot.tap("Take it");
  EXPECT_EQ(popup(), nameOf(WOLF_FRIEND));
  // Ends the chain at the second popup, so that the error can show and no other claim is under
  // way.
  robot.back();
  answer(CPacket_ACHIEVEMENT_ACHIEVED_RES{-29970, {ONE_FRIEND}});
  robot.wait(500);
  EXPECT_TRUE(robot.sees("You do not have enough coins."));
  robot.back();
  robot.wait(400);
  // The refusal must lift the block on a second claim. The friend is offered again, and first as
  // before.
  robot.tap(ICON, "btn_icon");
  EXPECT_EQ(popup(), nameOf(ONE_FRIEND));
}

TEST_F(ClaimChain, AnAnswerThatComesWhileTheWindowIsOpenTakesItsRowAway) {
  robot.tap(ICON, "btn_icon");
  // Takes the three rewards and gives no answers, so all of them are still listed as open when the
  // window comes up.
  for (int i = 0; i < 3; ++i) {
    robot.wait(400);
    robot.tap("Take it");
  }
  kv_UserDB::UserStatusModel().changed();
  robot.wait(400);
  robot.tap(ICON, "btn_icon");
  robot.until([&] { return robot.isOpen(WINDOW); });
  robot.wait(400);
  const ListHand list(robot, {WINDOW, "list_goals"});
  EXPECT_EQ(list.control().DataProvider().length(), 3);
  answer(CPacket_ACHIEVEMENT_ACHIEVED_RES{0, claimed(ONE_FRIEND)});
  EXPECT_EQ(list.control().DataProvider().length(), 2);
  robot.tap(WINDOW, "btn_complete");
  // This 2 is that of the other page: it held the friend alone and now gets the wolves too. The
  // open page would have gone down to 1.
  answer(CPacket_ACHIEVEMENT_ACHIEVED_RES{0, claimed(WOLF_FRIEND)});
  EXPECT_EQ(list.control().DataProvider().length(), 2);
}

// Only phones connect again by themselves.
TEST(ClaimOnPhone, WhatIsLostWithTheConnectionCanBeClaimedAgain) {
  TownRobot robot({.phone = true});
  // A single achievement is open, so the count on the icon tells whether its claim was lost or
  // taken.
  robot.server.account("veteran").m_vecAchievement = {reached(FIRST_STEPS), claimed(WOLF_FRIEND), claimed(ONE_FRIEND),
                                                      claimed(THREE_FRIENDS)};
  robot.signIn();
  const auto claim = [&] {
    robot.tap(ICON, "btn_icon");
    robot.until([&] { return robot.sees("Take it"); });
    robot.wait(400);
    robot.tap("Take it");
  };
  // The first request goes down with the connection and gets no answer. The second claim below
  // meets the server's usual behaviour.
  robot.server.next<CPacket_ACHIEVEMENT_ACHIEVED_REQ>().dropBefore();
  claim();
  // The start has to be awaited before the end. Waiting for the end alone would succeed at once,
  // before the connection is even missed.
  robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
  robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
  robot.wait(500);
  // The lost claim must not stay marked as sent, or the claim that follows would find no popup.
  EXPECT_EQ(robot.text(ICON, "label_cnt_num"), "1");
  claim();
  robot.until([&] { return !robot.sees(ICON, "label_cnt_num"); });
}

// --- What shows ---

struct Achievements : testing::Test {
  static kv_AchievementManager& model() { return kv_UserDB::AchievementManager(); }
  // Replaces the whole state. The marks for new ones are taken off one by one, so a test does not
  // depend on ClearAll for them.
  void hold(std::vector<CAchievementData> records) {
    model().ClearAll();
    for (int cid = FIRST_STEPS; cid <= THREE_FRIENDS; ++cid) model().UnmarkNew(cid);
    model().InitAchievementDataList({.m_AchievementDataVec = {records.begin(), records.end()}});
  }
  // The given events replace the earlier ones, so an empty list ends them all. The step lets the
  // open screens follow.
  void announce(std::vector<CGameEventData> events) {
    kv_UserDB::GameEventModel().UpdateGameEvent({{events.begin(), events.end()}});
    robot.step();
  }
  static CGameEventData event(int cid, int revision, bool isEmergency) {
    return {.m_unEventDBID = std::uint32_t(cid),
            .m_sEventType = GameEventType::ACHIEVEMENT,
            .m_EventCID = cid,
            .m_nExpiredDate = SampleServer::DATE + 3 * 3600,
            .m_wstrTitle = "Lantern festival",
            .m_nRevisionDate = revision,
            .m_bIsEmergency = isEmergency};
  }

  TownRobot robot;
};

TEST_F(Achievements, TheIconTellsWhatIsMostUrgent) {
  robot.signIn();
  const ChangedRow<Info> event3(row(3)), event4(row(4));
  event3->m_IsEvent = event4->m_IsEvent = true;
  announce({event(3, 1, true), event(4, 1, true)});
  // Puts what the icon shows into one string: picture index, count, and "both" when the second
  // mark is there too. For example, "150 3 both" is picture 150 with the count 3.
  const auto shown = [&](std::vector<CAchievementData> records, std::vector<int> marked) {
    hold(std::move(records));
    for (const int cid : marked) model().MarkAsNew(cid);
    kv_AwakeScreen<AchievementIcon_UI>(ICON)->UpdateState();
    robot.wait(50);
    const auto& icon = *robot.control({ICON, "btn_icon"}).Children().front()->Children().front();
    return fmt::format("{} {}{}", dynamic_cast<const kv_Icon&>(icon).index, robot.text(ICON, "label_cnt_num"),
                       robot.sees(ICON, "btn_iconCross") ? " both" : "");
  };
  const CAchievementData ready = reached(1), usual = begun(2), urgent = begun(3), second = begun(4);
  EXPECT_EQ(shown({usual}, {}), "150 ");
  // The order of urgency: a reached one decides the picture (163) whatever else there is. New ones
  // alone give 162, urgent events alone 164. When both are there, the picture stays at 150 and the
  // second mark is added. An urgent event that is also new counts once, hence 2 and not 3.
  EXPECT_EQ(shown({usual}, {2}), "162 1");
  EXPECT_EQ(shown({urgent, second}, {3}), "164 2");
  EXPECT_EQ(shown({usual, urgent, second}, {2}), "150 3 both");
  robot.picture("new and urgent");
  EXPECT_EQ(shown({ready, usual, urgent}, {2}), "163 3");
  robot.picture("reached");
  EXPECT_EQ(shown({}, {}), "150 ");
}

TEST_F(Achievements, TheWindowSortsThemAndForgetsWhatWasNew) {
  robot.signIn();
  const ChangedRow<Info> event3(row(3)), event4(row(4));
  event3->m_IsEvent = event4->m_IsEvent = true;
  hold({begun(1), {2, 50}, begun(3), begun(4)});
  model().MarkAsNew(2);
  // The emergency has the older revision, 100 against 200, and must still come first. Ordinary
  // achievements follow the events, the wolves with their progress before the wood.
  announce({event(3, 200, false), event(4, 100, true)});
  AchievementIcon_UI::ActiveAchievementUI();
  robot.until([&] { return robot.isOpen(WINDOW); });
  robot.wait(300);
  const ListHand list(robot, {WINDOW, "list_goals"});
  const std::string three = nameOf(THREE_FRIENDS), one = nameOf(ONE_FRIEND), wolves = nameOf(WOLF_FRIEND),
                    wood = nameOf(FIRST_STEPS);
  const auto names = [&] {
    std::vector<std::string> found;
    for (int i = 0; i < list.control().DataProvider().length(); ++i)
      found.push_back(list.control().DataProvider().getItemAt<AchievementRow>(i)->name);
    return found;
  };
  EXPECT_EQ(names(), (std::vector{three, one, wolves, wood}));
  robot.picture("in progress");
  robot.tapAt({1060, 300});
  robot.step();
  EXPECT_TRUE(HomeView::isStanding()) << "the tap went past the window";

  // A tile that showed an event shows none for another achievement.
  announce({event(4, 100, true)});
  // An event achievement is listed only while its event is announced. The friend's goes away
  // though its record is still held, and the wolves move up into the tile that showed it.
  EXPECT_EQ(names(), (std::vector{three, wolves, wood}));
  EXPECT_TRUE(robot.sees(list.row(0, "label_limit_time")));
  EXPECT_FALSE(robot.sees(list.row(1, "label_limit_time")));
  announce({});
  EXPECT_FALSE(robot.sees(list.row(0, "label_limit_time")));

  robot.back();
  robot.until([&] { return !robot.isOpen(WINDOW); });
  // Closing the window is what counts as having seen them, and the icon has to be told as well, or
  // its number would stay.
  EXPECT_FALSE(model().IsNew(2));
  EXPECT_FALSE(robot.sees(ICON, "label_cnt_num")) << "the icon still counts it";
}

TEST_F(Achievements, WhatWasSeenIsNoLongerNewAfterAnExitFromTheWindow) {
  robot.signIn();
  hold({begun(2)});
  model().MarkAsNew(2);
  AchievementIcon_UI::ActiveAchievementUI();
  robot.until([&] { return robot.isOpen(WINDOW); });
  // The session ends with the window still open, so the usual closing does not take place. The
  // mark must be gone in the next session all the same.
  robot.end();
  robot.signIn();
  EXPECT_FALSE(model().IsNew(2));
}

TEST_F(Achievements, TheLastCompletedIsTheFirstOfThePageAndOutsideServicesHaveNone) {
  robot.signIn();
  const ChangedRow<Info> outside(row(4));
  outside->m_eServiceType = AchievementServiceType::GooglePlay;
  // The last fields are 30, 10, 40 and 20. The fourth belongs to an outside service and is left
  // out, so the page reads 3, 1, 2.
  hold({{1, 1, 1, 30}, {2, 1, 1, 10}, {3, 1, 1, 40}, {4, 1, 1, 20}});
  AchievementIcon_UI::ActiveAchievementUI(true);
  robot.wait(400);
  robot.picture("completed");
  const ListHand list(robot, {WINDOW, "list_goals"});
  ASSERT_EQ(list.control().DataProvider().length(), 3);
  EXPECT_EQ(robot.text(list.row(0, "group_complete")), nameOf(ONE_FRIEND));
  EXPECT_EQ(robot.text(list.row(2, "group_complete")), nameOf(WOLF_FRIEND));
  robot.tap(WINDOW, "btn_progressing");
  EXPECT_TRUE(robot.sees("Nothing is left to do."));
  robot.picture("nothing to do");

  // Takes all screens down while the window is open. The window refreshes the icon when it closes,
  // and that must not bring the icon back.
  kv_UIMgr::INST->DestoryForce();
  EXPECT_EQ(kv_AwakeScreen<AchievementIcon_UI>(ICON), nullptr) << "the window wakes it while all go to sleep";
}

TEST_F(Achievements, TheRewardsOpenBesideTheirRow) {
  robot.signIn();
  const ChangedRow<Info> rich(row(2));
  rich->m_vecReward.at(1) = {PresentType::Fellow, "tamsin", 1};
  rich->m_vecReward.at(2) = {PresentType::VudezeDurozud, "", 30};
  // An item that no table knows. Its place stays empty, while the one before it is shown.
  rich->m_vecReward.at(3) = {PresentType::Item, "no such thing", 1};
  hold({begun(1), begun(2), begun(3), begun(4)});
  AchievementIcon_UI::ActiveAchievementUI();
  robot.wait(400);
  ListHand list(robot, {WINDOW, "list_goals"});
  list.tap(1, "btn_detail");
  robot.step();
  robot.picture("rewards");
  EXPECT_TRUE(robot.sees(WINDOW, "icon_reward_mat_2"));
  EXPECT_FALSE(robot.sees(WINDOW, "icon_reward_mat_3"));

  robot.tap(WINDOW, "icon_reward_mat_1");
  robot.wait(500);
  robot.picture("the fellow");
  // Each step back closes one layer: first the fellow's view, then the rewards, and the window
  // itself stays open.
  robot.back();
  robot.wait(400);
  EXPECT_TRUE(robot.sees(WINDOW, "icon_reward_mat_1"));
  robot.back();
  robot.step();
  EXPECT_FALSE(robot.sees(WINDOW, "group_detail_reward"));
  EXPECT_TRUE(robot.isOpen(WINDOW));

  list.tap(3, "btn_detail");
  robot.step();
  robot.picture("rewards of the last row");
  // Changing the page has to close the rewards too, because the row they belong to is no longer
  // shown.
  robot.tap(WINDOW, "btn_complete");
  EXPECT_FALSE(robot.sees(WINDOW, "group_detail_reward"));
}

// --- Outside services ---

TEST(AchievementReports, EachOutsideServiceHasItsOwnWay) {
  ScriptedPhone phone;
  // The phone's service refuses "b", which is achievement 3, so that one cannot be claimed until
  // the list is cleared.
  phone.failing = {"b"};
  OnlineRobot robot({.phone = true});
  Claims claims;
  // Six covers the claims of this test: 2 and 4, then 1, 2 and 4, and last 3.
  for (int i = 0; i < 6; ++i) robot.server.next<CPacket_ACHIEVEMENT_ACHIEVED_REQ>().ignore();
  const ChangedRow<Info> portal(row(1)), a(row(2)), b(row(3)), c(row(4));
  portal->m_eServiceType = AchievementServiceType::PYX;
  a->m_eServiceType = b->m_eServiceType = c->m_eServiceType = AchievementServiceType::GooglePlay;
  a->m_Service_ID = "a", b->m_Service_ID = "b", c->m_Service_ID = "c";
  const CPacket_ACHIEVEMENT_INFO_RES list{.m_AchievementDataVec = {reached(1), reached(2), reached(3), reached(4)}};

  robot.push(list);
  EXPECT_EQ(claims.take(), (std::vector{2, 4})) << "the phone's service knows the player, the portal does not";
  // The portal's service needs the session key. With it, the next update claims 1 as well, and
  // repeats 2 and 4 because their answers are still due.
  qd_LoginHelper::setGameSessionKey("key");
  robot.push(CPacket_ACHIEVEMENT_UPDATE_NOTIFY{reached(1)});
  EXPECT_EQ(claims.take(), (std::vector{1, 2, 4})) << "the server has not answered yet";
  qd_AchievementHelper::CompletePyxAchievement();
  EXPECT_EQ(claims.take(), std::vector<int>());

  // What the phone could not report stays in this list, which is how the next sign-in to the
  // service finds 3 again.
  auto& waiting = kv_UserDB::AchievementManager().readyToCompleteListGoogle();
  ASSERT_EQ(waiting.size(), 1u);
  EXPECT_EQ(waiting[0]->m_cidKey, 3);

  phone.failing.clear();
  ANEHelper::SignInAchievement();  // asks again for what is left
  robot.wait(100);
  EXPECT_EQ(claims.take(), std::vector{3});

  // The same refusal opens an error in the claim chain. Here the player did nothing to cause it,
  // so it has to stay silent.
  robot.push(CPacket_ACHIEVEMENT_ACHIEVED_RES{-29970, {2}});
  robot.wait(500);
  EXPECT_FALSE(robot.sees("You do not have enough coins.")) << "a pass may report one twice";
}

}  // namespace

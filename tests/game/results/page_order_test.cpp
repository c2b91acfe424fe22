/*
 * Wins a mission without any content, hands the success step a reward and walks through the pages
 * that follow until the mission reports its end. win() sets up the party and the reward of a case,
 * play() repeats one way of acting on the top page and writes down each new page, and the tests
 * differ in that way: taps, the back key, or presses that skip. play() also clears the stack at
 * its end, so that one test can run many cases in a row.
 */
#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "game/battle/step_mission_play.h"
#include "game/results/pages/result_page.h"
#include "game/results/step_mission_result_success.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/story/portrait_manager.h"
#include "player/progress/mission_events.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/room_messages.h"
#include "support/journeys/helping_friend.h"
#include "support/journeys/online_robot.h"
#include "support/player_events.h"
#include "support/robot/middle.h"
#include "ui/ui_mgr.h"

// Which pages a won mission shows, and that every way through them leaves the mission, once.

namespace {

// A mission that is nothing but its class.
struct BareMission : Step_MissionPlay {
  bool OnEntering() override { return true; }
  void OnBeforeRunning() override {}
  // There is nothing to wind down, so the leave event goes out at once.
  void OnLeaving() override { dispatch(kv_CoreScene::EVENT_Leave); }
  void Update(double) override {}
  int OnKeyboardEventProc(kv_Keyboard&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
};

// The other users get the ids 1 to others, and the ids 1 to gone are then marked as disconnected,
// so gone should not exceed others.
struct Party {
  bool isSingle = true, hasFriend = false;
  int others = 0, gone = 0;
};

// The pages are the names as play() writes them, in order and each followed by a space.
struct Case {
  const char* name;
  int exp, money;
  Party party;
  const char* pages;
};

// Without experience its page drops out; without money both the money and the item page do. If
// both are 0, Money and Item are shown all the same, so that there is a page to leave by. Helpers
// have a page only while at least one of them is still there. Some tests pick cases by index, so
// new ones belong at the end.
constexpr Case CASES[] = {
    {"all", 40, 60, {}, "Exp Money Item "},
    {"no experience", 0, 60, {}, "Money Item "},
    {"no money", 40, 0, {}, "Exp "},
    {"neither", 0, 0, {}, "Money Item "},
    {"with a helper", 40, 60, {.hasFriend = true}, "Exp Money Friend_Single Item "},
    {"multiplayer, alone", 40, 60, {.isSingle = false}, "Exp Money Item "},
    {"multiplayer", 40, 60, {.isSingle = false, .others = 2, .gone = 1}, "Exp Money Friend_Multi Item "},
    {"multiplayer, all gone", 40, 60, {.isSingle = false, .others = 2, .gone = 2}, "Exp Money Item "},
};

class PageOrder : public testing::Test {
 protected:
  PageOrder() {
    PortraitMgr::INST->dispose();  // the mission would go on behind it
    story.hear(kv_EventType_Mission::COMPLETE_MISSION);
  }

  // The party must be complete before the mission runs, and the result step must be entered before
  // the reward reaches it. Single and multiplayer missions get their reward in different packets.
  void win(const Case& c) {
    const auto mission = kv_Make<BareMission>();
    if (!c.party.isSingle) mission->SetMultiMode();
    for (int i = 1; i <= c.party.others; ++i) mission->party().SetOtherUser(std::uint32_t(i), i, {}, 0);
    for (int i = 1; i <= c.party.gone; ++i) mission->party().PushDisconnectID(std::uint32_t(i));
    robot.client().EnterRunning(mission, true);
    if (c.party.hasFriend) bringAFriend(), kv_UserDB::FriendModel().SetActivateFriendSkillData();

    const auto results = kv_Make<Step_MissionResult_Success>(MissionCID::names().value("forest_01"), 2, 75u);
    robot.client().Enter(results, true);
    const CMissionRewardData reward{.m_nBrem = c.money, .m_nExp = c.exp};
    if (c.party.isSingle) results->RecvMissionReward(CPacket_FINISH_MISSION_SINGLE_RES{.m_RewardInfo = reward});
    else results->RecvMissionReward(CPacket_FINISH_MISSION_V3_RES{.m_RewardInfo = reward});
  }

  static UIFileCID topPage() {  // None while there is no page yet
    UIFileCID top = UIFileCID::None;
    // There is no break: a later page overwrites an earlier one, so the last in the list of active
    // layers counts as the top.
    for (const auto& layer : kv_UIMgr::INST->ActivatedUIs())
      if (dynamic_cast<const MissionResultPage*>(layer.get())) top = layer->screenId;
    return top;
  }

  // Gives the pages that showed until the mission was left. `act` is called with the top one, again and again.
  std::string play(const Case& c, const std::function<void(UIFileCID)>& act) {
    win(c);
    // Starting with None keeps the time before the first page out of the record.
    std::vector<UIFileCID> pages{UIFileCID::None};
    std::string shown, ends;
    // The limit turns a way that gets stuck into a failed expectation instead of an endless loop.
    for (int i = 0; i < 500 && ends.empty(); ++i) {
      const UIFileCID page = topPage();
      // The first 13 characters are the prefix "RewardResult_", so "RewardResult_Exp" is noted as
      // "Exp ".
      if (pages.back() != page) pages.push_back(page), shown += UIFileCID::names().name(page).substr(13), shown += ' ';
      if (qd_LoadingBarHelper::NowLoading()) robot.step();
      else act(page);
      ends += story.take();
    }
    // The exit is called once more after the mission was left. The event must still have come just
    // once, even after another second, so what was taken before and after is compared as one text.
    Step_MissionResult_Success::OnExitMission(std::uint32_t(MissionCID::names().value("forest_01")));
    robot.wait(1000);
    EXPECT_EQ(ends + story.take(), fmt::format("missioncomplete({},?) ", int(MissionCID::names().value("forest_01"))));

    // The next case of the same test needs an empty stack and no loading bar, or its first taps
    // would be held back.
    robot.client().LeaveRunning();
    EXPECT_FALSE(Step_MissionResult_Success::onStack());
    qd_LoadingBarHelper::EndLoading();
    robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
    return shown;
  }

  void confirm(UIFileCID page) {
    // Before the first page there is no button to find, so a tap on the bare screen has to move
    // things on.
    if (page != UIFileCID::None) return robot.tap(page, MissionResultPage::CONFIRM);
    robot.tapAt({568, 320});
    robot.wait(200);
  }

  OnlineRobot robot;
  PlayerEvents story;
};

TEST_F(PageOrder, TapsLeadThroughThePages) {
  for (const Case& c : CASES) EXPECT_EQ(play(c, [&](UIFileCID page) { confirm(page); }), c.pages) << c.name;
}

TEST_F(PageOrder, SoDoesTheBackKey) {
  const auto goBack = [&](UIFileCID) {
    robot.back();
    robot.wait(100);
  };
  for (const Case& c : CASES) EXPECT_EQ(play(c, goBack), c.pages) << c.name;
}

TEST_F(PageOrder, APressMaySkipEveryPhase) {
  const Case& c = CASES[4];
  // The waits run from 0 to 4900 ms in eight rounds, so that the press falls into different phases
  // of the four pages.
  for (int ms = 0; ms < 5000; ms += 700) {
    const auto skip = [&](UIFileCID page) {
      // The comma keeps both calls under the condition: before the first page there is nothing to
      // skip.
      if (page != UIFileCID::None) robot.wait(ms), robot.tapAt({20, 20});
      confirm(page);
    };
    EXPECT_EQ(play(c, skip), c.pages) << ms;
  }
}

TEST_F(PageOrder, TheSecondOfTwoTapsThatSkipTheCountingIsNotForTheButtonThatCame) {
  // This case has no experience, so the money page is the first to come.
  win(CASES[1]);
  while (topPage() == UIFileCID::None) confirm(UIFileCID::None);
  robot.wait(500);
  const Target button{UIFileCID::RewardResult_Money, MissionResultPage::CONFIRM};
  EXPECT_FALSE(robot.sees(button));
  // The place of the button is known before it shows. The first tap ends the counting and brings
  // the button under the finger; the second, 100 ms later, hits it but must not turn the page.
  for (int tap = 0; tap < 2; ++tap) robot.tapAt(middleOf(robot, button)), robot.wait(100);
  EXPECT_TRUE(robot.sees(button));
  EXPECT_EQ(topPage(), UIFileCID::RewardResult_Money);
}

// As on a phone that slept meanwhile.
TEST_F(PageOrder, AFrameOfSecondsLeavesNoBannerOverThePages) {
  win(CASES[0]);
  // All 12 seconds pass in a single frame, so the banner gets no frames in between in which to
  // close.
  robot.rig().step(12000);
  robot.wait(500);
  EXPECT_EQ(topPage(), UIFileCID::RewardResult_Exp);
  EXPECT_FALSE(robot.isOpen(UIFileCID::MissionResult_Win));
}

}  // namespace

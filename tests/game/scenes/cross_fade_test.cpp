/*
 * Runs cross-fades in a robot client and samples one pixel to tell how far they have gone. The
 * fixture enters a Step_SwitchingScreen, starts it and counts its completions; the tests then let
 * it run out, restart it, clear the client under it or chain another from its callback. A fade
 * that has ended must have left the client and made the effects visible again.
 */
#include "effect/effect_mgr.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/step_switching_screen.h"
#include "support/robot/middle.h"
#include "support/robot/robot.h"
#include "ui/ui_mgr.h"

namespace {

struct CrossFade : testing::Test {
  CrossFade() { robot.start(); }

  kv_Ref<Step_SwitchingScreen> begin(bool toScreen, kv_CoreLayerUI* screen, kv_Call<> done) {
    const auto fade = kv_Make<Step_SwitchingScreen>();
    robot.client().Enter(fade, true);
    fade->Start(toScreen, screen, std::move(done));
    return fade;
  }
  bool isOver() { return !robot.client().FindFromClass<Step_SwitchingScreen>() && kv_EffectMgr::INST->Visible(); }
  // 284 is half the window's width of 568. Green lies in bits 8 to 15 of the pixel, so 0x00112233
  // gives 0x22, or 34.
  int greenInTheMiddle(const char* name) { return int(robot.picture(name)->pixel(284, 110) >> 8 & 0xFF); }

  Robot robot{{.width = 568, .height = 320, .isSeen = true}};
  int ends = 0;
  const kv_Call<> count = [this] { ++ends; };
};

TEST_F(CrossFade, FadesAScreenInAndOutAndTakesAllInputMeanwhile) {
  PopupHelper::OpenPopupStype1InputString("", "A page of paper.");
  robot.wait(300);
  const int whole = greenInTheMiddle("whole");
  const kv_Point button = middleOf(robot, "OK");
  for (const bool toScreen : {true, false}) {
    begin(toScreen, kv_UIMgr::INST->ActivatedUIs().back().get(), count);
    EXPECT_FALSE(kv_EffectMgr::INST->Visible());
    const int early = greenInTheMiddle("early");
    // Neither the tap nor the back key may reach the popup during the fade, which is why one popup
    // is still counted at the end.
    robot.tapAt(button);
    robot.back();
    robot.wait(200);
    const int late = greenInTheMiddle("late");
    // Fading in, the early sample is the dark one; fading out, the late one. With whole at 200 the
    // value has to cross 100 on the way.
    EXPECT_LT(toScreen ? early : late, whole / 2);
    EXPECT_GT(toScreen ? late : early, whole / 2);
    robot.until([this] { return isOver(); }, 300);
  }
  EXPECT_EQ(ends, 2);
  EXPECT_EQ(PopupHelper::PopupOpenCnt(), 1);
}

TEST_F(CrossFade, CompletesOnceHoweverItIsCutShort) {
  // The second Start cuts the running fade short: the first callback is counted, the second is
  // never called.
  begin(true, nullptr, count)->Start(true, nullptr, [] { ADD_FAILURE(); });
  EXPECT_TRUE(isOver());

  PopupHelper::OpenPopupStype1InputString("", "Soon gone.");
  const auto fade = begin(false, kv_UIMgr::INST->ActivatedUIs().back().get(), count);
  robot.client().DestoryResourceAll();
  robot.rig().draw();
  robot.step();
  EXPECT_TRUE(isOver());
  // Stopping a fade that is over must not count again: one end from each of the two fades makes 2.
  fade->Stop();
  robot.wait(600);
  EXPECT_EQ(ends, 2);
}

TEST_F(CrossFade, ItsCallbackMayStartTheNext) {
  const auto first = begin(true, nullptr, [this] { begin(false, nullptr, count); });
  robot.wait(700);
  // At 700 ms the first fade has left the client, while the one its callback entered still hides
  // the effects.
  EXPECT_FALSE(robot.client().IsExist(first.get()) || kv_EffectMgr::INST->Visible());
  robot.wait(500);
  EXPECT_TRUE(isOver());
  EXPECT_EQ(ends, 1);
}

}  // namespace

// What waits for an animation or for music: closing, hiding, the screens' own music.

#include "logged_screen.h"
#include "sound/bgm_scene.h"
#include "sound/sound_reset.h"
#include "ui/animation/animator.h"
#include "ui/lists/kept_places.h"

namespace {

struct ClosingTest : ScreenStage {
  // Gives a screen 50 ms into its closing fade, with nothing logged yet. The waits in these tests
  // put the end of a fade between 80 and 110 ms.
  kv_Ref<LoggedScreen> leaving() {
    const auto a = screen("a", UILayerGroup::TOP, "", fadeOn("INACTIVE"));
    opened(a);
    EXPECT_EQ(closed(a), "");
    wait(50);
    return a;
  }
  std::string after(int ms) { return wait(ms), log->take(); }
  const std::string LEFT = "a.closing a.closed left:a";
};

TEST_F(ClosingTest, ALeavingScreenCoversWhatLiesBelowButIsNotAnsweredAgain) {
  const auto below = screen("b");
  below->setEvt_click([&] { log->add("below"); });
  opened(below);
  const auto a = screen("a", UILayerGroup::TOP, "width='400' height='200'", fadeOn("INACTIVE"));
  a->setEvt_click([&] { a->close(), log->add("click"); });
  a->SetBackKey(BackKeyHelper::BackKeyBreakFunction([&] { log->add("back"); }));
  opened(a);
  // The first click closes the screen; the second pair finds it leaving and must do nothing.
  press(10, 10), release(10, 10), press(10, 10), release(10, 10);
  EXPECT_EQ(log->take(), "a.focus click");
  wait(50), tap(200, 100), back();
  EXPECT_EQ(log->take(), "");
  // Had this begun the fade again, 60 ms would not be enough to finish it.
  a->close();
  EXPECT_EQ(after(60), LEFT) << "the second close has not begun it again";
  wait(400), tap(10, 10);
  EXPECT_EQ(log->take(), "b.focus below");
}

TEST_F(ClosingTest, TapsThatOneSlowFrameBringsActOneAfterTheOther) {
  const auto keypad = open(uiDocument("width='400' height='200'",
                                      "<Component type='GROUP' width='50' height='50' customid='plus'/>"
                                      "<Component type='GROUP' tx='50' width='50' height='50' customid='ok'/>"));
  const auto question = make(uiDocument("width='400' height='200'", "", fadeOn("INACTIVE")), UILayerGroup::TOP);
  question->setEvt_click([&] { question->close(), log->add("answer"); });
  keypad->onClick("plus", [&] { log->add("plus"); });
  keypad->onClick("ok", [&] { log->add("ok"), ui->Active(question->GetID()); });
  // Hides the fixture's tap(): without a frame in between, the presses gather until frame()
  // handles them together.
  const auto tap = [&](double x) {
    input.press(platform::MouseButton::Left, x, 10), input.release(platform::MouseButton::Left, x, 10);
  };
  // The first tap on ok opens the question at once, so the second falls on a screen that was not
  // there when the frame began, and is dropped.
  tap(10), tap(10), tap(60), tap(60), frame();
  EXPECT_EQ(log->take(), "plus plus ok") << "the last was not meant for the question";
  wait(500);
  tap(60), tap(60), tap(60), frame();
  EXPECT_EQ(log->take(), "answer");
}

TEST_F(ClosingTest, ItLeavesThoughItIsDisabledOrItsAnimationIsStopped) {
  leaving()->SetEnable(false);
  EXPECT_EQ(after(70), LEFT);
  // At 50 ms the fade needs at least 30 more, so leaving within 10 shows that the stop itself
  // completes the closing.
  leaving()->GetAnimator().StopAnimation();
  EXPECT_EQ(after(10), LEFT);
}

TEST_F(ClosingTest, OpenedMeanwhileItOpensAgainOnceItHasLeft) {
  const auto a = leaving();
  // The wish to open is only noted here; the screen first leaves in full and then opens anew.
  EXPECT_EQ(opened(a), "");
  EXPECT_EQ(after(70), LEFT + " a.opening a.open");

  closed(a), opened(a), closed(a);
  EXPECT_EQ(after(120), LEFT) << "the last wish holds";
}

TEST_F(ClosingTest, DestroyedMeanwhileItHasLeftBeforeItIsDisposedOf) {
  // A local class cannot reach the fixture's members, so it logs through the static log of
  // LoggedScreen.
  struct Waiter : kv_IBase {
    void onOver() { LoggedScreen::log->add("over"); }
  };
  const auto a = leaving();
  const auto waiter = kv_Make<Waiter>();
  a->GetAnimator().addEventListener<&Waiter::onOver>(kv_AnimationEvent::OVER, waiter.get());
  // Destroying the screen overrides this wish: no opening is logged after it.
  opened(a);
  EXPECT_EQ(destroyed(a), LEFT + " over a.dispose");

  const auto ended = leaving();
  // The animation has ended but its event is still queued. Destroying must log the leaving once,
  // and the late event must not add a second one.
  ui->Update(1);  // the notice of the end is on its way
  EXPECT_EQ(destroyed(ended), LEFT + " a.dispose");
  EXPECT_EQ(after(200), "");
}

TEST_F(ClosingTest, AControlStaysWhileItFadesAndShowingItCancelsThat) {
  const auto a = screen("a", UILayerGroup::TOP, "", fadeOn("INVISIBLE"));
  opened(a);
  // Hiding only starts the fade, so visible() stays true until that ends.
  a->setVisible(false), wait(50);
  EXPECT_TRUE(a->visible());
  a->setVisible(true), wait(100);
  EXPECT_TRUE(a->visible());
  EXPECT_EQ(a->LocalColor().MA(), 1);

  a->setVisible(false), wait(120);
  EXPECT_FALSE(a->visible());

  // Closing the screen halfway through the fade settles it: the control ends up hidden, with MA
  // back at 1 for the next time it is shown.
  a->setVisible(true), a->setVisible(false), wait(50);
  closed(a), opened(a);
  EXPECT_FALSE(a->visible()) << "it was to be hidden, though nobody has seen the end of that";
  EXPECT_EQ(a->LocalColor().MA(), 1);
}

TEST_F(ClosingTest, WhatFadedInAsItsScreenClosedIsThereWhenThatOpensAgain) {
  const auto a = screen("a", UILayerGroup::TOP, "", fadeOn("VISIBLE", 0));
  opened(a), a->setVisible(true), wait(50);
  EXPECT_LT(a->LocalColor().MA(), 1);
  // Without this settling the control would come back as faint as the closing left it.
  closed(a), opened(a);
  EXPECT_EQ(a->LocalColor().MA(), 1);
}

TEST_F(ClosingTest, WhatFadesInOrOutGoesOnWhileItsPageRedraws) {
  for (const bool isShowing : {true, false}) {
    const auto a = screen("a", UILayerGroup::TOP, "", fadeOn(isShowing ? "VISIBLE" : "INVISIBLE", isShowing ? 0 : 1));
    opened(a), a->setVisible(isShowing), wait(50);
    const double reached = a->LocalColor().MA();
    // Counts as a redraw for as long as this object lives, here to the end of the loop's body.
    const kv_KeptPlaces redrawing;
    // Asking again for the same state must not restart the fade, which would change the value
    // reached. The opposite state still takes effect at once.
    a->setVisible(isShowing);
    EXPECT_EQ(a->LocalColor().MA(), reached);
    EXPECT_TRUE(reached > 0 && reached < 1);
    a->setVisible(!isShowing);
    EXPECT_EQ(a->visible(), !isShowing);
  }
}

TEST_F(ClosingTest, TheEndOfAnInterruptedOpeningIsNotTakenForThatOfTheClosing) {
  const auto a = screen("a", UILayerGroup::TOP, "", fadeOn("ACTIVE") + fadeOn("INACTIVE"));
  opened(a), wait(50), closed(a);
  // The opening's fade, 50 ms old when the closing began, would have ended within these 80 ms.
  // Nothing may be logged until the closing's own fade is over, by 120 ms.
  EXPECT_EQ(after(80), "");
  EXPECT_EQ(after(40), LEFT);
}

TEST_F(ClosingTest, AnAnimationThatShowsItsOwnControlDoesNotCallItselfForEver) {
  // The animation triggered by VISIBLE sets visible on its own control, which could trigger it
  // again without end.
  const auto a = screen("a", UILayerGroup::TOP, "visible='false'",
                        "<Animation name='show'><Object name='this'><Target name='visible' type='value'>"
                        "<Frame value='1'/></Target></Object></Animation><PlayInfo name='show' trigger='VISIBLE'/>");
  opened(a);
  a->setVisible(true), wait(30);
  EXPECT_TRUE(a->visible());
}

TEST_F(ClosingTest, AScreenWithMusicTakesItFromTheSceneAndGivesItBackLate) {
  struct Town : kv_IBase, kv_IBGMScene {
    void OnEnteringBgmScene() override { LoggedScreen::log->add("town.plays"); }
    void OnLeavingBgmScene() override { LoggedScreen::log->add("town.rests"); }
  };
  const auto town = kv_Make<Town>();
  kv_BGMSceneMgr::INST().Enter(town.get());
  const std::string music = "sound='{music:{n:music,k:3,c:0,p:2,t:0,a:,d:0}}'";
  const auto shop = screen("s", UILayerGroup::TOP, music), inn = screen("i", UILayerGroup::TOP, music);

  EXPECT_EQ(opened(screen("quiet", UILayerGroup::TOP)), "quiet.opening quiet.open");
  EXPECT_EQ(opened(shop), "town.rests s.opening s.open");
  // The scene's music comes back only after a delay, between 140 and 160 ms by the checks below.
  // The inn opens after 100, so the town stays silent from one screen to the other.
  destroyed(shop), wait(100);
  EXPECT_EQ(opened(inn), "i.opening i.open");
  closed(inn);
  EXPECT_EQ(after(140), "") << "not between two screens";
  EXPECT_EQ(after(20), "town.plays");
  // The manager is a singleton that was given a pointer to town, which lives only as long as this
  // test.
  kv_ResetSound();
}

}  // namespace

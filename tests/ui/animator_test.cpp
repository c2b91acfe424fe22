/*
 * Checks how an animator moves its time, which events it raises and when, and how animations and
 * tweeners change a control. Most play tests use a ruler, an animation that writes the time it
 * shows into a log shared with the listener. steps() updates the animator, flushes the waiting
 * events and closes the step with a bar, so an expected text reads as time, events, bar. Later
 * tests apply sequences, composites and keyframes directly, without an animator, and the last one
 * drives tweeners through a juggler.
 */
#include "ui/animation/animator.h"

#include "base/time/tween.h"
#include "ui/animation/keyframes.h"
#include "ui/animation/tweener.h"
#include "ui/controls/group.h"
#include "ui_stage.h"

namespace {

using Event = kv_AnimationEvent;

struct Listener : kv_IBase {
  // sizeof counts the closing null too, so this cuts ten characters: the nine of "animation" and
  // the one behind them.
  void onEvent(kv_Event& event) { log->add(std::string(event.type.text).substr(sizeof "animation")); }
  void onTrigger(const kv_AnimationTrigger& trigger) { log->add('!' + trigger.Trigger); }
  kv_Ref<UiStage::Log> log;
};

// The bound animation writes the time that it shows into the log, as do the animator's events but for UPDATE.
struct AnimatorTest : testing::Test {
  AnimatorTest() { listener->log = log; }
  ~AnimatorTest() override { kv_ControlFactory::reset(); }

  kv_Ref<kv_TweenAnimation> ruler(double duration) const {
    const auto tween = kv_Make<kv_TweenAnimation>(-1, "", duration);
    // Running from 0 to the duration makes the value equal to the time in milliseconds.
    tween->drive([log = log](double time) { log->add(kv_NumberText(kv_Round(time))); }, 0, duration);
    return tween;
  }
  // The new animator replaces the one before, so a reference from an earlier call must not be used
  // again. Inserting the ruler is enough to have it bound, and the tests can play at once.
  kv_Animator& fresh(double duration, std::vector<kv_AnimationTrigger> triggers = {}) {
    animator = kv_Make<kv_Animator>();
    for (const auto* event : {&Event::START, &Event::END, &Event::LOOP, &Event::OVER})
      animator->addEventListener<&Listener::onEvent>(*event, listener.get());
    animator->addEventListener<&Listener::onTrigger>(Event::TRIGGER, listener.get());
    const auto animation = ruler(duration);
    animation->TriggerEventContainer = std::move(triggers);
    animator->InsertAnimation(animation);
    return *animator;
  }
  std::string steps(const std::vector<double>& milliseconds) {
    for (const double step : milliseconds) {
      // Update takes seconds, while durations and steps are in milliseconds.
      animator->Update(step / 1000);
      // Events wait in a queue after an update. Without the flush they would not land before this
      // step's bar.
      qd_EventHelper::ForceFlush();
      log->add("|");
    }
    return log->take();
  }
  kv_Ref<kv_TweenAnimation> slide(double duration, double from, double to, const char* path = "local_x") const {
    const auto tween = kv_Make<kv_TweenAnimation>(-1, "", duration);
    tween->TargetObject = box.get();
    tween->AnimationValueBegin = {{path, from}};
    tween->AnimationValueEnd = {{path, to}};
    return tween;
  }

  platform::TestClock clock;
  kv_Ref<UiStage::Log> log = kv_Make<UiStage::Log>();
  kv_Ref<Listener> listener = kv_Make<Listener>();
  kv_Ref<kv_Animator> animator;
  kv_Ref<kv_Group> box = kv_ControlFactory::Create<kv_Group>();
};

TEST_F(AnimatorTest, StepsShowTimesAndRaiseEvents) {
  using A = kv_Animator;
  const struct {
    double duration;
    // PlayAnimation takes the delay, the loops and whether a loop waits for the delay again. One
    // loop means two passes, -1 goes on looping, and -2 plays once, like 0.
    void (*play)(A&);
    // Time beyond an end goes into the next pass. With one loop the third 400 reaches 1200, shows
    // 1000 and loops, and the fourth shows 200 + 400 = 600. The fifth meets 1000 exactly and
    // raises nothing, as a pass ends when the time goes beyond it.
    std::vector<double> steps;
    // A stall raises one loop however many passes it covers: 60250 leaves 250, and the next 100
    // shows 350. The speed also counts for the delay, so at speed 2 a delay of 300 is over in the
    // second step of 100, and at speed 0 it does not end.
    const char* log;
  } cases[] = {
      {1000, [](A& a) { a.PlayAnimation(); }, {400, 400, 400, 400}, "400 start | 800 | 1000 end over | |"},
      {1000, [](A& a) { a.PlayAnimation(0, -2); }, {1500}, "1000 start end over |"},
      {1000,
       [](A& a) { a.PlayAnimation(0, 1); },
       {400, 400, 400, 400, 400, 400},
       "400 start | 800 | 1000 end loop | 600 | 1000 | 1000 end over |"},
      {1000, [](A& a) { a.PlayReverseAnimation(); }, {400, 400, 400}, "600 start | 200 | 0 end over |"},
      {1000, [](A& a) { a.PlayReverseAnimation(0, 1); }, {1250, 250}, "0 start end loop | 500 |"},
      {1000, [](A& a) { a.AnimationSpeed = 2, a.PlayAnimation(300); }, {100, 100, 100}, "| 0 start | 300 |"},
      {1000, [](A& a) { a.AnimationSpeed = 0, a.PlayAnimation(300); }, {5000}, "|"},
      {1000,
       [](A& a) { a.PlayAnimation(500, 1, true); },
       {500, 1200, 250, 100, 100},
       "0 start | 1000 end loop | | 0 | 100 |"},
      {1000, [](A& a) { a.PlayAnimation(0, -1); }, {60250, 100}, "1000 start end loop | 350 |"},  // a stall
      {1000, [](A& a) { a.GoToFrameStop(2000); }, {100}, "1000 |"},
      {1000, [](A& a) { a.GoToFramePlay(700, 100); }, {50, 50, 400}, "700 | 700 start | 1000 end over |"},
      {1000, [](A& a) { a.GoToFramePlayReverse(300); }, {200, 200}, "300 100 start | 0 end over |"},
      {1000, [](A& a) { a.PlayAnimation(), a.PlayAnimationByName("lost"); }, {100}, "100 start |"},
      {0, [](A& a) { a.PlayAnimation(); }, {10}, "0 start end over |"},
      {0, [](A& a) { a.PlayAnimation(0, -1); }, {10, 10}, "0 start end loop | 0 end loop |"},
      {0, [](A& a) { a.PlayAnimation(10); }, {20, 10}, "0 start | 0 end over |"},
  };
  for (const auto& test : cases) {
    test.play(fresh(test.duration));
    EXPECT_EQ(steps(test.steps), test.log);
  }
}

TEST_F(AnimatorTest, TriggersFireOnceAPassAndBelongToTheBinding) {
  fresh(1000, {{500, "half"}}).PlayAnimation(0, -1);
  // A trigger fires at the first step that reaches its frame, here 800 for 500, and is ready again
  // after the loop.
  EXPECT_EQ(steps({400, 400, 400, 400}), "400 start | 800 !half | 1000 end loop | 600 !half |");
  const auto other = ruler(2000);
  other->TriggerEventContainer = {{100, "early"}};
  animator->BindAnimation(other);
  // The new animation goes on from 600, and its trigger at 100 fires although that time was passed
  // before the binding.
  EXPECT_EQ(steps({100}), "700 !early |");

  fresh(1000, {{200, "a"}, {950, "b"}}).PlayReverseAnimation();
  // In reverse the comparison stays the same: at 900 the frame 200 counts as reached and 950 does
  // not.
  EXPECT_EQ(steps({100}), "900 start !a |");
}

TEST_F(AnimatorTest, AStepsEventsComeLateButStoppingTellsAtOnce) {
  fresh(100).addEventListener<&Listener::onEvent>(Event::UPDATE, listener.get());
  // Nothing plays yet, so this tells nothing, as the log below shows.
  animator->StopAnimation(true);
  animator->PlayAnimation();
  animator->Update(1);
  // The time is shown within Update, but the events wait for the flush that steps() makes.
  EXPECT_EQ(log->take(), "100");
  EXPECT_EQ(steps({0}), "start update end over |");

  animator->PlayAnimation(), animator->PlayAnimation();
  animator->StopAnimation(true);
  // Playing twice is still one play, and its end is told without a flush.
  EXPECT_EQ(log->take(), "over");

  animator->PlayAnimation();
  animator->Update(0.05);
  animator->dispose();
  EXPECT_EQ(steps({10}), "50 over |") << "what waited is dropped";
}

TEST_F(AnimatorTest, RealTimeCountsOnlyWhileItPlays) {
  clock.advance(60000);
  fresh(1000).setIsRealTick(true);
  // Neither this time nor the minute before may count, because the play has not begun.
  clock.advance(5000);
  animator->PlayAnimation();
  clock.advance(100);
  // The step is 0, so the 100 comes from the clock.
  EXPECT_EQ(steps({0}), "100 start |");

  // There is nothing to resume while it plays.
  EXPECT_FALSE(animator->ResumeAnimation());
  EXPECT_TRUE(animator->PauseAnimation());
  clock.advance(5000);
  EXPECT_EQ(steps({0}), "|");
  EXPECT_TRUE(animator->ResumeAnimation());
  clock.advance(150);
  // 100 before the pause and 150 after it; the 5000 between them are left out.
  EXPECT_EQ(steps({0}), "250 |");
  // The play head is a fraction of the duration: 250 of 1000.
  EXPECT_EQ(animator->CurrentPlayHead(), 0.25);
}

TEST_F(AnimatorTest, BundlesPlayTogetherOrInTurn) {
  const auto all = kv_Make<kv_CompositeAnimation>();
  const auto track = kv_Make<kv_SequenceAnimation>();
  all->InsertAnimation(track), all->InsertAnimation(ruler(100));
  track->InsertAnimation(ruler(300)), track->InsertAnimation(ruler(200));
  // The sequence adds up to 300 + 200, the composite takes its longest part, and what is inserted
  // into the inner bundle later still reaches the outer one.
  EXPECT_EQ(all->Duration, 500);
  // Times outside the range are held at the ends. At 250 the second ruler has not begun and writes
  // nothing. At 300 the first shows its end and the second its 0, and the short ruler stays at
  // 100.
  for (const auto& [time, shown] : {std::pair(-5, "0 0"), {250, "250 100"}, {300, "300 0 100"}, {900, "300 200 100"}}) {
    all->ApplyAnimation(time);
    EXPECT_EQ(log->take(), shown) << time;
  }
  track->RemoveAnimation(track->GetAnimationByIndex(0));
  EXPECT_EQ(all->Duration, 200);
  // The sequence is now passed over, and the 50 comes from the ruler beside it.
  track->IsApplyAnimation = false;
  all->ApplyAnimation(50);
  EXPECT_EQ(log->take(), "50");
}

TEST_F(AnimatorTest, KeyframesSetPropertiesAndMeetTheirEnds) {
  const auto track = kv_Make<kv_SequenceAnimation>();
  const auto held = kv_Make<kv_ValueAnimation>(-1, "", 100);
  held->TargetObject = box.get();
  held->AnimationValue = {{"local_x", 7}};
  track->InsertAnimation(slide(200, 0, 100)), track->InsertAnimation(held), track->InsertAnimation(slide(0, 1, 40));
  // 50 of 200 gives 25. At 200 the held value wins over the first slide's end of 100, because the
  // later keyframe is applied last. At 300 the slide without a duration goes straight to its end.
  for (const auto& [time, x] : {std::pair(50, 25), {200, 7}, {299, 7}, {300, 40}}) {
    track->ApplyAnimation(time);
    EXPECT_EQ(box->local_x(), x) << time;
  }

  std::vector<std::string> easings;
  kv_Transitions::MakeTransitionList(easings);
  // Whatever the curve does on its way, it has to land exactly on the end value.
  for (const std::string& easing : easings) {
    const auto tween = slide(150, 0, 80);
    tween->Easing = kv_Transitions::getTransition(easing);
    tween->ApplyAnimation(150);
    EXPECT_EQ(box->local_x(), 80) << easing;
  }
}

TEST_F(AnimatorTest, AFinderGoesBeforeTheTargetAndADisposedTargetIsNone) {
  const auto parent = kv_ControlFactory::Create<kv_Group>();
  const auto tween = slide(100, 0, 10, "width"), above = slide(100, 0, 30, "Parent.height");
  tween->TargetFinder = [](kv_CoreControl* owner) { return owner->Parent(); };
  // There is no parent yet. The finder yields none, so the box itself takes the width, half of 10,
  // while the path through Parent does nothing.
  above->ApplyAnimation(100), tween->ApplyAnimation(50, box.get());
  parent->AddChild(box);
  // Now the finder's result goes before the box, which keeps its 5 while the parent gets 10.
  above->ApplyAnimation(100), tween->ApplyAnimation(100, box.get());
  EXPECT_EQ(std::tuple(box->width(), parent->width(), parent->height()), std::tuple(5, 10, 30));

  box->dispose();
  tween->ApplyAnimation(100, box.get());
  // Had the disposed box still been a target, its width would now be 10.
  EXPECT_EQ(box->width(), 5);
}

TEST_F(AnimatorTest, ACloneHasKeyframesOfItsOwn) {
  const auto original = kv_Make<kv_SequenceAnimation>(3, "move");
  original->InsertAnimation(slide(100, 0, 10));
  const auto copy = original->Clone();
  const auto other = kv_ControlFactory::Create<kv_Group>();
  // The copy's keyframe gets another target, which must leave the original's keyframe on the box.
  auto& keyframe = dynamic_cast<kv_TweenAnimation&>(*dynamic_cast<kv_SequenceAnimation&>(*copy).GetAnimationByIndex(0));
  keyframe.TargetObject = other.get();
  original->ApplyAnimation(50);
  original->dispose();
  copy->ApplyAnimation(100);
  // The original moved the box halfway, and the copy still plays to its end after the original was
  // disposed.
  EXPECT_EQ(std::pair(box->local_x(), other->local_x()), std::pair(5, 10));
  // The cloned keyframe must point to the copy as its parent and not to the original.
  EXPECT_EQ(keyframe.Parent.lock().get(), copy.get());
}

TEST_F(AnimatorTest, WhatAKeyframeCallsMayEndThePlayOrItsControl) {
  // The given function runs inside the update, with a slide still to come in the same composite,
  // so it cuts the play short in mid-step.
  const auto playing = [&](kv_Call<double> function) {
    const auto tween = kv_Make<kv_TweenAnimation>(-1, "", 100);
    tween->drive(std::move(function), 0, 1);
    const auto all = kv_Make<kv_CompositeAnimation>();
    all->InsertAnimation(tween), all->InsertAnimation(slide(100, 0, 10));
    animator = &box->GetAnimator();
    animator->addEventListener<&Listener::onEvent>(Event::OVER, listener.get());
    animator->BindAnimation(all), animator->PlayAnimation();
  };
  playing([&](double) { animator->StopAnimation(true); });
  EXPECT_EQ(steps({500, 500}), "over | |");
  playing([&](double) { animator->RemoveAnimation(animator->BoundAnimation()); });
  // Removing the bound animation ends the play without an "over".
  EXPECT_EQ(steps({500, 500}), "| |");
  // The box is taken out of the fixture and disposed in the middle of its own update. This has to
  // be the last run, because box is null afterwards.
  playing([&](double) { std::exchange(box, nullptr)->dispose(); });
  EXPECT_EQ(steps({500, 500}), "over | |");
}

TEST_F(AnimatorTest, ATweenerFillsWhatItLacksFromTheControl) {
  const auto juggler = kv_Make<kv_Juggler>();
  const struct {
    const char* target;
    std::optional<double> source, destination;
    // The scale is 2 before the start, and a missing end is taken from it: to 4 it passes 3, and
    // from 6 it passes 4 on the way back to 2. Capitals in the name make no difference. "opacity"
    // and "size" leave the scale alone, and "done" is not called for them.
    const char* scales;  // at once, halfway, at the end
  } cases[] = {{"scale_x", {}, 4, "2 3 done 4"},  {"Scale_X", 6, {}, "6 4 done 2"}, {"SCALE_X", 0, 1, "0 0.5 done 1"},
               {"scale_x", {}, {}, "2 2 done 2"}, {"opacity", 0, 1, "2 2 2"},       {"size", 0, 1, "2 2 2"}};
  const auto tweener = [&](const auto& test) {
    const auto made = kv_Make<kv_UITweener>();
    made->property = kv_EUITweenTargetType::toEnum(test.target);
    made->duration = 1;
    if (test.source) made->SetSrcValue(*test.source);
    if (test.destination) made->SetDestValue(*test.destination);
    // This must come before Start, since the tweener fills in a missing source or destination from
    // the control.
    box->setScale_x(2);
    made->Start(*box, [&] { log->add("done"); });
    return made;
  };
  for (const auto& test : cases) {
    tweener(test);
    // The step of 0 shows the beginning, and two halves make up the duration of one second.
    for (const double elapsed : {0.0, 0.5, 0.5}) juggler->Update(elapsed), log->add(kv_NumberText(box->scale_x()));
    EXPECT_EQ(log->take(), test.scales) << test.target;
  }
  tweener(cases[0])->dispose();
  juggler->Update(1);
  // A whole second would have brought the scale to 4 if the disposed tweener still ran.
  EXPECT_EQ(box->scale_x(), 2);
  juggler->dispose();
}

}  // namespace

/*
 * Runs tweens through a juggler and compares a log of their callbacks with the expected order and
 * values. A test builds tweens with move, feeds elapsed seconds to frames and reads one stretch of
 * log per frame, closed by a bar. Animated values live in one sprite, so tweens on it see each
 * other's results. The shared event and time helpers are reset beforehand, and the juggler is
 * disposed of afterwards.
 */
#include "base/time/tween.h"

#include <gtest/gtest.h>

#include <stdexcept>

#include "base/events/event_helper.h"
#include "base/maths/numbers.h"
#include "base/time/time_helper.h"
#include "support/timeline.h"

namespace {

struct Sprite : kv_IBase {
  double x() const { return m_x; }
  void setX(double value) { m_x = value; }
  double m_x = 0, alpha = 1;
};

struct Tweens : testing::Test {
  Tweens() { qd_EventHelper::reset(), qd_TimeHelper::reset(); }
  ~Tweens() override { juggler->dispose(); }

  // Builds a tween on x that logs its callbacks, and adds it to the juggler. Values are logged
  // rounded to three decimals.
  kv_Ref<kv_Tween> move(double time, double to, std::string_view transition = "linear") {
    auto tween = kv_Tween::fromPool(time, transition);
    tween->animate<&Sprite::x, &Sprite::setX>(sprite.get(), to);
    tween->onStart = [this] { note("start"); };
    tween->onUpdate = [this] { note(kv_NumberText(qd_TimeHelper::Trim(sprite->m_x))); };
    tween->onRepeat = [this] { note("repeat"); };
    tween->onComplete = [this] { note("complete"); };
    juggler->add(tween);
    return tween;
  }
  void note(const std::string& what) { log += (log.empty() ? "" : " ") + what; }
  std::string frames(std::initializer_list<double> seconds) {
    log.clear();
    for (double elapsed : seconds) {
      juggler->Update(elapsed);
      // Flushes queued events before the frame ends, so a tween that finished is gone by the next
      // update.
      qd_EventHelper::ForceFlush();
      note("|");
    }
    return log;
  }

  platform::TestClock clock;
  kv_Ref<kv_Juggler> juggler = kv_Make<kv_Juggler>();
  kv_Ref<Sprite> sprite = kv_Make<Sprite>();
  std::string log;
};

TEST_F(Tweens, MovesFromWhatItFindsAtItsFirstStep) {
  auto tween = move(1, 100);
  tween->animate<&Sprite::alpha>(sprite.get(), 0);
  tween->setDelay(0.5);
  // Set after animate, yet it is the starting value, because that is read at the first step. After
  // 0.7 s less 0.5 s of delay x is 20 + 80 * 0.2 = 36.
  sprite->m_x = 20;
  EXPECT_EQ(frames({0.4, 0, 0.3, 0.4, 0.9, 1}), "| | start 36 | 68 | 100 complete | |");
  EXPECT_EQ(sprite->alpha, 0);
  EXPECT_FALSE(juggler->contains(tween.get()));
}

TEST_F(Tweens, BouncesWithDelayRepeatAndReverse) {
  auto tween = move(1, 10);
  tween->repeatCount = 3;
  tween->repeatDelay = 0.5;
  tween->reverse = true;
  // 2 s are 1 s of the first cycle, 0.5 s of delay and half of the way back.
  EXPECT_EQ(frames({2}), "start 10 repeat 5 |");  // the time left over runs on through the delay
  EXPECT_EQ(tween->repeatCount, 2);
  EXPECT_EQ(frames({0.25, 0.25, 0.5, 0.6, 1}), "2.5 | 0 repeat | | 6 | 10 complete |");

  tween = move(1, 0, "easeIn");
  // Zero means without end, so this tween has to be removed by hand.
  tween->repeatCount = 0;
  tween->roundToInt = true;
  // Ease-in is cubic here: half of the time gives 10 - 10 * 0.125 = 8.75, rounded to 9. The next 3
  // s finish that cycle, run two more and end in the middle of another.
  EXPECT_EQ(frames({0.5, 3}), "start 9 | 0 repeat 0 repeat 0 repeat 9 |");
  juggler->remove(tween.get());
  EXPECT_EQ(frames({1}), "|");
}

TEST_F(Tweens, RealTimeGoesOnDuringAPauseAndStartsWhenAdded) {
  clock.advance(60000);
  juggler->Update(0);
  auto tween = move(1, 10);
  tween->useRealTime = true;
  clock.advance(200);
  // No elapsed time is passed in; the 200 ms come from the real clock and exclude the minute
  // before the tween was added.
  EXPECT_EQ(frames({0}), "start 2 |");

  juggler->dispose();
  clock.advance(60000);
  juggler = kv_Make<kv_Juggler>();  // its first update measures from here
  move(1, 10)->useRealTime = true;
  clock.advance(500);
  // Half a second from 2 to 10 gives 6.
  EXPECT_EQ(frames({0}), "start 6 |");
}

TEST_F(Tweens, NextTweenFollowsAndAnewOneStays) {
  auto first = move(1, 10), second = move(1, 0);
  // The second tween waits outside the juggler until the first one completes and brings it in.
  juggler->remove(second.get());
  first->nextTween = second;
  EXPECT_EQ(frames({1, 0.5, 0.5}), "start 10 complete | start 5 | 0 complete |");

  int rounds = 0;
  auto again = move(1, 10);
  kv_Call<> restart = [&] {
    note("again");
    if (++rounds == 3) return;
    // Clearing drops the callbacks too, so they are set again before the tween is added and no
    // further "start" is logged. The tween must survive being added from its own completion,
    // although it was about to leave.
    again->clear(1);
    again->animate<&Sprite::x, &Sprite::setX>(sprite.get(), 10 * (rounds + 1));
    again->onUpdate = [this] { note(kv_NumberText(sprite->m_x)); };
    again->onComplete = restart;
    juggler->add(again);
  };
  again->onComplete = restart;
  // The 0.5 s left over from the first frame are not passed on: the next one shows 15, halfway
  // from 10 to 20.
  EXPECT_EQ(frames({1.5, 0.5, 0.5, 1, 1}), "start 10 again | 15 | 20 again | 30 again | |");
  EXPECT_FALSE(juggler->contains(again.get()));
}

TEST_F(Tweens, ShorterTimeThanHasPassedEndsTheCycle) {
  auto tween = move(1, 10);
  frames({0.8});
  tween->resetTargetValue(0, 100, 0);
  // The new time of 0 is shorter than the 0.8 s that have passed, so the next update goes straight
  // to the new target.
  EXPECT_EQ(frames({0.1, 0.1}), "100 complete | |");

  tween = move(1, 0);
  tween->repeatCount = 0;
  frames({0.8});
  tween->resetTargetValue(0, 0, 0.5);
  // x stood at 20 when the target was reset, and that becomes the new start. The old cycle ends at
  // 0, then 0.25 of 0.5 s lead halfway from 20 to 0.
  EXPECT_EQ(frames({0.25}), "0 repeat 10 |");
}

TEST_F(Tweens, PooledTweenBringsNothingAlong) {
  auto tween = move(1, 10);
  tween->nextTween = move(1, 50);
  juggler->remove(tween->nextTween.get());
  const kv_Tween* address = tween.get();
  const kv_Weak<kv_Tween> observer(tween.get());
  frames({1});  // "removed" is on its way when the tween goes back
  tween->resetTargetValue(0, 0, 2);
  juggler->add(tween);
  juggler->Update(1);
  kv_Tween::toPool(tween);
  // Giving it back twice must not put it into the pool twice.
  kv_Tween::toPool(tween);
  EXPECT_FALSE(juggler->contains(tween.get()));
  // The pool may not hand out a tween while someone else still refers to it.
  EXPECT_NE(kv_Tween::fromPool(1).get(), address);  // still held here
  // The replacement is fetched while the old tween is still referenced, and the old reference is
  // then moved into the pool.
  kv_Tween::toPool(std::exchange(tween, kv_Tween::fromPool(1)));

  tween = nullptr;
  auto released = kv_Tween::fromPool(1);
  const kv_Weak<kv_Tween> old(released.get());
  address = released.get();
  kv_Tween::toPool(std::move(released));
  std::vector<kv_Ref<kv_Tween>> taken;
  while (taken.empty() || (taken.back().get() != address && taken.size() < 20)) taken.push_back(kv_Tween::fromPool(1));
  EXPECT_EQ(taken.back().get(), address);
  // The same memory is in use again, but a weak reference from its earlier life must not reach the
  // new one.
  EXPECT_FALSE(old.lock());
  EXPECT_FALSE(taken.back()->nextTween || taken.back()->onRepeat);
  juggler->add(taken.back());
  // The silent frames show that no callback or target was carried over.
  EXPECT_EQ(frames({1, 1}), "| |");
}

TEST_F(Tweens, ComeAndGoDuringAnUpdate) {
  auto a = move(1, 10), b = move(1, 10), c = move(1, 10);
  kv_Ref<kv_Tween> late;
  a->onUpdate = [&] {
    note("a");
    if (late) return;
    juggler->remove(b.get());
    late = move(1, 10);
    throw std::runtime_error("broken");  // c goes on
  };
  c->onUpdate = [&] { note("c"); };
  // b is removed before its turn and late has to wait for the next frame. There a sets x to 2, c
  // to 1 + 9 * 0.2 = 2.8, and late starts from that: 2.8 + 7.2 * 0.1 = 3.52.
  EXPECT_EQ(frames({0.1, 0.1}), "start a start c | a c start 3.52 |");
  a->onUpdate = [&] { juggler->clear(); };
  // Clearing from within a's callback also keeps c from running in the same update.
  EXPECT_EQ(frames({0.1, 0.1}), "| |");
}

TEST_F(Tweens, ErrorAtTheEndDoesNotKeepWhatFollowsWaiting) {
  auto tween = move(1, 10);
  tween->onUpdate = [] { throw std::runtime_error("broken"); };
  tween->nextTween = kv_Tween::fromPool(1);
  // The update's exception is contained, so completion is still reported and the next tween is
  // added.
  EXPECT_EQ(frames({1}), "start complete |");
  EXPECT_FALSE(juggler->contains(tween.get()));
  EXPECT_TRUE(juggler->contains(tween->nextTween.get()));
}

TEST_F(Tweens, WriteNothingOnceTheirTargetIsGone) {
  move(1, 10)->onUpdate = nullptr;
  frames({0.5});
  // Keeps the sprite's memory alive after dispose, so its last value can be read. The tween still
  // completes, but x stays at 5.
  auto watched = sprite;
  sprite->dispose();
  EXPECT_EQ(frames({0.5}), "complete |");
  EXPECT_EQ(watched->m_x, 5);
}

}  // namespace

/*
 * Drives a schedule manager frame by frame with a test clock and compares what was called, and
 * when, with an expected line of text. A frame advances the clock, updates the manager with the
 * ticks that passed and then flushes the queued events, because a schedule's end is announced by
 * an event. The last test covers an object pool on its own. Event and time helpers are global, so
 * the fixture resets them first.
 */
#include "base/events/event_schedule.h"

#include <gtest/gtest.h>

#include <vector>

#include "base/events/event_helper.h"
#include "base/lists/object_pool.h"
#include "base/time/time_helper.h"
#include "support/timeline.h"

namespace {

struct Schedules : testing::Test {
  Schedules() { qd_EventHelper::reset(), qd_TimeHelper::reset(); }
  ~Schedules() override { manager->dispose(); }

  // Eight frames a second.
  std::string frames(int count) {
    for (; count > 0; --count) {
      // The time passed is measured by the tick count instead of being taken as 125 ms, so the
      // manager sees what the time helper reports, also during a pause.
      const auto before = qd_TimeHelper::GetTickCount();
      clock.advance(125);
      manager->Update(double(qd_TimeHelper::GetTickCount() - before) / 1000);
      qd_EventHelper::ForceFlush();
    }
    return log.take();
  }
  kv_Call<> say(const std::string& what) {
    return [this, what] { log(what); };
  }

  platform::TestClock clock;
  Timeline log;
  kv_Ref<kv_EventScheduleMgr> manager = kv_Make<kv_EventScheduleMgr>();
};

struct Listener : kv_IBase {
  void hear(kv_Event&) { ++heard; }
  int heard = 0;
};

TEST_F(Schedules, CountdownWaitsDuringAPause) {
  for (int second = 0; second < 4; ++second) manager->RegistDuration(second, say(std::to_string(second)));
  manager->RegistDuration(2, say("real"))->SetUseRealTick(true);
  EXPECT_EQ(frames(15), "0@125 1@1000");
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_BattleEffect);
  manager->RegistDuration(0, say("soon"));
  EXPECT_EQ(frames(50), "real@2000");
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_BattleEffect);
  // By the pause 1875 ms had passed, so the 2 s countdown lacks 125 ms. The pause ends after 65
  // frames, at 8125 ms, and the next frame completes it at 8250. The one of 3 s needs another 1000
  // ms.
  EXPECT_EQ(frames(30), "2@8250 soon@8250 3@9250");
}

TEST_F(Schedules, IntervalCallsOnceAnUpdateUntilRemoved) {
  kv_Ref<kv_EventSchedule> schedule;
  int calls = 0;
  // The interval of 30 ms would fit four times into a frame of 125 ms, yet it is called once per
  // update. A schedule added during an update waits for the next one, even with a duration of 0.
  schedule = manager->RegistInterval(0.03, [&] {
    log("tick");
    if (++calls == 2) manager->Remove(schedule), manager->RegistDuration(0, say("next"));
  });
  EXPECT_EQ(frames(5), "tick@125 tick@250 next@375");
  EXPECT_FALSE(manager->contains(schedule.get()));
}

TEST_F(Schedules, OnlyCallIsMadeOnceThoughItsEndIsDeliveredLate) {
  auto listener = kv_Make<Listener>();
  auto owner = kv_Make<Listener>();
  auto schedule = manager->RegistDuration(0.1, say("once"));
  schedule->addEventListener<&Listener::hear>(kv_EventSchedule::REMOVED, listener.get());
  manager->RegistDuration(0.1, {owner.get(), say("never")})
      ->addEventListener<&Listener::hear>(kv_EventSchedule::REMOVED, listener.get());
  owner->dispose();
  // While events are held back, the finished schedule stays in the manager. Its callback must not
  // run again in the four further frames.
  qd_EventHelper::setPause(true);
  EXPECT_EQ(frames(5), "once@125");
  EXPECT_TRUE(manager->contains(schedule.get()));
  qd_EventHelper::setPause(false);
  // The schedule whose owner was disposed of never calls, but its removal is announced as well.
  EXPECT_EQ(listener->heard, 2);
  EXPECT_FALSE(manager->contains(schedule.get()));
}

// A handle that was kept too long must not reach the schedule of somebody else.
TEST_F(Schedules, LateRemoveTouchesNobodyElse) {
  auto stale = manager->RegistDuration(0.1, nullptr);
  frames(1);
  manager->Remove(stale);
  // The stale handle is still held here, so its object must not be handed out again for one of
  // these.
  std::vector<kv_Ref<kv_EventSchedule>> others(20);
  for (auto& other : others) other = manager->RegistDuration(0.1, say("x"));
  manager->Remove(stale);
  for (auto& other : others) EXPECT_NE(other, stale);
  // Twenty times the six characters of "x@250 ", less the final blank.
  EXPECT_EQ(frames(1).size(), 20 * std::string("x@250 ").size() - 1);
}

TEST_F(Schedules, ClearDuringAnUpdateEndsThemAll) {
  // clear() ends the running schedule and "old", whose turn would have come in the same update.
  // What is registered after clear() survives and runs one frame later.
  manager->RegistInterval(0.1, [&] { manager->clear(), manager->RegistDuration(0.1, say("new")); });
  manager->RegistInterval(0.1, say("old"));
  EXPECT_EQ(frames(3), "new@250");
}

struct Pooled : kv_IBase {};

TEST(ObjectPool, KeepsSixteenAndGivesTheOldestFirst) {
  kv_ObjectPool<Pooled> pool;
  std::vector<kv_Ref<Pooled>> objects(17);
  for (auto& object : objects) object = kv_Make<Pooled>();
  std::vector<Pooled*> addresses(17);
  std::ranges::transform(objects, addresses.begin(), &kv_Ref<Pooled>::get);
  for (auto& object : objects) pool.toPool(object);
  // Keeps the seventeenth object alive. Were it freed, a new object could get the same address and
  // the comparison at the end would mean nothing.
  const auto last = objects.back();
  objects.clear();
  for (int i = 0; i < 16; ++i) {
    EXPECT_EQ(objects.emplace_back(pool.fromPool()).get(), addresses[std::size_t(i)]);
    EXPECT_FALSE(objects.back()->IsGone());
  }
  EXPECT_NE(pool.fromPool(), last);
  pool.toPool(nullptr);
}

}  // namespace

/*
 * Tests what runs later than it was asked for: delayed calls, requests that wait for an answer,
 * and events queued until a flush. They share one global queue, which the fixture resets, and one
 * test clock that moves time forward and lets due work run. Callbacks write to a timeline, whose
 * text shows order and time together. Much of this concerns what goes wrong on the way: callbacks
 * that throw, owners that vanish, work that takes too long.
 */
#include <gtest/gtest.h>

#include <cmath>
#include <stdexcept>

#include "base/debugger.h"
#include "base/events/event_dispatcher.h"
#include "base/events/event_helper.h"
#include "base/events/pending_request.h"
#include "platform/loop.h"
#include "support/timeline.h"

namespace {

using qd_EventHelper::DispatchEvent;

struct LateCalls : testing::Test {
  LateCalls() { qd_EventHelper::reset(); }
  // The clock starts at 10000, yet the timeline counts from the start of the test: a call after
  // 100 ms is logged as @100.
  platform::TestClock clock{10000};
  Timeline log;
};

struct Owner : kv_IBase {};

TEST_F(LateCalls, RunEarliestFirstAndSurviveErrorsAndLostOwners) {
  auto owner = kv_Make<Owner>();
  DispatchEvent(300, [&] { log("c"); });
  DispatchEvent(100, [&] {
    log("a");
    DispatchEvent(0, [&] { log("inner"); });
  });
  DispatchEvent(200, [&] { throw std::runtime_error("broken"); });
  DispatchEvent(200, [&] { log("b"); });
  DispatchEvent(200, {owner.get(), [&] { log("never"); }});
  const int cancelled = DispatchEvent(250, [&] { log("never"); });
  owner->dispose();
  EXPECT_TRUE(qd_EventHelper::CancelEvent(cancelled));
  EXPECT_FALSE(qd_EventHelper::CancelEvent(cancelled));
  EXPECT_FALSE(qd_EventHelper::CancelEvent(-1));
  EXPECT_EQ(DispatchEvent(0, nullptr), -1);
  // A delay that is not a number counts as due at once.
  DispatchEvent(NAN, [&] { log("no time"); });
  EXPECT_EQ(log.take(), "");
  clock.advance(1000);
  // "inner" is added while "a" runs and has no delay, so it still comes at 100, before the calls
  // at 200. The error thrown at 200 doesn't keep "b" from running.
  EXPECT_EQ(log.take(), "no time@0 a@100 inner@100 b@200 c@300");
}

TEST_F(LateCalls, EarlierCallWakesTheQueueBeforeALaterOne) {
  DispatchEvent(5000, [&] { log("late"); });
  // The queue is already waiting for 5000 ms and has to be woken sooner. The same holds for
  // "between", due at 10 + 20 = 30.
  DispatchEvent(10, [&] {
    log("early");
    DispatchEvent(20, [&] { log("between"); });
  });
  clock.advance(6000);
  EXPECT_EQ(log.take(), "early@10 between@30 late@5000");
}

TEST_F(LateCalls, FlushStopsAfterItsTimeAndGoesOnSoon) {
  for (auto name : {"a", "b", "c"})
    DispatchEvent(0, [this, name] {
      // Makes each call appear to take 30 ms.
      clock.set(platform::nowMs() + 30);
      log(name);
    });
  qd_EventHelper::ForceFlush();
  // After one call 30 ms are used and the flush goes on; after two it is 60 and it stops. "c" then
  // starts 1 ms later and logs at 61 + 30 = 91.
  EXPECT_EQ(log.take(), "a@30 b@60");
  clock.advance(1);
  EXPECT_EQ(log.take(), "c@91");
}

TEST_F(LateCalls, PauseHoldsEverythingAndItsEndFlushes) {
  qd_EventHelper::setPause(true);
  DispatchEvent(20, [&] { log("b"); });
  DispatchEvent(10, [&] { log("a"); });
  clock.advance(100);
  qd_EventHelper::ForceFlush();
  EXPECT_EQ(log.take(), "");
  qd_EventHelper::setPause(false);
  // Both were due long ago; they run when the pause ends, still sorted by their due time.
  EXPECT_EQ(log.take(), "a@100 b@100");
}

TEST_F(LateCalls, ALostConnectionEndsEveryRequestWhateverTheOthersDo) {
  kv_PendingRequest last{[&] { log("last"); }}, broken{[] { throw std::runtime_error("broken"); }}, answered;
  last.begin(), broken.begin(), answered.begin(), answered.end();
  EXPECT_NO_THROW(kv_PendingRequest::endAll());
  EXPECT_FALSE(last.isUnderWay() || broken.isUnderWay());
  // "broken" throws when it is ended, and "last" must still be told. "answered" was already ended
  // by its answer.
  EXPECT_EQ(log.take(), "last@0");
}

TEST_F(LateCalls, ARequestIsLostOnceItsServerHasBeenSilentForLong) {
  kv_PendingRequest silent{[&] { log("silent"); }}, answered{[&] { log("answered"); }};
  silent.begin(), answered.begin();
  clock.advance(20000);
  silent.begin(), answered.end();
  clock.advance(20000);
  EXPECT_TRUE(silent.isUnderWay());
  clock.advance(20000);
  EXPECT_FALSE(silent.isUnderWay());
  // 30 s after 20000, when "silent" was begun again and the other request was answered.
  EXPECT_EQ(log.take(), "silent@50000");
  // Begun twice and ended once, so one request stays open. The answer after 20 s starts the wait
  // anew, and 20 s later it isn't over.
  answered.begin(), answered.begin();
  clock.advance(20000);
  answered.end();
  clock.advance(20000);
  EXPECT_TRUE(answered.isUnderWay()) << "the server is busy, but speaks";
  clock.set(platform::nowMs() + 60000), qd_EventHelper::ForceFlush();
  EXPECT_TRUE(answered.isUnderWay()) << "a phone that slept has yet to read the answer";
}

const kv_EventType<std::string> SAID{"said"};
const kv_EventType<> OTHER{"other"};

struct Listener : kv_IBase {
  Listener(Timeline& log, std::string name) : log(log), name(std::move(name)) {}
  void hear(const std::string& word) {
    log(name + ":" + word);
    if (onHear) onHear();
  }
  void hearAndStop(kv_Event& event, const std::string& word) {
    log(name + "!" + word);
    event.StopPropagation();
  }
  Timeline& log;
  std::string name;
  kv_Call<> onHear;
};

TEST_F(LateCalls, EventsReachThoseWhoListenAtTheFlush) {
  auto source = kv_Make<kv_EventDispatcher>();
  auto a = kv_Make<Listener>(log, "a"), b = kv_Make<Listener>(log, "b"), c = kv_Make<Listener>(log, "c");
  // Nobody listens at this moment, so the event is dropped; listeners added before the flush don't
  // get it.
  source->dispatchEventWith(SAID, "nobody");
  // Adding the same listener twice must not make it hear twice.
  for (int twice = 0; twice < 2; ++twice) source->addEventListener<&Listener::hear>(SAID, a.get());
  source->addEventListener<&Listener::hear>(SAID, b.get());
  a->onHear = [&] { throw std::runtime_error("broken listener"); };
  b->onHear = [&] { source->dispatchEventWith(SAID, "again"), b->onHear = nullptr; };
  for (auto word : {"x", "y"}) source->dispatchEventWith(SAID, word);
  EXPECT_EQ(log.take(), "");
  clock.advance(0);
  // "a" throws before "b" has its turn, so "b" hears neither event, but "y" is still delivered to
  // "a".
  EXPECT_EQ(log.take(), "a:x@0 a:y@0");  // the error ended the delivery of that event only
  a->onHear = nullptr;
  source->dispatchEventWith(SAID, "z");
  clock.advance(0);
  EXPECT_EQ(log.take(), "a:z@0 b:z@0 a:again@0 b:again@0");

  source->dispatchEventWith(SAID, "lost");
  // Disposing of the source before the flush drops what it had queued.
  source->dispose();
  clock.advance(0);
  EXPECT_EQ(log.take(), "");
}

// As late calls do: a server can send any number of messages that each raise one.
TEST_F(LateCalls, EventsThatTakeLongLeaveTheRestToTheNextFlush) {
  auto source = kv_Make<kv_EventDispatcher>();
  auto a = kv_Make<Listener>(log, "a");
  source->addEventListener<&Listener::hear>(SAID, a.get());
  a->onHear = [&] { clock.set(platform::nowMs() + 30); };
  for (auto word : {"1", "2", "3", "4", "5"}) source->dispatchEventWith(SAID, word);
  qd_EventHelper::ForceFlush();
  // "a" logs before it moves the clock, hence @0 and @30. With 60 ms used the flush stops, and it
  // resumes 1 ms later. "new" has to queue behind the three left over.
  EXPECT_EQ(log.take(), "a:1@0 a:2@30");
  source->dispatchEventWith(SAID, "new");
  a->onHear = nullptr;
  clock.advance(10);
  EXPECT_EQ(log.take(), "a:3@61 a:4@61 a:5@61 a:new@61");
}

struct Failing : kv_EventDispatcher {
  void recover() { SetVitalTag(kv_VitalType::READY); }
};

TEST_F(LateCalls, EventsArriveAgainOnceTheirSourceHasRecovered) {
  auto source = kv_Make<Failing>();
  auto a = kv_Make<Listener>(log, "a");
  source->addEventListener<&Listener::hear>(SAID, a.get());
  source->dispatchEventWith(SAID, "lost");
  // The queued event is lost because its source is in an error state when the flush comes.
  source->setErrorTag(5);
  clock.advance(0);
  source->recover();
  source->dispatchEventWith(SAID, "x");
  // Drops "x" from the queue. "y" shows that the source can still queue events after that.
  qd_EventHelper::reset();
  source->dispatchEventWith(SAID, "y");
  clock.advance(0);
  EXPECT_EQ(log.take(), "a:y@0");
}

TEST_F(LateCalls, DeliveryUnderWayKeepsItsListeners) {
  auto source = kv_Make<kv_EventDispatcher>();
  auto a = kv_Make<Listener>(log, "a"), b = kv_Make<Listener>(log, "b"), c = kv_Make<Listener>(log, "c");
  source->addEventListener<&Listener::hear>(SAID, a.get());
  source->addEventListener<&Listener::hear>(SAID, b.get());
  // Changes made during a delivery count from the next event on: "b" still hears "x", and "c"
  // hears nothing before "y".
  a->onHear = [&] {
    source->removeEventListener<&Listener::hear>(SAID, b.get());
    source->addEventListener<&Listener::hear>(SAID, c.get());
  };
  source->dispatchEventNow(SAID, "x");
  EXPECT_EQ(log.take(), "a:x@0 b:x@0");
  source->dispatchEventNow(SAID, "y");
  EXPECT_EQ(log.take(), "a:y@0 c:y@0");
  source->removeEventListenerAll(SAID);
  source->addEventListener<&Listener::hearAndStop>(SAID, a.get());
  source->addEventListener<&Listener::hear>(SAID, b.get());
  source->dispatchEventNow(SAID, "z");
  // "a" stops the event, so "b", which was added after it, isn't reached.
  EXPECT_EQ(log.take(), "a!z@0");
  EXPECT_FALSE(source->hasEventListener(OTHER));
}

}  // namespace

/*
 * Tests the main loop: timers, jobs posted by other threads, window notifications, activation and
 * the reporting of errors. Timers run on a test clock, so due times are exact and nothing waits.
 * An exception in a job or notification goes to the uncaught handler and the loop carries on until
 * exit() gives run() its result.
 */
#include "platform/loop.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <thread>

#include "platform/clock.h"
#include "platform/system/call_stack.h"

void throwsHere() { throw std::runtime_error("broken"); }

namespace {

using platform::Timer;

struct Log {
  std::string text;
  void operator()(const std::string& word) { text += word + '@' + std::to_string(platform::nowMs()) + ' '; }
};

TEST(Loop, TimersRunInDueOrderEachAtItsOwnTime) {
  platform::TestClock clock(1000);
  Log log;
  Timer late(300, 1), repeating(100, 2), now(0, 1), never(50);
  late.onTimer = [&] { log("late"); };
  repeating.onTimer = [&] { log("again"); };
  now.onTimer = [&] { log("now"); };
  for (auto* timer : {&late, &repeating, &now, &never}) timer->start();
  EXPECT_EQ(log.text, "");
  never.stop();
  // Each handler sees its own due time, not the 2000 at which the clock ends: the repeating timer
  // runs at 1100 and 1200, its two times, and the late one at 1300.
  clock.advance(1000);
  EXPECT_EQ(log.text, "now@1000 again@1100 again@1200 late@1300 ");
  EXPECT_FALSE(repeating.running());
  EXPECT_EQ(platform::nowMs(), 2000);
}

TEST(Loop, LateTimerRunsOnceAndOneWithoutDelayDoesNotHoldTheLoop) {
  platform::TestClock clock(0);
  int late = 0, quick = 0;
  Timer a(10), b(0);
  a.onTimer = [&] { ++late; };
  b.onTimer = [&] { ++quick; };
  a.start();
  b.start();
  // By 95 the 10 ms timer has missed several due times, but it runs once and not again at the same
  // time. The one without delay runs once a turn; otherwise turn() would never return.
  clock.set(95);
  platform::turn(0);
  EXPECT_EQ(late, 1);
  EXPECT_EQ(quick, 1);
  platform::turn(0);
  EXPECT_EQ(late, 1);
  EXPECT_EQ(quick, 2);
}

TEST(Loop, JobsOfOtherThreadsArriveInOrderAndErrorsDoNotEndIt) {
  std::string log;
  platform::setUncaughtHandler([&](std::exception_ptr error) {
    try {
      std::rethrow_exception(error);
    } catch (const std::exception& e) {
      log += e.what();
    }
  });
  // The worker only posts. The jobs and the handler run inside run() on this thread, so the log
  // needs no lock.
  std::thread worker([&] {
    platform::post([&] { log += "a"; });
    platform::post([] { throw std::runtime_error("!"); });
    platform::post([&] {
      log += "b";
      platform::exit(7);
    });
  });
  EXPECT_EQ(platform::run(), 7);
  worker.join();
  platform::setUncaughtHandler(nullptr);
  EXPECT_EQ(log, "a!b");
}

TEST(Loop, ErrorsInNotificationsDoNotEndIt) {
  // Static because the notifications are lambdas without captures and cannot reach locals. They
  // are cleared below in case the test runs more than once in a process.
  static int delivered;
  static std::string errors;
  delivered = 0;
  errors.clear();
  platform::setUncaughtHandler([](std::exception_ptr) { errors += std::to_string(delivered); });
  constexpr platform::WindowEvents window{[] {
                                            // The first call throws with the count at 1, the
                                            // second asks for the exit and throws as well. The
                                            // exit still holds, and the handler has noted "12".
                                            if (++delivered == 2) platform::exit(3);
                                            throwsHere();
                                          },
                                          [](int) {}, [] {}};
  platform::setWindowEvents(&window);
  EXPECT_EQ(platform::run(), 3);
  // The loop was given a pointer to a local, so it must be taken back before the test ends.
  platform::setWindowEvents(nullptr);
  platform::setUncaughtHandler(nullptr);
  EXPECT_EQ(errors, "12");
}

TEST(Loop, TheApplicationHearsOfAChangeOnce) {
  struct Listener : kv_IBase {
    void on() { heard += '+'; }
    void off() { heard += '-'; }
    std::string heard;
  };
  const auto listener = kv_Make<Listener>();
  platform::application().add<&Listener::on>(platform::ACTIVATE, listener.get());
  platform::application().add<&Listener::off>(platform::DEACTIVATE, listener.get());
  // Only changes are told, starting from inactive: of the five calls the first, third and fifth
  // count.
  for (const bool active : {true, true, false, false, true}) platform::setActive(active);
  EXPECT_EQ(listener->heard, "+-+");
}

TEST(Loop, ErrorsTellWhereTheyWereThrown) {
  std::exception_ptr thrown;
  // Thrown on a thread that has ended before the report, so the stack has to travel with the
  // exception.
  std::thread([&] {
    try {
      throwsHere();
    } catch (...) {
      thrown = std::current_exception();
    }
  }).join();
  try {
    std::rethrow_exception(thrown);
  } catch (const std::exception& error) {
    try {
      // The stack must belong to the reported exception, not to whichever was thrown last.
      throw 1;  // and another one before the report
    } catch (const int another) {
      EXPECT_EQ(another, 1);
    }
    const std::string text = platform::errorText(error);
    EXPECT_TRUE(text.starts_with("std::runtime_error: broken\n\tat ")) << text;
    EXPECT_NE(text.find("throwsHere()"), text.npos) << text;
  }
}

}  // namespace

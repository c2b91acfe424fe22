/*
 * Starts jobs on background threads and takes turns on the main thread until their callbacks have
 * run there, for jobs that return and for one that throws.
 */
#include "platform/workers.h"

#include <gtest/gtest.h>

#include <stdexcept>
#include <string>
#include <thread>

#include "support/turns.h"

using namespace platform;

namespace {

TEST(Workers, ResultsArriveOnTheMainThread) {
  const auto here = std::this_thread::get_id();
  constexpr int COUNT = 1000;
  // Plain ints will do, because the callbacks that change them run on this thread.
  int arrived = 0, sum = 0;
  for (int i = 0; i < COUNT; ++i)
    inBackground<int>([i, here] { return std::this_thread::get_id() == here ? 0 : i; },
                      [&, here](int& result) {
                        EXPECT_EQ(std::this_thread::get_id(), here);
                        sum += result;
                        ++arrived;
                      });
  EXPECT_TRUE(turnsUntil([&] { return arrived == COUNT; }));
  // A job that ran on the main thread would return 0 and leave the sum below 499500.
  EXPECT_EQ(sum, COUNT * (COUNT - 1) / 2);
}

TEST(Workers, ErrorIsReportedAndEndsWithAnEmptyResult) {
  int errors = 0;
  setUncaughtHandler([&](std::exception_ptr) { ++errors; });
  // Not empty at first, so the wait below can end only through the callback.
  std::string result = "none yet";
  inBackground<std::string>([]() -> std::string { throw std::runtime_error("damaged"); },
                            [&](std::string& got) { result = got; });
  EXPECT_TRUE(turnsUntil([&] { return result.empty(); }));
  EXPECT_EQ(errors, 1);
}

}  // namespace

/*
 * Sets a trial up from two environment settings, prints the command that repeats it and limits how
 * long it may run.
 */
#include "trials/trial.h"

#include <fmt/format.h>
#include <gtest/gtest.h>
#include <unistd.h>

#include <cstdlib>
#include <string>

namespace {

constexpr int USUAL_SECONDS = 600;

std::string setting(const char* name) {
  const char* const value = std::getenv(name);
  // Unset and empty both count as "1", so an ordinary run has a fixed seed and the shortest
  // length.
  return value && *value ? value : "1";
}

}  // namespace

Trial::Trial()
    : seed(setting("TRIAL_SEED") == "any" ? std::random_device()() % 1000000
                                          : std::uint32_t(std::stoul(setting("TRIAL_SEED")))),
      m_length(std::stoi(setting("TRIAL_LENGTH"))) {
  const testing::TestInfo& test = *testing::UnitTest::GetInstance()->current_test_info();
  fmt::print("To repeat it: TRIAL_SEED={} TRIAL_LENGTH={} ./test trials -R {}.{}\n", seed, m_length,
             test.test_suite_name(), test.name());
  // The alarm may kill the process, and a line still in the buffer would be lost.
  std::fflush(stdout);
  alarm(unsigned(times(USUAL_SECONDS)));  // ends one that hangs
}

/*
 * Names a folder beside the forged sample after the running test and the tour variables that are
 * set, so "Suite.Case TOUR=x"; outside a test it is "benchmark". Nothing is created here.
 */
#include "support/robot/pictures.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include <cstdlib>

#include "forged_sample.h"

std::filesystem::path pictureFolder() {
  const testing::TestInfo* const test = testing::UnitTest::GetInstance()->current_test_info();
  std::string name = test ? fmt::format("{}.{}", test->test_suite_name(), test->name()) : "benchmark";
  for (const char* const choice : {"TOUR", "TOUR_WINDOW", "TOUR_LOSE"})  // several tours may run at once
    if (const char* const value = std::getenv(choice)) name += fmt::format(" {}={}", choice, value);
  return std::filesystem::path(forgedSample()).parent_path() / "pictures" / name;
}

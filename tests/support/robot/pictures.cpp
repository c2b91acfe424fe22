#include "support/robot/pictures.h"

#include <fmt/format.h>
#include <gtest/gtest.h>

#include "forged_sample.h"

std::filesystem::path pictureFolder() {
  const testing::TestInfo* const test = testing::UnitTest::GetInstance()->current_test_info();
  return std::filesystem::path(forgedSample()).parent_path() / "pictures" /
         (test ? fmt::format("{}.{}", test->test_suite_name(), test->name()) : "benchmark");
}

/*
 * Checks the facts about the system against loose bounds for a Linux machine with one screen,
 * since exact values differ between machines.
 */
#include "platform/system/facts.h"

#include <gtest/gtest.h>

using namespace platform;

namespace {

TEST(Facts, OfThisMachine) {
  EXPECT_TRUE(facts().runtimeVersion.starts_with("LNX ")) << facts().runtimeVersion;
  EXPECT_TRUE(facts().osName.starts_with("Linux ")) << facts().osName;
  const Memory now = memory();
  EXPECT_GT(now.own, 1u << 20);
  EXPECT_LT(now.own, now.total);
  EXPECT_LT(now.free, now.total);
  ASSERT_EQ(screens().size(), 1u);
  EXPECT_GT(screens()[0].width, 0);
}

}  // namespace

/*
 * Checks how numbers become the texts of a panel, with at most two decimals or with commas between
 * the thousands.
 */
#include "game/scenes/panel.h"

#include <gtest/gtest.h>

#include <limits>

namespace {

using namespace qd_UIDataSettingHelper;

TEST(PanelTexts, AreCutAndGroupedAndNeverNoNumber) {
  // Both forms round down, so -0.5 becomes -1. As a double, 0.29 * 100 is slightly below 29, which
  // leaves 28 and gives 0.28.
  const struct {
    double value;
    const char *whole, *two;
  } values[] = {{12.99, "12", "12.99"}, {-0.5, "-1", "-0.5"}, {0.29, "0", "0.28"},
                {1.999, "1", "1.99"},   {2, "2", "2"},        {std::numeric_limits<double>::quiet_NaN(), "0", "0"}};
  for (const auto& c : values) {
    EXPECT_EQ(ConvertBaseValueToString(c.value), c.whole);
    EXPECT_EQ(ConvertBaseValueToString(c.value, true), c.two);
  }
  std::string grouped;
  for (const int number : {0, 999, 1000, -123456, std::numeric_limits<int>::max(), std::numeric_limits<int>::min()})
    grouped += GetNumberStringByComma(number) + ' ';
  EXPECT_EQ(grouped, "0 999 1,000 -123,456 2,147,483,647 -2,147,483,648 ");
}

}  // namespace

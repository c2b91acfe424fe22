/*
 * Checks how numbers become panel text and how a list of people is sorted. The text cases cover
 * cutting, grouping and a value that is not a number. The sorting cases run one after another on
 * the same list, so the later ones start from the order left before them.
 */
#include "game/scenes/panel.h"

#include <gtest/gtest.h>

#include <limits>

#include "game/fillers/sorting.h"
#include "support/stages/player_stage.h"

namespace {

using namespace qd_UIDataSettingHelper;

TEST(PanelTexts, AreCutAndGroupedAndNeverNoNumber) {
  // Values are cut downwards, not rounded: -0.5 gives "-1", and 0.29 gives "0.28" because 0.29 *
  // 100 is just under 29 in a double.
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
  // The lowest int has no positive counterpart, so grouping cannot simply flip its sign as an int.
  for (const int number : {0, 999, 1000, -123456, std::numeric_limits<int>::max(), std::numeric_limits<int>::min()})
    grouped += GetNumberStringByComma(number) + ' ';
  EXPECT_EQ(grouped, "0 999 1,000 -123,456 2,147,483,647 -2,147,483,648 ");
}

TEST(PanelSorting, PutsTheGreaterFirstUnlessToldOtherwiseAndLeavesTiesAlone) {
  struct Person {
    std::string name;
    int age;
    std::optional<int> rank = {};
  };
  std::vector<Person> people{{"Ann", 30}, {"Bo", 20}, {"Cy", 30}, {"Di", 20}};
  const auto order = [&] {
    std::string names;
    for (const Person& person : people) names += person.name + ' ';
    return names;
  };
  Sort(people, {byKey(&Person::rank), byKey(&Person::age), byKey(&Person::name)});
  EXPECT_EQ(order(), "Cy Ann Di Bo ");
  Sort(people, {byKey(&Person::age, false)});
  EXPECT_EQ(order(), "Di Bo Cy Ann ");
  Sort(people, {});
  EXPECT_EQ(order(), "Di Bo Cy Ann ");
  EXPECT_EQ(SortByPropertyName<const Person*>(nullptr, &people[0], &Person::age), 0);
}

}  // namespace

/*
 * Sorts one small list three times by member keys and checks the order after each pass, which the
 * next pass starts from.
 */
#include "game/fillers/sorting.h"

#include <gtest/gtest.h>

#include <optional>

namespace {

using namespace qd_UIDataSettingHelper;

TEST(Sorting, PutsTheGreaterFirstUnlessToldOtherwiseAndLeavesTiesAlone) {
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
  // Every rank is empty and ties, so age decides, then name: Cy comes before Ann among those aged
  // 30.
  Sort(people, {byKey(&Person::rank), byKey(&Person::age), byKey(&Person::name)});
  EXPECT_EQ(order(), "Cy Ann Di Bo ");
  // Ascending age leaves ties as the sort above put them: Di before Bo, Cy before Ann.
  Sort(people, {byKey(&Person::age, false)});
  EXPECT_EQ(order(), "Di Bo Cy Ann ");
  Sort(people, {});
  EXPECT_EQ(order(), "Di Bo Cy Ann ");
  EXPECT_EQ(SortByPropertyName<const Person*>(nullptr, &people[0], &Person::age), 0);
}

}  // namespace

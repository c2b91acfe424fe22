#pragma once

#include "data/enums/skill_words.h"

// What a ComparisonType of the tables says of two numbers. An unknown one never holds.
constexpr bool kv_Compare(int comparison, double has, double value) {
  switch (comparison) {
    case ComparisonType::Equal:
      return has == value;
    case ComparisonType::NotEqual:
      return has != value;
    case ComparisonType::Less:
      return has < value;
    case ComparisonType::Greater:
      return has > value;
    case ComparisonType::AtMost:
      return has <= value;
    case ComparisonType::AtLeast:
      return has >= value;
    default:
      return false;
  }
}

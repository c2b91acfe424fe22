#pragma once

#include <array>
#include <span>
#include <vector>

#include "platform/pictures/shape.h"

namespace pugi {
class xml_node;
}

// Numbers, points and curves as the attributes of drawings and maps give them. What is missing or no number is a
// std::runtime_error.

using Point = platform::Shape::Point;
using Points = std::vector<Point>;

void readNumbers(const pugi::xml_node& element, const char* name, std::span<double> numbers);

// size="12,9"
template <std::size_t Count>
std::array<double, Count> numbersOf(const pugi::xml_node& element, const char* name) {
  std::array<double, Count> numbers;
  readNumbers(element, name, numbers);
  return numbers;
}

// at="300,240 312,251"
Points pointsOf(const pugi::xml_node& element, const char* name);

// A smooth curve through points="-9,0 -7,-12! 7,-12"; "!" makes a corner.
Points curveThrough(const pugi::xml_node& element, bool isClosed);

// Places on the line through the points, the same way apart: the step or a little less. Both ends are among them.
Points evenlyAlong(const Points& line, double step);

Points moved(Points points, Point by);

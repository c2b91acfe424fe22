/*
 * Holds back notices between begin and end, then runs them in the order they came, or drops them
 * if the city was not reached.
 */
#include "game/town/metropolis/city_arrival.h"

#include <optional>
#include <utility>
#include <vector>

namespace {

using Notices = std::vector<std::function<void()>>;
std::optional<Notices>& waiting = *new std::optional<Notices>;

}  // namespace

void CityArrival::begin() { waiting.emplace(); }
bool CityArrival::isUnderWay() { return waiting.has_value(); }
void CityArrival::keep(std::function<void()> notice) { waiting->push_back(std::move(notice)); }

void CityArrival::end(bool hasArrived) {
  // Emptied before the notices run, so that they find the arrival over and are not put off again.
  const auto notices = std::exchange(waiting, std::nullopt);
  if (!notices || !hasArrived) return;
  for (const auto& notice : *notices) notice();
}

/*
 * Holds back notices while an arrival is under way, then runs them in order, followed by the
 * reserved work.
 */
#include "game/scenes/city_arrival.h"

#include <optional>
#include <utility>
#include <vector>

#include "game/scenes/place.h"
#include "objects/client_state.h"

namespace {

using Notices = std::vector<std::function<void()>>;
auto& waiting = kv_ClientState<std::optional<Notices>>();
Notices& reserved = kv_ClientState<Notices>();

}  // namespace

void CityArrival::reserve(std::function<void()> work) { reserved.push_back(std::move(work)); }
void CityArrival::begin() {
  if (!waiting) waiting.emplace();
}
bool CityArrival::isUnderWay() { return waiting.has_value(); }
// Needs begin first, as defer makes sure by asking isUnderWay.
void CityArrival::keep(std::function<void()> notice) { waiting->push_back(std::move(notice)); }

void CityArrival::end(bool hasArrived) {
  // Emptied before anything runs: a deferred hook asks isUnderWay again and would otherwise only
  // queue itself once more.
  const auto notices = std::exchange(waiting, std::nullopt);
  const auto work = std::exchange(reserved, {});
  if (!notices || (!hasArrived && GamePlace::here() != GamePlace::HOME_TOWN)) return;
  for (const auto& notice : *notices) notice();
  if (!hasArrived) return;
  for (const auto& each : work) each();
}

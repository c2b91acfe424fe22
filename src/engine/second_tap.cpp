/*
 * Judges whether a press belongs to what the player saw. Recent taps are kept with their sight and
 * the deed and pick counters of that moment; a new press is compared with the first kept tap near
 * it, and then kept itself, meant or not.
 */
#include "engine/second_tap.h"

#include <algorithm>

bool kv_Sight::Thing::operator==(const Thing& other) const {
  // Two owners that are both gone do not count as the same; then only a non-empty ofLook can
  // match.
  const auto own = of.lock();
  return look == other.look && ((own && own == other.of.lock()) || (!ofLook.empty() && ofLook == other.ofLook));
}

bool kv_Sight::reaches(const kv_Rectangle& box) const {
  constexpr double AROUND = kv_SecondTap::FINGER_WIDTH;
  return !box.intersection({finger.x - AROUND, finger.y - AROUND, 2 * AROUND, 2 * AROUND}).isEmpty();
}

const kv_Sight::Thing* kv_Sight::at(kv_Point point) const {
  const auto found =
      std::ranges::find_if(things, [&](auto& thing) { return qd_RectangleHelper::IsInPoint(thing.box, point); });
  return found == things.end() ? nullptr : &*found;
}

bool kv_SecondTap::isMeant(kv_Sight sight, std::int64_t pressedAt, std::int64_t seenAt) {
  const kv_Point finger = sight.finger;
  const int width = sight.at(finger) ? FINGER_WIDTH : FINGER_WIDTH / 2;  // in the world another may stand beside
  const auto isNear = [&](const Tap& tap) { return qd_PointHelper::Dist(tap.sight.finger, finger) <= width; };
  const auto goesOn = [&](const Tap& first, const kv_Sight& last) {
    const auto *const here = sight.at(finger), *const before = first.sight.at(finger);
    if (!here || !before) return here == before && first.picks == s_picks;
    const auto* const taken = last.at(last.finger);  // two things in turn are no double tap
    // Refused when the latest tap hit this same thing and a deed has been counted since the first,
    // say 4 then and 5 now.
    return *here == *before && (here->countsEachTap || !(taken && *taken == *here && first.deeds != s_deeds));
  };
  std::erase_if(m_taps, [&](const Tap& tap) { return seenAt - tap.at >= MOST_MS; });
  if (!m_taps.empty() && !isNear(m_taps.back())) m_taps.clear();  // whoever has tapped elsewhere meanwhile begins anew
  // The search cannot fail: after the line above, the latest tap is near whenever any are left.
  const bool isMeant = m_taps.empty() || goesOn(*std::ranges::find_if(m_taps, isNear), m_taps.back().sight);
  m_taps.push_back({std::move(sight), pressedAt, s_deeds, s_picks});
  return isMeant;
}

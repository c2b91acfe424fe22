#include "engine/second_tap.h"

#include <algorithm>

bool kv_Sight::Thing::operator==(const Thing& other) const {
  const auto own = of.lock();
  return look == other.look && ((own && own == other.of.lock()) || (!ofLook.empty() && ofLook == other.ofLook));
}

bool kv_Sight::reaches(const kv_Rectangle& box) const {
  constexpr double AROUND = kv_SecondTap::FINGER_WIDTH;
  return !box.intersection({finger.x - AROUND, finger.y - AROUND, 2 * AROUND, 2 * AROUND}).isEmpty();
}

const kv_Sight::Thing* kv_Sight::at(kv_Point point) const {
  const auto found =
      std::ranges::find_if(m_things, [&](auto& thing) { return qd_RectangleHelper::IsInPoint(thing.box, point); });
  return found == m_things.end() ? nullptr : &*found;
}

bool kv_SecondTap::isMeant(kv_Sight sight, std::int64_t pressedAt, std::int64_t seenAt) {
  std::erase_if(m_taps, [&](const Tap& tap) { return seenAt - tap.at >= MOST_MS; });
  const auto first = std::ranges::find_if(
      m_taps, [&](auto& tap) { return qd_PointHelper::Dist(tap.sight.finger, sight.finger) <= FINGER_WIDTH; });
  const bool isMeant = first == m_taps.end() || kv_SecondTap::isMeant(sight, *first);
  m_taps.push_back({std::move(sight), pressedAt, s_deeds});
  return isMeant;
}

bool kv_SecondTap::isMeant(const kv_Sight& sight, const Tap& first) {
  const kv_Sight::Thing *const here = sight.at(sight.finger), *const before = first.sight.at(sight.finger);
  if (!here || !before) return here == before;
  const kv_Sight::Thing* const taken = first.sight.at(first.sight.finger);
  const bool isSame = taken && *taken == *before;
  return *here == *before && !(isSame && first.deeds != s_deeds);
}

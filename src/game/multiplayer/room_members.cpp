/*
 * Keeps the seats of a wait room as user ids, with 0 for a free seat, and moves users between
 * them.
 */
#include "game/multiplayer/room_members.h"

#include <algorithm>

void RoomMembers::enter(std::uint32_t user, bool leads) {
  // Frees a former seat first, so that entering twice does not take two.
  leave(user);
  if (leads) m_leader = user;
  else if (const auto seat = std::ranges::find(m_visitors, 0u); seat != m_visitors.end()) *seat = user;
}

void RoomMembers::leave(std::uint32_t user) {
  if (m_leader == user) m_leader = 0;
  std::ranges::replace(m_visitors, user, 0u);
}

void RoomMembers::lead(std::uint32_t user) {
  // With leader 2 and visitors 5, 0, 7, lead(7) gives leader 7 and visitors 5, 0, 2. A user who is
  // not a visitor changes nothing.
  if (const auto seat = std::ranges::find(m_visitors, user); seat != m_visitors.end()) std::swap(*seat, m_leader);
}

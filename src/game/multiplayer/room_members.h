#pragma once

#include <array>
#include <cstdint>

// Who is in a wait room and in which seat: its leader, and up to three visitors. Nobody has two seats.
class RoomMembers {
 public:
  static constexpr int VISITORS = 3;

  std::uint32_t leader() const { return m_leader; }                                   // 0 while the room waits for one
  std::uint32_t visitor(int seat) const { return m_visitors.at(std::size_t(seat)); }  // 0 in a free one

  void enter(std::uint32_t user, bool leads);  // a visitor takes the first free seat, if there is one
  void leave(std::uint32_t user);
  void lead(std::uint32_t user);  // in place of who does, who then has the visitor's seat

 private:
  std::uint32_t m_leader = 0;
  std::array<std::uint32_t, VISITORS> m_visitors{};
};

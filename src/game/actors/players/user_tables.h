#pragma once

#include <cstdint>
#include <map>

// What a mission knows of each of its users and their partners, by actor. It stands here alone: the server's notices
// may come before the actors, which are made anew behind each portal, and whoever shows something of them asks here.
// The mission's scene empties it at its end.
struct UserTables {
  using Table = std::map<std::uint32_t, bool>;
  static inline Table& UserSwitchingTable = *new Table;    // has the turn
  static inline Table& UserTransformedTable = *new Table;  // is a dragon
  static bool find(const Table& table, std::uint32_t actorId, bool unknown) {
    const auto found = table.find(actorId);
    return found == table.end() ? unknown : found->second;
  }

  static inline std::uint32_t RequestedUID = 0;  // whom the player wants to come in, till the server's answer
  static inline bool IsLoadedByPortal = false;   // only the scene sets it
};

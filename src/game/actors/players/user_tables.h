#pragma once

#include <cstdint>
#include <map>

// What a mission keeps of its users from sector to sector, since their actors are made anew behind each portal. The
// mission's scene empties it at its end.
struct UserTables {
  // By actor.
  static inline std::map<std::uint32_t, bool>& UserSwitchingTable = *new std::map<std::uint32_t, bool>;  // has the turn
  static inline std::map<std::uint32_t, bool>& UserTransformedTable =
      *new std::map<std::uint32_t, bool>;  // is a dragon

  static inline bool IsLoadedByPortal = false;  // only the scene sets it
};

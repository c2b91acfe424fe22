#pragma once

#include <map>

#include "game/scenes/step_core_online.h"

class Net_User;

// The scene of a mission. So far only what its users ask of it.
class Step_MissionPlay : public Step_CoreOnline {
 public:
  static inline std::map<std::uint32_t, bool>& UserSwitchingTable = *new std::map<std::uint32_t, bool>;  // has the turn
  static inline bool IsLoadedByPortal = false;

  void SetVisibleSkillGroup(Net_User* /*actor*/, bool /*visible*/, bool /*isPartner*/) {}
};

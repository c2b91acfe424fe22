#pragma once

#include "data/record.h"

// Small facts about fellows. CFellowData itself is in data/actor_records.h.

struct CFellowUIDData {
  std::uint32_t m_FellowUID = 0;
};

// Base level and experience after a mission.
struct CFellowRewardData {
  std::uint32_t m_FellowUID = 0;
  int m_nLevel = 0;
  int m_nExp = 0;
};

// A fellow's place in a party.
struct CFormationData {
  std::uint32_t m_FellowUID = 0;
  int m_sNumber = 0;  // of the formation; 1 is the one in use
  int m_sSlot = 0;    // from 1 on
};

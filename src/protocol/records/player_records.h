#pragma once

#include "data/actor_records.h"
#include "data/record.h"

// What belongs to a player's account beside the character (data/actor_records.h).

struct CUIDData {
  std::uint32_t m_uid = 0;
};

// A class that the character has had.
struct CClassData {
  ClassCID m_ClassCID;
  int m_sClassLevel = 0;
  int m_nClassExp = 0;
};

// The fellow that takes turns with a user in multiplayer missions.
struct CPartnerData {
  std::uint32_t m_UserUID = 0;
  std::uint32_t m_PartnerUID = 0;  // its actor
  CActorBasicData m_PartnerBasicInfo;
  CFellowData m_PartnerData;  // with m_FellowUID 0: no partner
};

struct CSoundOptionData {
  int m_sSoundType = 0;  // 1 music, 2 effects, 3 voice
  bool m_bIsON = false;
  int m_sVolumeSize = 0;  // per cent
};

// A guide that the player has completed.
struct CInformationData {
  InformationGroupCID m_GroupCID;
};

// A buff on the account.
struct CBuffData {
  int m_stype = 0;   // 2 experience, 5 reinforcement, 6 combination, 7 dragon farm, 8 attack, 9 defence, 10 hit points
  int m_nvalue = 0;  // in 1/10000; 0 or less ends it
};

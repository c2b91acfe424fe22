#pragma once

#include "base/maths/geometry.h"
#include "data/record.h"

// What the server says of players and fellows. They are records of the protocol (protocol/message_id.h), with the
// members in the order of the wire, and stand here because entities copy from them.

struct CActorBasicData {
  int m_cid = 0;  // of a player character, a fellow, a monster or a totem
  std::uint32_t m_uid = 0;
  int m_nMaxHp = 0;
  int m_nHp = 0;
  std::uint32_t m_RegionUID = 0;
  kv_Point m_vPos;
  kv_Point m_vDestPos;
  int m_rDir = 0;
  int m_nMoveSpeed = 0;
};

// A player character as others see it.
struct CUserData {
  CActorBasicData m_ActorBasicInfo;
  ClassCID m_nClass;
  int m_sClassLevel = 0;
  int m_sLevel = 0;
  int m_nExp = 0;  // the total
  int m_sGender = 0;
  ItemAppearanceCID m_sHairStyle;
  ItemAppearanceCID m_sFaceStyle;
  ItemAppearanceCID m_nVoice;
  std::string m_wstrUserName;
  std::string m_wstrGuildName;
  int m_sItemElemental = 0;
  int m_sDragonLv = 0;
  int m_nDragonExp = 0;
  int m_sDragonTier = 0;
  std::string m_wstrComment;
  int m_nReceiveFriendPoint = 0;  // the home town shows them once
  std::uint32_t m_usFriendPointReceiveCount = 0;
  int m_sFishingLevel = 0;
  int m_nFishingExp = 0;
  FishingLureCID m_nFishingLureCID;
};

// The counters that only the player sees.
struct CUserStatusData {
  int m_nClassExp = 0;
  int m_sMaxCostLimit = 0;
  int m_sCostLimit = 0;
  int m_sMaxEnergy = 0;
  int m_sEnergy = 0;
  int m_sMaxLimitPoint = 0;
  int m_sLimitPoint = 0;
  int m_sVSRank = 0;
  int m_nBrem = 0;  // the game's money
  int m_nCash = 0;  // the premium currency
  int m_sFriendCount = 0;
  int m_sMaxFellowSlotCount = 0;
  int m_sFellowSlotLevel = 0;
  int m_sMaxItemSlotCount = 0;
  int m_sItemSlotLevel = 0;
  int m_nFriendPoint = 0;
  int m_nFellowPoint = 0;
};

// The player's own character.
struct CLoginUserData {
  CUserData m_UserBasicInfo;
  CUserStatusData m_StatusInfo;
};

// One fellow that a player owns. The bonuses count how often reinforcement won each; they are no stat values.
struct CFellowData {
  std::uint32_t m_FellowUID = 0;  // 0: no fellow
  FellowCID m_FellowCID;          // its present form
  ClassCID m_ClassCID;
  int m_sLevel = 0;
  int m_sClassLevel = 0;
  std::uint32_t m_unExp = 0;
  std::uint32_t m_unClassExp = 0;
  int m_sBonusStatsHP = 0;
  int m_sBonusStatsATK = 0;
  int m_sBonusStatsDEF = 0;
  int m_nAcquireTime = 0;
  FellowCID m_FellowOriginCID;  // its first form, the key of the class upgrades
};

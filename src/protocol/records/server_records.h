#pragma once

#include "data/record.h"

// What a game server offers to all its players.

// A channel of the metropolis.
struct CChannelData {
  std::uint32_t m_ChannelUID = 0;
  int m_nUserCount = 0;
};

struct CGameEventData {
  std::uint32_t m_unEventDBID = 0;
  int m_sEventType = 0;  // GameEventType
  int m_EventCID = 0;    // a mission, an achievement or an NPC, by the type
  int m_nExpiredDate = 0;
  std::string m_wstrImageURL;  // empty or "None": no image
  std::string m_wstrTitle;
  int m_nRevisionDate = 0;
  bool m_bIsEmergency = false;
  bool m_bIsClosed = false;
  bool operator==(const CGameEventData&) const = default;
};

struct CGameBannerData {
  int m_sBannerNo = 0;  // GameBannerType
  std::uint32_t m_unEventDBID = 0;
  std::string m_wstrImageURL;  // empty or "None": no image
  int m_nRevisionDate = 0;
  bool operator==(const CGameBannerData&) const = default;
};

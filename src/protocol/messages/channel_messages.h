#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/server_records.h"

// The channels of the metropolis.

struct CPacket_CHANNEL_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(96);
};

struct CPacket_CHANNEL_INFO_RES {
  static constexpr kv_MessageId ID = toClient(160);
  int m_sErrorCode = 0;
  kv_List<CChannelData> m_ChannelListVec;
};

struct CPacket_CHANNEL_CHANGE_REQ {
  static constexpr kv_MessageId ID = toServer(97);
  int m_CHANNELCID = 0;  // the place in the list from 1 on, not the channel's uid
};

struct CPacket_CHANNEL_CHANGE_RES {
  static constexpr kv_MessageId ID = toClient(161);
  int m_sErrorCode = 0;
  int m_nChannel = 0;  // where the player is now, counted as above
};

// The channel into which the player has come with the metropolis.
struct CPacket_CHANNEL_ENTER_NOTIFY {
  static constexpr kv_MessageId ID = toClient(162);
  int m_nChannel = 0;
};

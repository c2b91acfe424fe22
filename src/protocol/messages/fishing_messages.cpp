#include "protocol/messages/fishing_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_FishingMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_FISHING_INFO_REQ>(),
      kv_DescribeMessage<CPacket_FISHING_INFO_RES>(),
      kv_DescribeMessage<CPacket_FISHING_UPDATE_FISH_NOTIFY>(),
      kv_DescribeMessage<CPacket_FISHING_FISH_BEST_RECORD_INFO_REQ>(),
      kv_DescribeMessage<CPacket_FISHING_FISH_BEST_RECORD_INFO_RES>(),
      kv_DescribeMessage<CPacket_FISHING_PLACE_CHECK_REQUIRE_REQ>(),
      kv_DescribeMessage<CPacket_FISHING_PLACE_CHECK_REQUIRE_RES>(),
      kv_DescribeMessage<CPacket_FISHING_CASTING_REQ>(),
      kv_DescribeMessage<CPacket_FISHING_CASTING_RES>(),
      kv_DescribeMessage<CPacket_FISHING_CATCH_FISH_REQ>(),
      kv_DescribeMessage<CPacket_FISHING_CATCH_FISH_RES>(),
      kv_DescribeMessage<CPacket_FISHING_CHANGE_LURE_REQ>(),
      kv_DescribeMessage<CPacket_FISHING_CHANGE_LURE_RES>(),
  };
  return messages;
}

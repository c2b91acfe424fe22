/*
 * Describes the three pairs of request and answer about energy for the catalogue, which adds them
 * to its tables by direction and number.
 */
#include "protocol/messages/energy_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_EnergyMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_ENERGY_INFO_REQ>(),    kv_DescribeMessage<CPacket_ENERGY_INFO_RES>(),
      kv_DescribeMessage<CPacket_CHANGE_ENERGY_REQ>(),  kv_DescribeMessage<CPacket_CHANGE_ENERGY_RES>(),
      kv_DescribeMessage<CPacket_RECOVER_ENERGY_REQ>(), kv_DescribeMessage<CPacket_RECOVER_ENERGY_RES>(),
  };
  return messages;
}

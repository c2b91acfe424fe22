#include "protocol/messages/item_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_ItemMessages() {
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_UPDATE_ITEM_S_NOTIFY>(),
      kv_DescribeMessage<CPacket_UPDATE_ITEM_W_NOTIFY>(),
      kv_DescribeMessage<CPacket_UPDATE_ITEM_W_EFFECT_NOTIFY>(),
      kv_DescribeMessage<CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY>(),
      kv_DescribeMessage<CPacket_UPDATE_ITEM_W_UNEQUIP_NOTIFY>(),
      kv_DescribeMessage<CPacket_EQUIP_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_EQUIP_ITEM_RES>(),
      kv_DescribeMessage<CPacket_UNEQUIP_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_UNEQUIP_ITEM_RES>(),
      kv_DescribeMessage<CPacket_SWAP_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_SWAP_ITEM_RES>(),
      kv_DescribeMessage<CPacket_BUY_GOODS_REQ>(),
      kv_DescribeMessage<CPacket_BUY_GOODS_RES>(),
      kv_DescribeMessage<CPacket_RESELL_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_RESELL_ITEM_RES>(),
      kv_DescribeMessage<CPacket_CRAFT_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_CRAFT_ITEM_RES>(),
      kv_DescribeMessage<CPacket_UPGRADE_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_UPGRADE_ITEM_RES>(),
      kv_DescribeMessage<CPacket_RECOVER_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_RECOVER_ITEM_RES>(),
      kv_DescribeMessage<CPacket_REMOVE_ITEM_REQ>(),
      kv_DescribeMessage<CPacket_REMOVE_ITEM_RES>(),
      kv_DescribeMessage<CPacket_UPGRADE_ITEM_SLOT_REQ>(),
      kv_DescribeMessage<CPacket_UPGRADE_ITEM_SLOT_RES>(),
  };
  return messages;
}

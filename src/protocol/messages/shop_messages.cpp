/*
 * Gathers the descriptions of the messages for the premium shop, coupons, buffs and campaign codes
 * into one table, which kv_ShopMessages returns for as long as the program runs.
 */
#include "protocol/messages/shop_messages.h"

#include "protocol/messages/describe.h"

kv_MessageArea kv_ShopMessages() {
  // The three notices shift the pairs in this layout: from CPacket_ACCOUNT_RESTRICT_INFO_REQ on, a
  // request ends one row and its answer begins the next. Keep that in mind when looking for a
  // missing half.
  static constexpr kv_MessageSource messages[] = {
      kv_DescribeMessage<CPacket_CASHITEM_EVENT_LIST_REQ>(),   kv_DescribeMessage<CPacket_CASHITEM_EVENT_LIST_RES>(),
      kv_DescribeMessage<CPacket_BUY_CASHITEM_REQ>(),          kv_DescribeMessage<CPacket_BUY_CASHITEM_RES>(),
      kv_DescribeMessage<CPacket_REFRESH_CASH_REQ>(),          kv_DescribeMessage<CPacket_REFRESH_CASH_RES>(),
      kv_DescribeMessage<CPacket_COUPON_INFO_REQ>(),           kv_DescribeMessage<CPacket_COUPON_INFO_RES>(),
      kv_DescribeMessage<CPacket_EXEC_COUPON_REQ>(),           kv_DescribeMessage<CPacket_EXEC_COUPON_RES>(),
      kv_DescribeMessage<CPacket_UPDATE_COUPON_NOTIFY>(),      kv_DescribeMessage<CPacket_UPDATE_COUPON_BUFF_NOTIFY>(),
      kv_DescribeMessage<CPacket_UPDATE_BUFF_NOTIFY>(),        kv_DescribeMessage<CPacket_ACCOUNT_RESTRICT_INFO_REQ>(),
      kv_DescribeMessage<CPacket_ACCOUNT_RESTRICT_INFO_RES>(), kv_DescribeMessage<CPacket_CAMPAIGN_LIST_REQ>(),
      kv_DescribeMessage<CPacket_CAMPAIGN_LIST_RES>(),         kv_DescribeMessage<CPacket_CAMPAIGN_CONTENTS_REQ>(),
      kv_DescribeMessage<CPacket_CAMPAIGN_CONTENTS_RES>(),     kv_DescribeMessage<CPacket_CAMPAIGN_PRESENT_REQ>(),
      kv_DescribeMessage<CPacket_CAMPAIGN_PRESENT_RES>(),
  };
  return messages;
}

/*
 * Declares the messages for listing and buying premium goods, refreshing the balance, using
 * coupons and entering campaign codes. Answers carry an error code, while the coupon and buff
 * notices carry only their lists. The list of goods is kept by revision: the client sends the
 * number it last got, and receives either a new list or an empty one. Campaigns go in steps, from
 * the list to one campaign's page to the code typed for it, and the last two requests name the
 * campaign by m_unCampaignDBID.
 */
#pragma once

#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/player_records.h"
#include "protocol/records/shop_records.h"

// The premium shop and its currency, coupons and buffs, and campaign codes.

struct CPacket_CASHITEM_EVENT_LIST_REQ {
  static constexpr kv_MessageId ID = toServer(83);
  int m_nRevision = 0;  // of the last answer
};

struct CPacket_CASHITEM_EVENT_LIST_RES {
  static constexpr kv_MessageId ID = toClient(144);
  int m_sErrorCode = 0;
  int m_nRevision = 0;
  // An answer that sets nothing but an error code has an empty list too, so look at the code
  // before taking empty to mean unchanged.
  kv_List<CCashItemEventData> m_CashItemVec;  // empty: the client's list still holds
};

struct CPacket_BUY_CASHITEM_REQ {
  static constexpr kv_MessageId ID = toServer(84);
  CashItemCID m_CashItemCID;
  int m_nGoodsKey = 0;
  // Lets the receiver compare the price shown with the current one, which can differ once the list
  // is out of date.
  int m_nCost = 0;  // as the player saw it
};

struct CPacket_BUY_CASHITEM_RES {
  static constexpr kv_MessageId ID = toClient(145);
  int m_sErrorCode = 0;
  CashItemCID m_CashItemCID;
  int m_nGoodsKey = 0;
  kv_List<CCashItemData> m_GoodsListVec;
};

struct CPacket_REFRESH_CASH_REQ {
  static constexpr kv_MessageId ID = toServer(93);
};

struct CPacket_REFRESH_CASH_RES {
  static constexpr kv_MessageId ID = toClient(154);
  int m_sErrorCode = 0;
  // A total, not a difference, so it replaces the value held before.
  int m_nValue = 0;  // the balance
};

struct CPacket_COUPON_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(81);
};

// Follows the notices that bring the coupons.
struct CPacket_COUPON_INFO_RES {
  static constexpr kv_MessageId ID = toClient(142);
  int m_sErrorCode = 0;
};

struct CPacket_EXEC_COUPON_REQ {
  static constexpr kv_MessageId ID = toServer(82);
  CouponCID m_CouponCID;
};

// Repeats which coupon was used, but has no field for what the coupon gave.
struct CPacket_EXEC_COUPON_RES {
  static constexpr kv_MessageId ID = toClient(143);
  int m_sErrorCode = 0;
  CouponCID m_CouponCID;
};

struct CPacket_UPDATE_COUPON_NOTIFY {
  static constexpr kv_MessageId ID = toClient(140);
  kv_List<CCouponData> m_CouponListVec;
};

struct CPacket_UPDATE_COUPON_BUFF_NOTIFY {
  static constexpr kv_MessageId ID = toClient(141);
  kv_List<CCouponBuffData> m_CouponBuffListVec;
};

struct CPacket_UPDATE_BUFF_NOTIFY {
  static constexpr kv_MessageId ID = toClient(139);
  kv_List<CBuffData> m_BuffListVec;
};

// Asks whether the player may type campaign codes.
struct CPacket_ACCOUNT_RESTRICT_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(126);
  int m_nRestrictType = 0;  // always 0
};

struct CPacket_ACCOUNT_RESTRICT_INFO_RES {
  static constexpr kv_MessageId ID = toClient(204);
  int m_sErrorCode = 0;
  int m_nCount = 0;
  int m_nRestrictTime = 0;  // anything but 0 bans the input
};

struct CPacket_CAMPAIGN_LIST_REQ {
  static constexpr kv_MessageId ID = toServer(109);
};

struct CPacket_CAMPAIGN_LIST_RES {
  static constexpr kv_MessageId ID = toClient(183);
  int m_sErrorCode = 0;
  kv_List<CCampaignData> m_CampaignListVec;
};

struct CPacket_CAMPAIGN_CONTENTS_REQ {
  static constexpr kv_MessageId ID = toServer(110);
  std::uint32_t m_unCampaignDBID = 0;
};

// Does not repeat the campaign's id, so the asker must remember whose page it wanted.
struct CPacket_CAMPAIGN_CONTENTS_RES {
  static constexpr kv_MessageId ID = toClient(184);
  int m_sErrorCode = 0;
  std::string m_wstrContents;  // the campaign's page
};

struct CPacket_CAMPAIGN_PRESENT_REQ {
  static constexpr kv_MessageId ID = toServer(111);
  std::uint32_t m_unCampaignDBID = 0;
  std::string m_wstrCampaignCode;
};

// Has only the code: neither the campaign nor its gift is named here.
struct CPacket_CAMPAIGN_PRESENT_RES {
  static constexpr kv_MessageId ID = toClient(185);
  int m_sErrorCode = 0;
};

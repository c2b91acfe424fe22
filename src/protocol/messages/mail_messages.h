/*
 * Declares the messages that list, read, lock, delete and send mail, and those that list and
 * accept presents. Each request has an answer with an error code, which is 0 until it is set. The
 * two ids of a pair are independent numbers: the mail list is asked for with 76 and answered with
 * 134. Where a request names a mail or a present by its uid, the answer repeats that uid, so it
 * can be matched without keeping the request.
 */
#pragma once

#include "data/actor_records.h"
#include "data/record.h"
#include "protocol/message_id.h"
#include "protocol/records/item_records.h"
#include "protocol/records/mail_records.h"
#include "protocol/records/shop_records.h"

// The mailbox and the gift box.

struct CPacket_MSG_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(76);
};

struct CPacket_MSG_INFO_RES {
  static constexpr kv_MessageId ID = toClient(134);
  int m_sErrorCode = 0;
  kv_List<CMsgData> m_MsgDataVec;
};

struct CPacket_MSG_VIEW_REQ {
  static constexpr kv_MessageId ID = toServer(77);
  std::uint32_t m_MsgUID = 0;
};

struct CPacket_MSG_VIEW_RES {
  static constexpr kv_MessageId ID = toClient(135);
  int m_sErrorCode = 0;
  std::uint32_t m_MsgUID = 0;
  int m_nViewTime = 0;
  std::string m_wstrContent;
};

struct CPacket_MSG_LOCK_REQ {
  static constexpr kv_MessageId ID = toServer(79);
  std::uint32_t m_MsgUID = 0;
  bool m_bIsLock = false;
};

// The state comes back with the uid, so one handler can serve both locking and unlocking.
struct CPacket_MSG_LOCK_RES {
  static constexpr kv_MessageId ID = toClient(137);
  int m_sErrorCode = 0;
  std::uint32_t m_MsgUID = 0;
  bool m_bIsLock = false;
};

struct CPacket_MSG_DELETE_REQ {
  static constexpr kv_MessageId ID = toServer(78);
  std::uint32_t m_MsgUID = 0;
};

struct CPacket_MSG_DELETE_RES {
  static constexpr kv_MessageId ID = toClient(136);
  int m_sErrorCode = 0;
  std::uint32_t m_MsgUID = 0;
};

struct CPacket_MSG_SEND_REQ {
  static constexpr kv_MessageId ID = toServer(80);
  std::string m_wstrReceiveUserName;
  std::string m_wstrTitle;
  std::string m_wstrContent;
};

// Brings no uid for the mail that was sent, only the code.
struct CPacket_MSG_SEND_RES {
  static constexpr kv_MessageId ID = toClient(138);
  int m_sErrorCode = 0;
};

struct CPacket_PRESENT_INFO_REQ {
  static constexpr kv_MessageId ID = toServer(74);
};

struct CPacket_PRESENT_INFO_RES {
  static constexpr kv_MessageId ID = toClient(132);
  int m_sErrorCode = 0;
  int m_sRemainCount = 0;
  kv_List<CPresentData> m_PresentDataVec;
};

struct CPacket_PRESENT_ACCEPT_REQ {
  static constexpr kv_MessageId ID = toServer(75);
  std::uint32_t m_PresentUID = 0;
};

// Tells what the present gave. The client applies none of it: notices do that.
struct CPacket_PRESENT_ACCEPT_RES {
  static constexpr kv_MessageId ID = toClient(133);
  int m_sErrorCode = 0;
  std::uint32_t m_PresentUID = 0;
  // One present can fill several of these lists and amounts at once. What it did not give stays
  // empty or 0.
  kv_List<CItemData> m_ItemListVec;
  kv_List<CCouponData> m_CouponListVec;
  kv_List<CFellowData> m_FellowListVec;
  int m_nBrem = 0;
  int m_nVudezeDurozud = 0;  // premium currency
  int m_nFriendPoint = 0;
};

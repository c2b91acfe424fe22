#pragma once

#include "data/record.h"

// The mailbox and the gift box. Their dates are wall-clock time: read as UTC, they give the local time to show.

// A mail without its body.
struct CMsgData {
  std::uint32_t m_MsgUID = 0;
  std::string m_wstrName;  // of the sender
  std::string m_wstrTitle;
  int m_nSendTime = 0;
  int m_nViewTime = 0;       // 0: unread
  bool m_bIsLock = false;    // saved, so it cannot be deleted
  bool m_bIsGM = false;      // from the operators, who take no reply
  bool m_bIsDelete = false;  // removed on the server
};

struct CPresentData {
  std::uint32_t m_PresentUID = 0;
  std::string m_wstrMsg;
  int m_sPresentType = 0;  // 1 items, 2 coupons, 3 money, 4 premium currency, 5 friend points, 6 a fellow
  int m_PresentCID = 0;    // an item, a coupon or a fellow, by the type
  int m_nPresentCount = 0;
  int m_nSendTime = 0;
  int m_nExpireTime = 0;
  bool m_bIsDelete = false;  // removed on the server
};

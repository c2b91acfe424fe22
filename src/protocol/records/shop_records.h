#pragma once

#include "data/record.h"

// The premium shop, coupons and campaigns.

// One result of a purchase.
struct CCashItemData {
  int m_sorder = 0;
  int m_stype = 0;          // 1 coupon, 2 fellow, 3 to 6 item
  int m_cid = 0;            // by the type
  std::uint32_t m_uid = 0;  // of the new fellow or item; 0 when none was made
  int m_nstack = 0;
};

// How an item of the premium shop is on sale.
struct CCashItemEventData {
  CashItemCID m_CashItemCID;
  int m_sDisplayOrder = 0;
  bool m_bIsAlwaysShow = false;  // else only between the two dates
  int m_nShowBeginDate = 0;
  int m_nShowEndDate = 0;
  bool m_bIsBuyLimitGacha = false;
  int m_nBuyLimitCount = 0;
  int m_nBoughtCount = 0;
  bool m_bIsEvent = false;
  int m_nEventBeginDate = 0;
  int m_nEventEndDate = 0;
  int m_nGuaranteeGachaType = 0;
  int m_sGuaranteeFellowGrade = 0;
  int m_sGuaranteeItemGrade = 0;
  bool m_bIsDiscountItem = false;  // between the dates of the event
  int m_sOneItemDiscountCost = 0;
  int m_sTenItemDiscountCost = 0;
  int m_nImageRevisionDate = 0;
  std::string m_wstrBannerImageUrl;
  std::string m_wstrWebViewUrl;  // the page of the detail button
};

struct CCouponData {
  CouponCID m_cid;
  int m_nstack = 0;  // the total; 0 or less removes the kind
};

struct CCouponBuffData {
  CouponCID m_cid;
  int m_nRemainTime = 0;  // seconds; 0 or less ends it
};

struct CCampaignData {
  std::uint32_t m_unCampaignDBID = 0;
  int m_nExpiredDate = 0;
  std::string m_wstrTitle;
};

#pragma once

#include <string>

#include "objects/call.h"

class kv_CoreLayerUI;

// What a coupon does. One at a time.
namespace CouponInfoPopupHelper {

bool OpenPopup(int couponCid, kv_Call<> onConfirm = nullptr);  // false while one is open
bool ClosePopup();                                             // false when none is
bool IsOpenedPopup();

}  // namespace CouponInfoPopupHelper

// How long a coupon that is in force still runs, and its buffs.
namespace CouponTermInfoPopupHelper {

void OpenPopup(int index);  // in the list of kv_CouponBuffModel; nothing past its end

}  // namespace CouponTermInfoPopupHelper

// What those two write into their documents, for the shop's popups too. For a coupon without a row the head is empty,
// and nothing else is written.
void fillCouponHead(kv_CoreLayerUI& panel, int couponCid);  // name and icon
void fillCouponDetail(kv_CoreLayerUI& content, int couponCid);
void fillCouponTerms(kv_CoreLayerUI& content, int couponCid);  // of one that is not in force: its whole time

// A row about one that is in force, by its place in kv_CouponBuffModel.
void fillCouponBuff(kv_CoreLayerUI& row, int index);

// The text with the days, hours and minutes that the coupon buff at that index has left.
std::string couponTimeLeft(std::uint32_t textId, int index);

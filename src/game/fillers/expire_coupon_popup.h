#pragma once

// Tells the player that a coupon has expired.
namespace ExpireCouponBuffPopupHelper {

inline void InitFlagOn() {}

}  // namespace ExpireCouponBuffPopupHelper

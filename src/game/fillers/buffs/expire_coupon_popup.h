#pragma once

// Lists the coupon buffs that have less than a day left; a tap on one shows its terms. One at a time.
namespace ExpireCouponBuffPopupHelper {

void InitFlagOn();  // from now on it opens whenever the server names such a buff
void OpenPopup();
void ClosePopup();
bool IsOpen();

}  // namespace ExpireCouponBuffPopupHelper

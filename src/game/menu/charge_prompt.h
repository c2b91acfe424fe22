#pragma once

// Questions to a player who lacks premium currency. They show the balance, and open whatever it is.
namespace qd_UIDataSettingHelper {

void OpenChargeDragonStonePopup();  // leads to the premium store
void ChargeNUVPointPopup();         // in the operator's edition: leads to its page
void NUVPotinChargeBrowser();       // that page, in the device's browser; nothing while NUV_URL_POINT_CHARGE is empty

}  // namespace qd_UIDataSettingHelper

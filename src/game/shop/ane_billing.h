#pragma once

#include <string>

// The billing of a phone's store. What is paid stays owned in the store until the billing server has credited it, so a
// purchase that breaks off anywhere is finished by the next inventory check.
namespace ANEHelper {

bool InitIAP();  // true only for the call that starts it
// These three only start billing while it has not been started. False: the store's payment does not open.
bool IAB_PurchaseItem(const std::string& pid);
void StoreInventoryCheck();  // finishes what is owned, each order once at a time
void IAB_LoadItemDetails();
bool isPaying();  // from the store's payment to the outcome of the purchase
void resetBilling();

}  // namespace ANEHelper

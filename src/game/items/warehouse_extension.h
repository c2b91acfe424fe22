#pragma once

#include <cstdint>

// Offers the player more room in the warehouse, for premium currency. The new size comes as a status notice.
struct ExtensionTexts {
  std::uint32_t limitOk, yes, no;  // the buttons
};
bool canExtendWarehouse();                                  // not at the last level
void offerWarehouseExtension(const ExtensionTexts& texts);  // or tells that there is no more

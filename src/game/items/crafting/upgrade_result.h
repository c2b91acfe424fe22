#pragma once

#include <cstdint>

// The popup for the answer to an upgrade: the new item, or the error. Its button tells the upgrade screen.
void openUpgradeResult(int errorCode, std::uint32_t newItemUid);

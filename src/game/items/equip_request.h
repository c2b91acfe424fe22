#pragma once

#include <cstdint>

// Asks the server to change what the player wears. Notices make the change, and a refusal shows by itself.
//
// A request that covers the screen starts the waiting indicator once it has left, which locks all input. A refusal ends
// it; whoever asked ends it on the change, as EQUIP_ITEM or UNEQUIP_ITEM tell.
enum class EquipWait { FREE, COVERED };

void requestEquip(std::uint32_t uid, EquipWait wait = EquipWait::FREE);
void requestSwap(std::uint32_t uid, std::uint32_t wornUid, EquipWait wait = EquipWait::FREE);
void requestTakeOff(std::uint32_t uid, EquipWait wait = EquipWait::FREE);

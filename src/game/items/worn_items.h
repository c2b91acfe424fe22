#pragma once

#include <vector>

#include "player/items/item.h"
#include "world/actors/equip_item_status.h"

class kv_CoreControl;
class kv_ItemIcon;

std::vector<kv_Ref<kv_EquipItemBase>> wornItems();  // all that the player wears, usable or not

bool isWorn(std::uint32_t itemUid);  // by the player: a server may leave it in the warehouse, too

// What is in a slot. Of the accessories it is the one of that place, or else the first that has no place yet.
kv_Ref<kv_EquipItemBase> wornInSlot(int slotKind, int place = -1);

bool canWearOneMore(int slotKind);  // beside what is in the slot

// Of an ItemCategoryType. What never wears, such as a ring, is not blunt.
bool wearsBluntItem(int category);

// Only the client knows where an accessory is shown, and forgets it. Each that lacks a place of its own gets the first
// free one.
void giveAccessoriesPlaces();

// The item with its wear, or the empty frame.
void showInFrame(kv_ItemIcon& icon, kv_CoreControl& frame, const kv_ItemBase* item);

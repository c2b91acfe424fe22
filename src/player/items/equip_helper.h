#pragma once

#include "player/items/item_model.h"

class kv_FsmEntity;
class kv_IEntity;

// Why an item cannot be worn, in the codes with which the server refuses it too.
struct kv_EquipRefusal {
  enum : int {
    AVAILABILITY = -29983,  // it is for the player only, or for fellows only
    BASE_LEVEL = -29982,
    CLASS = -29981,
    CLASS_LEVEL = -29980,
    WEAPON_TYPE = -29979,
    GENDER = -29978,
    RACE = -29977,
    ELEMENT = -29976,
    SLOT = -29975,  // also for an item without a row
  };
};

// Who may wear an item, and how it shows on a figure. A class without a row fails what is asked of its weapon and its
// element, and nothing else.
namespace qd_EquipHelper {

// 0, or the kv_EquipRefusal of the first requirement that fails.
int IsEquipableStat(int level, int classCid, int classLevel, int gender, int race, const kv_ItemBase& item);
int IsEquipableStat(int level, int classCid, int classLevel, int gender, int race, const kv_ItemBaseInfoType* row);
int IsEquipableTarget(const kv_IEntity& actor, int slotType, const kv_ItemBase& item);  // asks for no level
void GetEquipableItemList(const kv_IEntity& actor, int slotType, kv_ItemList& out);     // appends, from the warehouse

// For the player as it is now, or as it would be in another class, by gender, class and base level. Only what is for
// the player alone passes.
bool IsEquipableOnPC(const kv_ItemBaseInfoType* row, int otherClassCid = 0);
bool isEquipableOnPCAtAnyLevel(const kv_ItemBaseInfoType* row, int otherClassCid = 0);
bool IsEquipableGender(const kv_ItemBaseInfoType* row, int gender);
bool isAvailableTo(const kv_ItemBaseInfoType& row, int entityType);
// How many items a player's character wears at once in a slot of that ItemEquipSlotType.
int placesFor(int characterCid, int slotType);

// Only equipment, costumes and rods have a look.
void TryEquipResource(kv_FsmEntity& figure, const kv_EquipableItemBase& item);
void TryUnEquipResource(kv_FsmEntity& figure, const kv_EquipableItemBase& item);
void TryToUnEquipAll(kv_FsmEntity* figure);

}  // namespace qd_EquipHelper

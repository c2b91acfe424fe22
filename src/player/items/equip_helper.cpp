/*
 * Answers whether an item fits a wearer, and puts its look on a figure or takes it off. The checks
 * work on table rows and hold no state. The two refusal functions test what belongs to them first,
 * level for one and slot and availability for the other, then share refusalOfKind() for class,
 * weapon, gender, race and element. The checks for the player itself read the status model instead
 * and give only yes or no. Looks go through lookOf(), which decides whether an item shows at all.
 */
#include "player/items/equip_helper.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/items/item_tables.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "world/actors/equip_item_status.h"
#include "world/actors/stat_slots.h"
#include "world/entities/fsm_entity.h"

namespace qd_EquipHelper {
namespace {

// -1 is what a table holds for a word that it does not know: that is never met, not even by a wearer who has it too.
bool meets(int required, int actual) { return required == 0 || (required > 0 && required == actual); }

// The order of the tests decides which code the caller sees: an item that fails by both class and
// race is reported as CLASS. A missing class row leaves weapon and element at 0, which passes
// where the item asks for nothing and fails against any positive requirement.
int refusalOfKind(const kv_ItemBaseInfoType& row, int classCid, int gender, int race) {
  const kv_ClassInfoType* const classRow = kv_DataFactory::Class().Get(classCid);
  const int weapon = classRow ? int(classRow->m_Class_Info.m_eClass_Weapon) : 0;
  const int element = classRow ? int(classRow->m_Class_Battle.m_eClass_Elemental_Type) : 0;
  if (!meets(row.m_cidRequire_Class, classCid)) return kv_EquipRefusal::CLASS;
  if (!meets(row.m_eRequire_WeaponType, weapon)) return kv_EquipRefusal::WEAPON_TYPE;
  if (!IsEquipableGender(&row, gender)) return kv_EquipRefusal::GENDER;
  if (!meets(row.m_eRequire_Race, race)) return kv_EquipRefusal::RACE;
  if (!meets(row.m_eRequire_Elemental, element)) return kv_EquipRefusal::ELEMENT;
  return 0;
}

// Null means that there is nothing to show, because the item has no row, is of another category or
// has no appearance row. Callers test for null only and need not know which it was.
const kv_ItemAppearanceInfoType* lookOf(const kv_EquipableItemBase& item) {
  if (!item.itemInfo()) return nullptr;
  const int category = item.itemInfo()->m_eItem_Category;
  const bool shows = category == ItemCategoryType::Equipment || category == ItemCategoryType::Costume ||
                     category == ItemCategoryType::Fishing_Rod;
  return shows ? item.itemAppearance() : nullptr;
}

}  // namespace

int IsEquipableStat(int level, int classCid, int classLevel, int gender, int race, const kv_ItemBase& item) {
  return IsEquipableStat(level, classCid, classLevel, gender, race, item.itemInfo());
}

// Levels are minimums and come before the kind. A wearer of level 10 gets BASE_LEVEL for an item
// that asks for 12, even if the class is wrong too. Availability is not tested here, so an item
// meant for fellows can still give 0.
int IsEquipableStat(int level, int classCid, int classLevel, int gender, int race, const kv_ItemBaseInfoType* row) {
  if (!row) return kv_EquipRefusal::SLOT;
  if (level < row->m_nRequire_BaseLevel) return kv_EquipRefusal::BASE_LEVEL;
  if (classLevel < row->m_nRequire_ClassLevel) return kv_EquipRefusal::CLASS_LEVEL;
  return refusalOfKind(*row, classCid, gender, race);
}

int IsEquipableTarget(const kv_IEntity& actor, int slotType, const kv_ItemBase& item) {
  const kv_ItemBaseInfoType* const row = item.itemInfo();
  // The slot has to match exactly, so accessories are asked for by their slot type and not by one
  // of their positions in the worn list.
  if (!row || row->m_eLink_EquipSlot != slotType) return kv_EquipRefusal::SLOT;
  if (!isAvailableTo(*row, actor.EType())) return kv_EquipRefusal::AVAILABILITY;
  const kv_Parameter& stats = actor.Stats();
  return refusalOfKind(*row, stats.GetInt(kv_EStatsBasic::CLASS_TYPE), stats.GetInt(kv_EStatsBasic::GENDER),
                       stats.GetInt(kv_EStatsBasic::RACE));
}

void GetEquipableItemList(const kv_IEntity& actor, int slotType, kv_ItemList& out) {
  // As no level is asked for, the list can hold items that the actor is still too low to wear.
  const auto fits = [&](const kv_ItemBase& item) { return IsEquipableTarget(actor, slotType, item) == 0; };
  kv_UserDB::ItemModel().GetItemByFilter(kv_EItemStorage::E_WAREHOUSE, fits, out);
}

bool IsEquipableOnPC(const kv_ItemBaseInfoType* row, int otherClassCid) {
  // This call has to come first: it refuses a null row, and the short circuit then keeps the next
  // line from reading one.
  return isEquipableOnPCAtAnyLevel(row, otherClassCid) &&
         kv_UserDB::UserStatusModel().Level() >= row->m_nRequire_BaseLevel;
}

bool isEquipableOnPCAtAnyLevel(const kv_ItemBaseInfoType* row, int otherClassCid) {
  // Stricter than isAvailableTo(): rows marked None or Both would let a user pass there but are
  // refused here.
  if (!row || row->m_eRequire_AvailableType != ClassAvailableType::Player) return false;
  const kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
  // The class argument replaces the player's class only when it is not 0. Gender always comes from
  // the player as it is now.
  return (row->m_eRequire_Gender == GenderType::Both || meets(row->m_eRequire_Gender, player.Gender())) &&
         meets(row->m_cidRequire_Class, otherClassCid != 0 ? otherClassCid : player.ClassCID());
}

bool IsEquipableGender(const kv_ItemBaseInfoType* row, int gender) {
  if (!row) return false;
  const bool hasOne = gender == GenderType::Male || gender == GenderType::Female;
  // For a row that allows both, a wearer who is male or female passes at once. What is left goes
  // through meets(), where 0 asks for nothing and a positive value must be equal.
  return (row->m_eRequire_Gender == GenderType::Both && hasOne) || meets(row->m_eRequire_Gender, gender);
}

bool isAvailableTo(const kv_ItemBaseInfoType& row, int entityType) {
  switch (row.m_eRequire_AvailableType) {
    case ClassAvailableType::None:
      // None sets no limit at all, so entities that are neither user nor fellow pass too, unlike
      // with Both.
      return true;
    case ClassAvailableType::Player:
      return entityType == EntityType::USER;
    case ClassAvailableType::Fellow:
      return entityType == EntityType::FELLOW;
    case ClassAvailableType::Both:
      return entityType == EntityType::USER || entityType == EntityType::FELLOW;
    default:
      // A value outside the enum, such as the -1 of an unknown word, fits nobody.
      return false;
  }
}

int placesFor(int characterCid, int slotType) {
  if (slotType != ItemEquipSlotType::Accessory) return 1;
  const kv_PCInfoType* const character = kv_DataFactory::PC().Get(characterCid);
  // The table's limit is capped by the accessory places that a worn list really has: with six of
  // them, a limit of 8 gives 6 and a limit of 4 gives 4. A character without a row gets none.
  return character ? std::min(character->m_nBasic_Accessory_Limit, kv_WornItem::ACCESSORIES) : 0;
}

void TryEquipResource(kv_FsmEntity& figure, const kv_EquipableItemBase& item) {
  if (const auto* look = lookOf(item)) figure.TryToEquipItemAppearance(look->m_cidKey);
}

void TryUnEquipResource(kv_FsmEntity& figure, const kv_EquipableItemBase& item) {
  const auto* look = lookOf(item);
  if (!look) return;
  // Putting on takes the key of the look, but taking off goes file by file, so each resource that
  // the look names has to be removed. Entries with an empty name are passed over.
  for (const auto& file : look->m_vecEquipResource)
    if (!file.m_EquipResource.empty()) figure.TryToUnEquipFile(file.m_EquipResource);
}

void TryToUnEquipAll(kv_FsmEntity* figure) {
  if (figure) figure->TryToUnEquipAll();
}

}  // namespace qd_EquipHelper

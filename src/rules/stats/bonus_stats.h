#pragma once

#include <span>

#include "objects/ref.h"
#include "rules/stats/stat_dictionary.h"

class kv_EquipItemBase;
class kv_EquipableItemBase;
struct CBuffData;
struct kv_ItemEquipmentEffectInfoType;

// What items and buffs add. Each answer has all the keys of its kind, with zeros for what is null or not there.
namespace qd_CharStatsHelper {

using WornItems = std::span<const kv_Ref<kv_EquipItemBase>>;  // a kv_EquipItemList, with its gaps

// The five item keys: of an item as it comes from a store, of an owned one with its own bonuses and its sharpness, of
// all that are worn. With a class, the items of other classes give nothing.
kv_StatDictionary GetItemStat(const kv_ItemEquipmentEffectInfoType* effects);
kv_StatDictionary GetHasItemStat(const kv_EquipableItemBase* item, int classCid = 0);
kv_StatDictionary GetEquipStat(WornItems items, int classCid = 0);

// The three rod keys. Of a rod that is only shown the first three effects count, of a worn one all.
kv_StatDictionary GetFishingRodStat(const kv_ItemEquipmentEffectInfoType* effects);
kv_StatDictionary GetHasFishingRodStat(const kv_EquipableItemBase* rod);
kv_StatDictionary GetFishingEquipStat(WornItems items);

const kv_EquipItemBase* itemInSlot(WornItems items, int slot);  // the first of that ItemEquipSlotType, or null

// The three buff keys, as rates of the base.
kv_StatDictionary GetBuffStat(const kv_StatDictionary& base, std::span<const CBuffData> buffs, bool isDragon = false);

}  // namespace qd_CharStatsHelper

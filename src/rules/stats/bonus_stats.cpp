/*
 * Works out what items, fishing rods and buffs add to the base stats. Items and rods start from a
 * full set of keys at 0, so a missing or unsuitable one has the same keys as any other.
 * GetEquipStat sums GetHasItemStat over the worn items, while GetItemStat and GetFishingRodStat
 * read a row of effects without needing an item. Buffs are the one part that needs the base, which
 * has to be ready before. The results have keys of their own and leave the base unchanged.
 */
#include "rules/stats/bonus_stats.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "data/constants/constant_table.h"
#include "data/tables/items/item_tables.h"
#include "player/buff_models.h"
#include "player/items/item.h"

namespace qd_CharStatsHelper {
namespace {

using Function = ItemEquipFunctionType;

// Effects of a rod beyond the third are not read.
constexpr std::size_t SHOWN_ROD_EFFECTS = 3;

// From the units of the tables.
kv_StatDictionary itemStats(double attack = 0, double defence = 0, double hp = 0, double criticalRate = 0,
                            double critical = 0) {
  kv_StatDictionary stats;
  stats.set(E_STAT_TYPE_ITEM_ATK, attack);
  stats.set(E_STAT_TYPE_ITEM_DEF, defence);
  stats.set(E_STAT_TYPE_ITEM_HP, hp);
  stats.set(E_STAT_TYPE_ITEM_CRITICAL_RATE, criticalRate * TO_PERCENT);
  stats.set(E_STAT_TYPE_ITEM_CRITICAL, critical * TO_FACTOR);
  return stats;
}

kv_StatDictionary rodStats(double casting = 0, double power = 0, double lineStrength = 0) {
  kv_StatDictionary stats;
  stats.set(E_STAT_TYPE_ITEM_FISHING_CASTING, casting);
  stats.set(E_STAT_TYPE_ITEM_FISHING_POWER, power);
  stats.set(E_STAT_TYPE_ITEM_FISHING_LINESTRENGTH, lineStrength);
  return stats;
}

// An item whose row has a sharpness of 0 can't become blunt. The rate is in thousandths and says
// what remains: at 300, a blunt item keeps 0.3 of its stats.
double sharpnessFactor(const kv_EquipableItemBase& item) {
  const bool isBlunt = item.itemInfo()->m_nSharpness_Value != 0 && item.Sharpness() <= 0;
  return isBlunt ? kv_ConstantTable::INST().m_fSharpness_Equipment_Effect_Drop_Rate / 1000 : 1;
}

}  // namespace

kv_StatDictionary GetItemStat(const kv_ItemEquipmentEffectInfoType* effects) {
  kv_StatDictionary stats = itemStats();
  if (!effects) return stats;
  // Effects of the same type add up: two ATK_UP of 10 and 15 give 25. Types that aren't listed
  // here are skipped.
  for (const auto& [type, value] : effects->m_vecConst_Effect) {
    if (type == Function::ATK_UP) stats.add(E_STAT_TYPE_ITEM_ATK, value);
    if (type == Function::DEF_UP) stats.add(E_STAT_TYPE_ITEM_DEF, value);
    if (type == Function::HP_UP) stats.add(E_STAT_TYPE_ITEM_HP, value);
    if (type == Function::Critical_Rate_UP) stats.add(E_STAT_TYPE_ITEM_CRITICAL_RATE, value * TO_PERCENT);
    if (type == Function::Critical_Damage_UP) stats.add(E_STAT_TYPE_ITEM_CRITICAL, value * TO_FACTOR);
  }
  return stats;
}

kv_StatDictionary GetHasItemStat(const kv_EquipableItemBase* item, int classCid) {
  if (!item || !item->itemInfo()) return itemStats();
  const int required = item->itemInfo()->m_cidRequire_Class;
  // A class of 0 on either side lets the item through: the caller names none, or the item asks for
  // none. Otherwise a mismatch makes the item worth nothing.
  if (classCid != 0 && required != 0 && required != classCid) return itemStats();
  const double factor = sharpnessFactor(*item);
  // Bluntness lowers all five stats, critical ones included.
  return itemStats(item->addATK_Total() * factor, item->addDEF_Total() * factor, item->addHP_Total() * factor,
                   item->addCRT_RATE_Total() * factor, item->addCRT_Total() * factor);
}

// Each item is judged by itself, so a blunt or unsuitable one doesn't affect the others. Empty
// places are skipped.
kv_StatDictionary GetEquipStat(WornItems items, int classCid) {
  kv_StatDictionary stats = itemStats();
  for (const auto& item : items)
    if (item) stats.add(GetHasItemStat(item.get(), classCid));
  return stats;
}

kv_StatDictionary GetFishingRodStat(const kv_ItemEquipmentEffectInfoType* effects) {
  kv_StatDictionary stats = rodStats();
  if (!effects) return stats;
  const auto& all = effects->m_vecConst_Effect;
  // The smaller size keeps the span within a shorter list. Values are set rather than added, so of
  // two effects of one type the later one counts.
  for (const auto& [type, value] : std::span(all.data(), std::min(all.size(), SHOWN_ROD_EFFECTS))) {
    if (type == Function::Fishing_Casting_UP) stats.set(E_STAT_TYPE_ITEM_FISHING_CASTING, value);
    if (type == Function::Fishing_Power_UP) stats.set(E_STAT_TYPE_ITEM_FISHING_POWER, value);
    if (type == Function::Fishing_Line_Tension_UP) stats.set(E_STAT_TYPE_ITEM_FISHING_LINESTRENGTH, value);
  }
  return stats;
}

kv_StatDictionary GetHasFishingRodStat(const kv_EquipableItemBase* rod) {
  return GetFishingRodStat(rod ? rod->itemEqupmentEffect() : nullptr);
}

// Reads the totals of the rod itself, not its row of effects. Neither class nor sharpness plays a
// part.
kv_StatDictionary GetFishingEquipStat(WornItems items) {
  const kv_EquipItemBase* rod = itemInSlot(items, ItemEquipSlotType::FishingRod);
  if (!rod) return rodStats();
  return rodStats(rod->addFishing_Casting_Const(), rod->addFishing_Power_Const(), rod->addFishing_LineTension_Const());
}

// The first match wins, so the order of the items decides if two belong to the same slot. Items
// without a row are passed over.
const kv_EquipItemBase* itemInSlot(WornItems items, int slot) {
  for (const auto& item : items)
    if (item && item->itemInfo() && item->itemInfo()->m_eLink_EquipSlot == slot) return item.get();
  return nullptr;
}

kv_StatDictionary GetBuffStat(const kv_StatDictionary& base, std::span<const CBuffData> buffs, bool isDragon) {
  // Buffs of one type don't add up: of rates 10 and 20 in that order, 20 counts. Without such a
  // buff the rate stays 0, and so does the bonus.
  const auto bonus = [&](int type, StatKey key, StatKey dragonKey) {
    int rate = 0;
    for (const CBuffData& buff : buffs)
      if (buff.m_stype == type) rate = buff.m_nvalue;
    // This is the increase alone, not the raised stat. For a dragon, `base` has to hold the dragon
    // keys.
    return base[isDragon ? dragonKey : key] * (rate * TO_FACTOR);
  };
  kv_StatDictionary stats;
  stats.set(E_STAT_TYPE_BUFF_ATK, bonus(kv_BuffModel::ATTACK, E_STAT_TYPE_ATK, E_STAT_TYPE_DRAGON_ATK));
  stats.set(E_STAT_TYPE_BUFF_DEF, bonus(kv_BuffModel::DEFENCE, E_STAT_TYPE_DEF, E_STAT_TYPE_DRAGON_DEF));
  stats.set(E_STAT_TYPE_BUFF_HP, bonus(kv_BuffModel::MAX_HP, E_STAT_TYPE_HP, E_STAT_TYPE_DRAGON_HP));
  return stats;
}

}  // namespace qd_CharStatsHelper

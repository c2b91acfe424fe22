/*
 * Puts together the complete stats of a player, a fellow, a dragon form and fishing. The first
 * three take a base, collect passive skills in kv_PassiveStates, add each part to one dictionary
 * under its own keys and finish with addTotals. That call must come last, since it reads the parts
 * from the dictionary and later additions would not reach the totals. The equipList of the player
 * and the dragon form serves only to find the weapon's skill; their item stats come from what the
 * player wears now.
 */
#include "rules/stats/total_stats.h"

#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/items/item_tables.h"
#include "player/buff_models.h"
#include "player/items/equip_helper.h"
#include "player/items/equip_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/stats/base_stats.h"
#include "rules/stats/passive_stats.h"

namespace qd_CharStatsHelper {
namespace {

// The keys of one stat.
struct Sum {
  StatKey total, base, dragonTotal, dragonBase, passive, item;
  // Empty for the two critical stats, which have no buff key.
  std::optional<StatKey> buff = std::nullopt;
};

// The order must match the first six fields of Sum, as they are all StatKeys and a swap would
// still compile. KV_SUM(HP) starts with E_STAT_TYPE_HP_TOTAL and E_STAT_TYPE_HP.
#define KV_SUM(STAT)                                                                                            \
  E_STAT_TYPE_##STAT##_TOTAL, E_STAT_TYPE_##STAT, E_STAT_TYPE_DRAGON_##STAT##_TOTAL, E_STAT_TYPE_DRAGON_##STAT, \
      E_STAT_TYPE_PASSIVE_##STAT, E_STAT_TYPE_ITEM_##STAT
constexpr Sum SUMS[] = {{KV_SUM(HP), E_STAT_TYPE_BUFF_HP},
                        {KV_SUM(ATK), E_STAT_TYPE_BUFF_ATK},
                        {KV_SUM(DEF), E_STAT_TYPE_BUFF_DEF},
                        {KV_SUM(CRITICAL)},
                        {KV_SUM(CRITICAL_RATE)}};
#undef KV_SUM

void addTotals(kv_StatDictionary& stats) {
  // The presence of this key, not its value, marks a dragon form, and then only dragon totals are
  // written.
  const bool isDragon = stats.has(E_STAT_TYPE_DRAGON_HP);
  for (const Sum& sum : SUMS) {
    // Absent keys read 0, so a fellow without item keys needs no special case: a base of 1000, 300
    // from passives and 50 from buffs make 1350.
    const double base = stats[isDragon ? sum.dragonBase : sum.base], buff = sum.buff ? stats[*sum.buff] : 0;
    stats.set(isDragon ? sum.dragonTotal : sum.total, base + stats[sum.passive] + stats[sum.item] + buff);
  }
}

// What the player wears stays on when the class changes, and counts only in a class that can use it.
kv_EquipItemList playerItems(int otherClassCid = 0) {
  kv_EquipItemList worn = kv_UserDB::EquipModel().GetEquipItemList(kv_UserDB::UserStatusModel().UID(), true);
  // Items that cannot be used become null instead of being removed, so whoever reads the list must
  // expect gaps.
  for (auto& item : worn)
    if (item && !qd_EquipHelper::IsEquipableOnPC(item->itemInfo(), otherClassCid)) item = nullptr;
  return worn;
}

kv_StatDictionary accountBuffs(const kv_StatDictionary& base) {
  return GetBuffStat(base, kv_UserDB::BuffModel().GetBuffListData());
}

void addClassSkills(kv_PassiveStates& passives, int classCid, int classLevel, bool withPartnerSkills) {
  // The class row is read untested, so classCid must be a known class. A skill for class level 10
  // counts from level 10 on, and an unknown skill id is harmless because add ignores null.
  for (const auto& entry : kv_DataFactory::Class().Get(classCid)->m_vecClass_Passive_Skill_Info)
    if (entry.m_nActivation_Class_Level <= classLevel && (withPartnerSkills || !entry.m_Is_PartnerSkill))
      passives.add(kv_DataFactory::Skill().Get(entry.m_cidSkill_ID));
}

const kv_EquipItemBase* weaponOfClass(WornItems items, int classCid) {
  const kv_EquipItemBase* weapon = itemInSlot(items, ItemEquipSlotType::Weapon);
  return weapon && weapon->itemInfo()->m_cidRequire_Class == classCid ? weapon : nullptr;
}

// Null at any step gives null, which kv_PassiveStates::add accepts, so callers need not check for
// a missing weapon or skill.
const kv_SkillInfoType* skillOf(const kv_EquipItemBase* weapon) {
  const auto* effects = weapon ? weapon->itemEqupmentEffect() : nullptr;
  return effects ? kv_DataFactory::Skill().Get(effects->m_cidSkillEffect_SkillCID) : nullptr;
}

}  // namespace

std::optional<kv_StatDictionary> GetPlayerStat(int pcCid, int baseLevel, int classCid, int classLevel, int gender,
                                               WornItems equipList) {
  auto stats = GetPlayerBaseStat(pcCid, baseLevel, classCid, classLevel);
  if (!stats) return stats;
  kv_PassiveStates passives;
  addClassSkills(passives, classCid, classLevel, true);
  const kv_EquipItemBase* weapon = weaponOfClass(equipList, classCid);
  const int race = kv_DataFactory::PC().Get(pcCid)->m_eRace;
  // Only a result of 0 lets the weapon's skill count. The dragon form below asks for the matching
  // class alone.
  if (weapon && qd_EquipHelper::IsEquipableStat(baseLevel, classCid, classLevel, gender, race, *weapon) == 0)
    passives.add(skillOf(weapon));

  // The passive and item parts go under keys of their own and leave the base keys as they were, so
  // the buff rates taken afterwards still apply to the bare base.
  stats->add(passives.stats(*stats));
  stats->add(GetEquipStat(playerItems(classCid), classCid));
  stats->add(accountBuffs(*stats));
  addTotals(*stats);
  return stats;
}

std::optional<kv_StatDictionary> GetFellowStat(int fellowCid, int baseLevel, int classCid, int classLevel,
                                               const CFellowData* fellow) {
  auto stats = GetFellowBaseStat(fellowCid, baseLevel, classCid, classLevel, fellow);
  if (!stats) return stats;
  kv_PassiveStates passives;
  // Partner skills are left out for a fellow, and no weapon skill or item stats are added either.
  addClassSkills(passives, classCid, classLevel, false);

  stats->add(passives.stats(*stats));
  stats->add(accountBuffs(*stats));
  addTotals(*stats);
  return stats;
}

std::optional<kv_StatDictionary> GetDragonStat(int dragonCid, int dragonLevel, int pcCid, int baseLevel, int classCid,
                                               int classLevel, WornItems equipList) {
  const auto player = GetPlayerBaseStat(pcCid, baseLevel, classCid, classLevel);
  // A result here is taken to mean that the player's base exists too, because *player is read
  // further down without a test.
  auto stats = GetDragonBaseStat(player, dragonCid, dragonLevel);
  if (!stats) return stats;
  kv_PassiveStates passives;
  // The class's own passive skills are not added for the dragon form, only the skill of the
  // weapon.
  passives.add(skillOf(weaponOfClass(equipList, classCid)));

  stats->add(passives.stats(*stats));
  stats->add(GetEquipStat(playerItems(classCid), classCid));
  // Buff rates are taken of the player's base, not the dragon's: 10 percent on a player with 1000
  // HP adds 100, whatever the HP of the form.
  stats->add(accountBuffs(*player));
  addTotals(*stats);
  return stats;
}

kv_StatDictionary GetFishingStat(int fishingLevel) { return GetFishingStat(fishingLevel, playerItems()); }

kv_StatDictionary GetFishingStat(int fishingLevel, WornItems equipList) {
  kv_StatDictionary stats = GetFishingBaseStat(fishingLevel);
  stats.add(GetFishingEquipStat(equipList));
  // Reads stats at the moment of the call, so the rod's keys have to be added before the three
  // sums.
  const auto sum = [&](StatKey total, StatKey base, StatKey rod) { stats.set(total, stats[base] + stats[rod]); };
  sum(E_STAT_TYPE_FISHING_CASTING_TOTAL, E_STAT_TYPE_FISHING_CASTING, E_STAT_TYPE_ITEM_FISHING_CASTING);
  sum(E_STAT_TYPE_FISHING_POWER_TOTAL, E_STAT_TYPE_FISHING_POWER, E_STAT_TYPE_ITEM_FISHING_POWER);
  sum(E_STAT_TYPE_FISHING_LINESTRENGTH_TOTAL, E_STAT_TYPE_FISHING_LINESTRENGTH, E_STAT_TYPE_ITEM_FISHING_LINESTRENGTH);
  return stats;
}

}  // namespace qd_CharStatsHelper

/*
 * Works out base stats from the tables. Players and fellows go through the same baseOf, which
 * grows hit points, attack and defence by level and class, and fellows then get their
 * reinforcement on top. A dragon builds on a player's finished base, so that one has to be
 * computed first, and its absence carries over. Fishing stats depend on the fishing level alone.
 */
#include "rules/stats/base_stats.h"

#include "data/actor_records.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/characters/dragon_tables.h"
#include "data/tables/characters/fellow_growth_tables.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/characters/player_tables.h"
#include "data/tables/world/fishing_factors.h"

namespace qd_CharStatsHelper {
namespace {

// Of a player's row or a fellow's.
std::optional<kv_StatDictionary> baseOf(const auto* row, double level, int classCid, double classLevel) {
  const auto* classRow = kv_DataFactory::Class().Get(classCid);
  if (!row || !classRow) return std::nullopt;
  // The level adds to the basic value, and the class then multiplies the sum. A basic value of
  // 100, level 10, a step of 5 and a level constant of 1.2 make 160; class level 3 with a constant
  // of 0.1 makes that 208. The level counts in full, so level 1 already has one step.
  const auto grown = [&](double basic, double step, double levelConstant, double classConstant) {
    return (basic + level * step * levelConstant) * (classLevel * classConstant + 1);
  };
  const auto& basic = row->m_Basic_Combat;
  const kv_LevelUpType& step = row->m_Levelup_Info;
  const kv_ConstantTable& byLevel = kv_ConstantTable::INST();
  const kv_ClassConstantType& byClass = classRow->m_Class_Constant;

  kv_StatDictionary stats;
  stats.set(E_STAT_TYPE_HP,
            grown(basic.m_Basic_HP, step.m_nLevel_Up_HP, byLevel.m_fCharacterHp_LevelConstant, byClass.m_fHP_Con));
  stats.set(E_STAT_TYPE_ATK, grown(basic.m_nBasic_Attack, step.m_nLevel_Up_Attack,
                                   byLevel.m_fCharacterATK_LevelConstant, byClass.m_fAttack_Con));
  stats.set(E_STAT_TYPE_DEF, grown(basic.m_nBasic_Defence, step.m_nLevel_Up_Defence,
                                   byLevel.m_fCharacterDEF_LevelConstant, byClass.m_fDefence_Con));
  // Critical values don't grow with level or class. They are just converted from the units of the
  // table.
  stats.set(E_STAT_TYPE_CRITICAL, basic.m_nBasic_Critical_Value * TO_FACTOR);
  stats.set(E_STAT_TYPE_CRITICAL_RATE, basic.m_nBasic_Critical_Rate * TO_PERCENT);
  return stats;
}

}  // namespace

std::optional<kv_StatDictionary> GetPlayerBaseStat(int pcCid, int baseLevel, int classCid, int classLevel) {
  return baseOf(kv_DataFactory::PC().Get(pcCid), baseLevel, classCid, classLevel);
}

std::optional<kv_StatDictionary> GetFellowBaseStat(int fellowCid, int baseLevel, int classCid, int classLevel,
                                                   const CFellowData* fellow) {
  auto stats = baseOf(kv_DataFactory::Fellow().Get(fellowCid), baseLevel, classCid, classLevel);
  // Without a record the plain base is the answer, and without a row there is nothing to add to.
  if (stats && fellow) {
    const kv_StatDictionary bonus = GetReinforceStat(fellow);
    // The bonus goes in twice: here into the main keys, and below under its own. Hit points of
    // 1000 with a bonus of 50 end as 1050, with the 50 still readable by itself. Adding the
    // reinforcement keys to the main ones later would count it double.
    stats->add(E_STAT_TYPE_HP, bonus[E_STAT_TYPE_HP_REINFORCE]);
    stats->add(E_STAT_TYPE_ATK, bonus[E_STAT_TYPE_ATK_REINFORCE]);
    stats->add(E_STAT_TYPE_DEF, bonus[E_STAT_TYPE_DEF_REINFORCE]);
    stats->add(bonus);
  }
  return stats;
}

kv_StatDictionary GetReinforceStat(const CFellowData* fellow) {
  const auto* upgrade = kv_DataFactory::FellowUpgrade().Get(kv_FellowUpgradeInfoType::ROW);
  // If the upgrade row is missing, a default bonus takes its place, so that this function has an
  // answer either way.
  const auto perPoint = upgrade ? upgrade->m_FellowReinforceBonusInfo : kv_FellowReinforceBonusType{};
  // Points spent times the worth of one, scaled by TO_FACTOR. No record means 0, but the keys are
  // set all the same.
  const auto bonus = [&](int CFellowData::*points, double value) {
    return fellow ? fellow->*points * value * TO_FACTOR : 0;
  };
  kv_StatDictionary stats;
  stats.set(E_STAT_TYPE_HP_REINFORCE, bonus(&CFellowData::m_sBonusStatsHP, perPoint.m_nHP));
  stats.set(E_STAT_TYPE_ATK_REINFORCE, bonus(&CFellowData::m_sBonusStatsATK, perPoint.m_nAttack));
  stats.set(E_STAT_TYPE_DEF_REINFORCE, bonus(&CFellowData::m_sBonusStatsDEF, perPoint.m_nDefense));
  return stats;
}

std::optional<kv_StatDictionary> GetDragonBaseStat(const std::optional<kv_StatDictionary>& playerBase, int dragonCid,
                                                   int dragonLevel) {
  const auto* form = kv_DataFactory::DragonFormInfo().Get(dragonCid);
  if (!playerBase || !form) return std::nullopt;
  // As a double, it keeps the products below out of int arithmetic.
  const double level = dragonLevel;
  kv_StatDictionary stats;
  // Hit points come on top of the player's: 2000 of the player, a basic 300 and 4 levels of 50
  // make 2500. Attack and defence start from the form's own values instead.
  stats.set(E_STAT_TYPE_DRAGON_HP, (*playerBase)[E_STAT_TYPE_HP] + form->m_nBasic_HP + level * form->m_nLevel_Up_HP);
  stats.set(E_STAT_TYPE_DRAGON_ATK, form->m_nBasic_Attack + level * form->m_nLevel_Up_Attack);
  stats.set(E_STAT_TYPE_DRAGON_DEF, form->m_nBasic_Defence + level * form->m_nLevel_Up_Defence);
  stats.set(E_STAT_TYPE_DRAGON_CRITICAL, form->m_nBasic_Critical_Value * TO_FACTOR);
  stats.set(E_STAT_TYPE_DRAGON_CRITICAL_RATE, form->m_nBasic_Critical_Rate * TO_PERCENT);
  return stats;
}

kv_StatDictionary GetFishingBaseStat(int fishingLevel) {
  // No row is looked up by id here, hence a plain dictionary rather than an optional one.
  const auto base = FishingFactorTable::INSTANCE().baseStats(fishingLevel);
  kv_StatDictionary stats;
  stats.set(E_STAT_TYPE_FISHING_CASTING, base.casting);
  stats.set(E_STAT_TYPE_FISHING_POWER, base.power);
  stats.set(E_STAT_TYPE_FISHING_LINESTRENGTH, base.lineStrength);
  return stats;
}

}  // namespace qd_CharStatsHelper

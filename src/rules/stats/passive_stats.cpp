/*
 * Adds up what passive skills give to the five displayed stats. kv_PassiveStates::add goes through
 * a skill's state effects and keeps one state for each group; stats then converts the kept states
 * into amounts over a base. Skills must be added before stats is called, because a dictionary
 * already returned does not follow later additions. stats changes nothing, so it can be asked
 * again with another base.
 */
#include "rules/stats/passive_stats.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/derived_tables.h"
#include "rules/skills/effect_values.h"

using namespace qd_CharStatsHelper;

namespace {

using Function = SkillFunctionType;

// Ties the two functions that raise a stat to the key that gathers the result, and to the two
// bases that a rate may be taken of.
struct PassiveStat {
  int constantFunction, rateFunction;
  double unit;  // of its constants
  StatKey key, base, dragonBase;
};

constexpr PassiveStat STATS[] = {
    {Function::ATK_A_CONSTANT, Function::ATK_A_RATE, 1, E_STAT_TYPE_PASSIVE_ATK, E_STAT_TYPE_ATK,
     E_STAT_TYPE_DRAGON_ATK},
    {Function::DEF_A_CONSTANT, Function::DEF_A_RATE, 1, E_STAT_TYPE_PASSIVE_DEF, E_STAT_TYPE_DEF,
     E_STAT_TYPE_DRAGON_DEF},
    {Function::MAXHP_A_CONSTANT, Function::MAXHP_A_RATE, 1, E_STAT_TYPE_PASSIVE_HP, E_STAT_TYPE_HP,
     E_STAT_TYPE_DRAGON_HP},
    {Function::CRITICALRATE_A_CONSTANT, Function::CRITICALRATE_A_RATE, TO_PERCENT, E_STAT_TYPE_PASSIVE_CRITICAL_RATE,
     E_STAT_TYPE_CRITICAL_RATE, E_STAT_TYPE_DRAGON_CRITICAL_RATE},
    {Function::CRITICALVALUE_A_CONSTANT, Function::CRITICALVALUE_A_RATE, TO_FACTOR, E_STAT_TYPE_PASSIVE_CRITICAL,
     E_STAT_TYPE_CRITICAL, E_STAT_TYPE_DRAGON_CRITICAL},
};

const PassiveStat* statOf(int function) {
  for (const PassiveStat& stat : STATS)
    if (function == stat.constantFunction || function == stat.rateFunction) return &stat;
  return nullptr;
}

void apply(const kv_StateEffectInfoType& state, const kv_StatDictionary& base, kv_StatDictionary& sum) {
  // The group is not tested for null here: this relies on add having found its row before keeping
  // a state.
  const auto& types = kv_DataFactory::StateEffectGroup().Get(state.m_cidGroup)->m_vecParam_Type;
  // Types and values belong together by index, so the shorter list sets the end.
  for (std::size_t i = 0; i < std::min(types.size(), state.m_vecParam_Value.size()); ++i) {
    const int function = types[i].m_eParam_Type;
    const PassiveStat* stat = statOf(function);
    if (!stat) continue;
    const double value = kv_EffectNumber(state.m_vecParam_Value[i].m_Param_Value);
    // Asks whether the key is present, not whether it is 0. If both bases were there, the ordinary
    // one would win.
    const double baseValue = base[base.has(stat->base) ? stat->base : stat->dragonBase];
    // A rate of 1500 on a base of 2000 adds 2000 * 0.15 = 300. A constant of 500 for the critical
    // rate adds 500 * 0.01 = 5 percent.
    sum.add(stat->key, function == stat->rateFunction ? baseValue * (value * TO_FACTOR) : value * stat->unit);
  }
}

}  // namespace

void kv_PassiveStates::add(const kv_SkillInfoType* skill) {
  if (!skill) return;
  for (const auto& slot : skill->m_vecStateEffect)
    if (const auto* state = kv_DataFactory::StateEffect().Get(slot.m_cidStateEffectCID))
      if (const auto* group = kv_DataFactory::StateEffectGroup().Get(state->m_cidGroup))
        add(*state, group->m_Stack_Available);
}

void kv_PassiveStates::add(const kv_StateEffectInfoType& state, bool stacks) {
  const int group = state.m_cidGroup;
  const auto held = std::ranges::find_if(m_states, [&](const auto* other) { return other->m_cidGroup == group; });
  const int level = held == m_states.end() ? 0 : (*held)->m_nLevel;

  // The levels are added as doubles, so the sum itself cannot overflow an int.
  const auto* chosen =
      stacks ? kv_StateEffectLevelTable::INST().Get(group, kv_ToInt(double(level) + state.m_nLevel)) : nullptr;
  // Reached when the group does not stack or the sum has no row. With level 2 held and 3 coming, 3
  // replaces it; with 3 held, a 2 or another 3 changes nothing.
  if (!chosen && state.m_nLevel > level) chosen = &state;
  if (!chosen) return;
  if (held == m_states.end()) m_states.push_back(chosen);
  else *held = chosen;
}

kv_StatDictionary kv_PassiveStates::stats(const kv_StatDictionary& base) const {
  kv_StatDictionary sum;
  // Set to 0 first, so that all five keys are present even when no state touches them.
  for (const PassiveStat& stat : STATS) sum.set(stat.key, 0);
  for (const auto* state : m_states) apply(*state, base, sum);
  return sum;
}

bool kv_StatSkillFuncTable::IsStatFunction(int type) { return statOf(type) != nullptr; }

kv_StatDictionary qd_CharStatsHelper::GetPassiveSkillStat(const kv_StatDictionary& base,
                                                          std::span<const kv_SkillInfoType* const> skills) {
  kv_PassiveStates states;
  for (const auto* skill : skills) states.add(skill);
  return states.stats(base);
}

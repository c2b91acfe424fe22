/*
 * Looks for skills and states whose rows don't fit together, and reports them to the findings.
 * Both checks test the ids of groups against fixed ranges before they turn to the effects. An
 * effect's group gives the types of its parameters and the effect gives the values, so checkValues
 * compares the two position by position with the help of fits. Skills are also checked for their
 * reach, and states for their levels and intervals.
 */
#include <fmt/format.h>

#include <algorithm>
#include <cmath>

#include "base/maths/numbers.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/derived_tables.h"
#include "tables/checks.h"

namespace {

// Outside these the rules have no effect for a group.
constexpr int LAST_SKILL_EFFECT_GROUP = 20;
// Both ends belong to a range, and the gaps count: 2001 and 2003 are accepted, 2002 is not.
constexpr std::pair<int, int> STATE_EFFECT_GROUPS[] = {{1, 10},      {1001, 1023}, {2000, 2001},
                                                       {2003, 2028}, {3001, 3043}, {4001, 4009}};

// Whether a skill is aimed at somebody, who then has to be in reach.
bool needsTarget(const kv_SkillInfoType& skill) {
  const bool fromCaster = skill.m_eAffect_Center == SkillAffectCenterType::Caster;
  switch (skill.m_eAffect_Range) {
    case SkillAffectRangeType::None:
    case SkillAffectRangeType::Single:
      return skill.m_eAffect_Center == SkillAffectCenterType::Target;
    case SkillAffectRangeType::Circle:
      // A circle around the caster needs nobody unless it filters for enemies; around anything
      // else it is aimed.
      return !fromCaster || skill.m_eAffect_Filter == SkillAffectFilterType::Enemy;
    case SkillAffectRangeType::Beam:
    case SkillAffectRangeType::Cone:
      return true;
    default:
      return false;
  }
}

// Decides whether a value can be read as its type demands: a name must be found in its key table
// or enumeration, and the rest must be a number.
bool fits(SkillFunctionType type, std::string_view value) {
  switch (type) {
    case SkillFunctionType::NIL:
    case SkillFunctionType::None:
      // Without a function there must be no value either.
      return value.empty();
    case SkillFunctionType::MONSTER:
      return kv_KeyTable(CIDType::MonsterCID).FindCid(value) > 0;
    case SkillFunctionType::TOTEM:
      return kv_KeyTable(CIDType::TotemInfoCID).FindCid(value) > 0;
    case SkillFunctionType::STATE_CATEGORY:
      return SkillStateCategoryType::names().value(value) > 0;
    default:
      return !std::isnan(kv_TextNumber(value));  // nothing counts as 0
  }
}

void checkValues(Findings& findings, std::string_view table, int row, const auto& types, const auto& values) {
  for (std::size_t i = 0; i < std::max(types.size(), values.size()); ++i)
    if (const SkillFunctionType type = types[i].m_eParam_Type; !fits(type, values[i].m_Param_Value))
      findings.add(table, row,
                   fmt::format("value {} \"{}\" is no {}", i + 1, values[i].m_Param_Value, type.names().name(type)));
}

}  // namespace

void checkSkills(Findings& findings) {
  for (const auto& skill : kv_DataFactory::Skill())
    if (skill.m_eCategory != SkillCategoryType::Passive && needsTarget(skill) && skill.m_nCast_Max_Distance <= 0)
      findings.add("SkillInfo", skill.m_cidKey, "it needs a target, but reaches nobody");
  for (const auto& group : kv_DataFactory::SkillEffectGroup())
    if (group.m_cidKey < 1 || group.m_cidKey > LAST_SKILL_EFFECT_GROUP)
      findings.add("SkillEffectGroupInfo", group.m_cidKey, fmt::format("its id {} has no effect", int(group.m_cidKey)));
  // Without its group an effect has no types to check against, so that is reported instead.
  for (const auto& effect : kv_DataFactory::SkillEffect())
    if (const auto* group = kv_DataFactory::SkillEffectGroup().Get(effect.m_cidGroup))
      checkValues(findings, "SkillEffectInfo", effect.m_cidKey, group->m_vecParam_Type, effect.m_vecParam_Value);
    else findings.add("SkillEffectInfo", effect.m_cidKey, "it has no group");
}

void checkStates(Findings& findings) {
  for (const auto& group : kv_DataFactory::StateEffectGroup()) {
    const int id = group.m_cidKey;
    if (std::ranges::none_of(STATE_EFFECT_GROUPS, [&](auto ids) { return id >= ids.first && id <= ids.second; }))
      findings.add("StateEffectGroupInfo", id, fmt::format("its id {} has no effect", id));
    // A group that can't be stacked has a limit of 0 here, so the loop doesn't run; with a limit
    // of 3 the levels 1, 2 and 3 must exist.
    for (int level = 1; level <= (group.m_Stack_Available ? int(group.m_nStack_Level_Limit) : 0); ++level)
      if (!kv_StateEffectLevelTable::INST().Get(id, level))
        findings.add("StateEffectGroupInfo", id, fmt::format("its level {} is missing", level));
  }
  for (const auto& effect : kv_DataFactory::StateEffect())
    if (const auto* group = kv_DataFactory::StateEffectGroup().Get(effect.m_cidGroup)) {
      checkValues(findings, "StateEffectInfo", effect.m_cidKey, group->m_vecParam_Type, effect.m_vecParam_Value);
      // An empty text passes as the number 0 in fits, so states need this second look: each
      // parameter with a type above 0 must have a value.
      for (std::size_t i = 0; i < group->m_vecParam_Type.size(); ++i)
        if (const SkillFunctionType type = group->m_vecParam_Type[i].m_eParam_Type;
            type > 0 && effect.m_vecParam_Value[i].m_Param_Value.empty())
          findings.add("StateEffectInfo", effect.m_cidKey, fmt::format("it has no {}", type.names().name(type)));
      // Only periodic groups need an interval, and it must be above 0.
      if (group->m_eState_Effect_Type == StateEffectType::Periodic && effect.m_nInterval <= 0)
        findings.add("StateEffectInfo", effect.m_cidKey, "its group is periodic, but it has no interval");
    } else findings.add("StateEffectInfo", effect.m_cidKey, "it has no group");
}

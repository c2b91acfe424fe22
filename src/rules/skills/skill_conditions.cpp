/*
 * Tells whether the condition effect of a skill holds for one actor. CompareCondition first draws
 * against the condition's probability, then hands skill and actor on to the one comparer that fits
 * the condition's kind. The comparers read the actor afresh on each call and keep nothing. Those
 * of percentages share comparePercent, those of names share compareNamed, and the one for the
 * chain falls back to the mission's count.
 */
#include "rules/skills/skill_conditions.h"

#include "base/maths/math_helper.h"
#include "data/tables/combat/skill_tables.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "rules/comparison.h"
#include "rules/skills/effect_values.h"
#include "world/actors/core_actor.h"

namespace {

// Probabilities are in ten-thousandths: with 2500, a draw of 2500 still passes and one of 2501
// fails.
constexpr int CERTAIN = 10000;

// Multiplied out, so that 29 of 100 equal 29 percent.
bool comparePercent(const kv_SkillInfoType& skill, const kv_ICoreActor& actor, int slot, int maximumSlot) {
  const kv_ConditionEffectType& condition = skill.m_ConditionEffect;
  const double maximum = actor.Stats().GetFloat(maximumSlot);
  // With 29 of 100 and a value of 29, both sides are 2900, whereas 29 / 100 * 100 in doubles falls
  // just short of 29. An actor without a maximum fails whatever the comparison, even NotEqual.
  return maximum > 0 && kv_Compare(condition.m_eComparison, actor.Stats().GetFloat(slot) * 100,
                                   kv_EffectNumber(condition.m_Value) * maximum);
}

// `has` takes the id behind the condition's name and says whether the actor has it.
bool compareNamed(const kv_SkillInfoType& skill, const kv_Names& names, auto has) {
  const kv_ConditionEffectType& condition = skill.m_ConditionEffect;
  const std::optional<int> value = kv_EffectName(condition.m_Value, names);
  // This has to come before the comparison, or NotEqual would hold for everybody as soon as a name
  // is misspelt.
  if (!value) return false;
  if (condition.m_eComparison == ComparisonType::Equal) return has(*value);
  return condition.m_eComparison == ComparisonType::NotEqual && !has(*value);
}

// The actor's own chain takes precedence over the mission's. The user database is asked for only
// after exists(), so an actor without a chain gets a default one where there is no database.
kv_SkillChain chainOf(const kv_ICoreActor& actor) {
  if (const auto own = actor.skillChain()) return *own;
  if (!kv_UserDB::exists()) return {};
  const kv_MissionModel& mission = kv_UserDB::MissionModel();
  return {mission.IsSkillConnected(), mission.GetSkillConnectCount()};
}

}  // namespace

bool qd_SkillHelper::CompareCondition(const kv_SkillInfoType& skill, const kv_ICoreActor& actor) {
  // The draw stands before the switch, so that kinds which fail anyway use up a random number too.
  if (skill.m_ConditionEffect.m_nProbability < qd_MathHelper::RandomRangeInt(0, CERTAIN)) return false;
  switch (skill.m_ConditionEffect.m_eCondition) {
    case SkillConditionType::Chance:
      return true;
    case SkillConditionType::HP:
      return vs_CompareHP::Compare(skill, actor);
    case SkillConditionType::Fever:
      return vs_CompareFever::Compare(skill, actor);
    case SkillConditionType::StateEffect:
      return vs_CompareStateEffectCID::Compare(skill, actor);
    case SkillConditionType::StateEffectGroup:
      return vs_CompareStateEffectGroupCID::Compare(skill, actor);
    case SkillConditionType::Element:
      return vs_CompareElemental::Compare(skill, actor);
    case SkillConditionType::Defence:
      return vs_CompareDefenceType::Compare(skill, actor);
    case SkillConditionType::SkillChain:
      return vs_CompareSkillConnectCount::Compare(skill, actor);
    default:
      return false;
  }
}

bool vs_CompareHP::Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor) {
  return comparePercent(skill, actor, kv_EStatsBasic::HP, kv_EStatsBasic::MAXHP);
}

bool vs_CompareFever::Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor) {
  // The type is tested first, since the two slots belong to the stats of users.
  return actor.EType() == EntityType::USER &&
         comparePercent(skill, actor, kv_EStatsUser::LIMIT_POINT, kv_EStatsUser::MAX_LIMIT_POINT);
}

bool vs_CompareStateEffectCID::Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor) {
  return compareNamed(skill, StateEffectCID::names(), [&](int cid) { return actor.IsExistStateEffect(cid); });
}

bool vs_CompareStateEffectGroupCID::Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor) {
  return compareNamed(skill, StateEffectGroupCID::names(), [&](int cid) { return actor.IsExistStateEffectGroup(cid); });
}

bool vs_CompareElemental::Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor) {
  return compareNamed(skill, ElementalType::names(), [&](int element) { return actor.GetElemental() == element; });
}

bool vs_CompareDefenceType::Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor) {
  return compareNamed(skill, DefenceType::names(), [&](int type) { return actor.GetDefenceType() == type; });
}

bool vs_CompareSkillConnectCount::Compare(const kv_SkillInfoType& skill, const kv_ICoreActor& actor) {
  const kv_ConditionEffectType& condition = skill.m_ConditionEffect;
  const kv_SkillChain chain = chainOf(actor);
  // The wanted number is made an int, like the count. The first test keeps a condition such as
  // "fewer than 3" from holding on a chain that has stopped.
  return chain.isRunning &&
         kv_Compare(condition.m_eComparison, chain.count, kv_ToInt(kv_EffectNumber(condition.m_Value)));
}

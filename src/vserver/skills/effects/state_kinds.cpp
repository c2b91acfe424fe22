/*
 * Chooses the class of a state effect by its group number and defines what the kinds do when they
 * begin, tick and end. Periodic kinds note the caster's attack at the begin and use it in later
 * ticks, so the begin has to come first. The stats kind changes the carrier's stats at the begin
 * and reverses the change at the end. Both work on the parameter that the list hands them.
 */
#include "vserver/skills/effects/state_kinds.h"

#include <algorithm>

#include "data/tables/combat/state_effect_tables.h"
#include "rules/skills/skill_data_manager.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/skills/skill_manager.h"

namespace {

// Both arrays lead to damage over time. The first takes its rate of the caster's attack, the
// second of the carrier's maximum hit points.
constexpr int ATTACK_DAMAGE_GROUPS[] = {1, 4, 5}, MAX_HP_DAMAGE_GROUPS[] = {2, 3};
constexpr int HEALING_GROUPS[] = {vs_StateGroup::HOT, 3039, 4003, 4006, 4009};
// Groups whose slots are taken away from the stats. A valid group that is found in no list and no
// case adds its slots instead.
constexpr int SUBTRACTING_GROUPS[] = {1006, 1008, 1010, 1012, 1014, 1016, 1018, 2000, 2004, 2008, 2010, 2012,
                                      2014, 2016, 2018, 2020, 3002, 3004, 3006, 3008, 3010, 3012, 3042, 3043};

}  // namespace

// Goes from the special to the general: named groups, then the number lists, then stats for
// whatever is left. HOT has no case of its own because it stands in HEALING_GROUPS.
kv_Ref<vs_StateEffect> vs_StateEffect::Factory(const kv_SkillEffectParam& param, bool isCondition) {
  if (!param.pStateEffectData) return nullptr;
  const int group = param.pStateEffectData->GetGroupInfo().m_cidKey;
  const auto isAmong = [&](std::span<const int> groups) { return std::ranges::count(groups, group) > 0; };
  switch (group) {
    case vs_StateGroup::STUN:
      return kv_Make<vs_DurationStateEffect_Stun>(param, isCondition);
    case vs_StateGroup::FREEZE:
      return kv_Make<vs_DurationStateEffect_Freeze>(param, isCondition);
    case vs_StateGroup::KNOCK_DOWN:
      return kv_Make<vs_DurationStateEffect_KnockDown>(param, isCondition);
    case vs_StateGroup::PUSH:
      return kv_Make<vs_DurationStateEffect_Push>(param, isCondition);
    case vs_StateGroup::PULL:
      return kv_Make<vs_DurationStateEffect_Pull>(param, isCondition);
    case vs_StateGroup::DOT:
      return kv_Make<vs_PeriodicStateEffect_State_DOT>(param, isCondition);
    case vs_StateGroup::DOT_ATK:
      return kv_Make<vs_PeriodicStateEffect_State_DOT_Atk>(param, isCondition);
    case vs_StateGroup::HOT_ATK:
      return kv_Make<vs_PeriodicStateEffect_State_HOT_Atk>(param, isCondition);
  }
  if (isAmong(HEALING_GROUPS)) return kv_Make<vs_PeriodicStateEffect_State_HOT>(param, isCondition);
  if (isAmong(ATTACK_DAMAGE_GROUPS) || isAmong(MAX_HP_DAMAGE_GROUPS))
    return kv_Make<vs_PeriodicStateEffect_Amt_Damage>(param, isCondition, isAmong(ATTACK_DAMAGE_GROUPS));
  // The stats kind takes the rest, so this check keeps unknown group numbers from becoming buffs.
  if (!vs_SkillDataManager::IsValidStateEffectGroup(group)) return nullptr;
  return kv_Make<vs_DurationStateEffect_StatsBuff>(param, isCondition, isAmong(SUBTRACTING_GROUPS));
}

void vs_PeriodicStateEffect::OnStateEffect(vs_ActorEntity* caster, vs_ActorEntity&, const kv_SkillEffectParam&,
                                           bool isEnd) {
  // Kept as a number because the caster may be gone by the next tick. If it is already missing at
  // the begin, the attack stays 0 and ticks based on it have only their constant.
  if (!isEnd && caster) m_casterAttack = caster->blows().CalcTotalAttack();
}

void vs_PeriodicStateEffect::OnInstantEffect(vs_ActorEntity* caster, vs_ActorEntity& target,
                                             const kv_SkillEffectParam& param, bool, bool, bool isPeriodic,
                                             double weight) {
  // The launch calls this too, with isPeriodic false. Without this line an effect would strike or
  // heal once more at the moment it is put on.
  if (!isPeriodic) return;
  const vs_StateEffectData& data = *param.pStateEffectData;
  const int rate = kv_ToInt(data.value(SkillFunctionType::RATE));
  const int constant = kv_ToInt(data.value(SkillFunctionType::CONSTANT));
  // The attack is frozen since the begin, but the maximum is read anew at each tick, so a change
  // of it shows in the next one.
  const int base = m_of == Of::ATTACK ? m_casterAttack : target.Stats().GetInt(kv_EStatsBasic::MAXHP);
  const int reason = GetReasonType(true);
  // HealEffect needs an actor, so a target whose caster has left heals in its own name. Damage
  // passes the null caster on. An amount of 120 at weight 1.5 deals 180.
  if (m_does == Does::HEALING)
    HealEffect(caster ? *caster : target, target, data.EffectCID(), reason, param, rate, constant, base, false, weight);
  else if (!target.IsInvicible())
    target.blows().OnDamageFrom(kv_ToInt(CalcParamValue(rate, constant, base) * weight), caster, reason,
                                data.EffectCID(), param, /*isReflected=*/true);
}

void vs_DurationStateEffect_Stun::OnStateEffect(vs_ActorEntity*, vs_ActorEntity& target, const kv_SkillEffectParam&,
                                                bool isEnd) {
  // Acts only at the begin and only on a moving target. One that is immune to the ban on moving
  // walks on.
  if (!isEnd && target.movement().IsMoving() && !target.IsImmuneRestriction_A(vs_ActorEntity::IMMUNE_RIT_MOVE))
    target.movement().OnStop();
}

void vs_DurationStateEffect_StatsBuff::OnStateEffect(vs_ActorEntity*, vs_ActorEntity& target,
                                                     const kv_SkillEffectParam& param, bool isEnd) {
  kv_Parameter& stats = target.Stats();
  // An adding effect gives +1 at the begin and -1 at the end, a subtracting one -1 and then +1. A
  // slot of 25 on a stat of 100 makes 125 and then 100 again, provided the end sees the same slot
  // values as the begin.
  const int sign = m_subtracts == isEnd ? 1 : -1;
  std::uint32_t changedBits = 0;
  // Slots that stand for no stat are passed over. The bits gather over all slots, so the manager
  // is told once, after the last change.
  for (const vs_SEffectData::Slot& slot : param.pStateEffectData->slots())
    if (const int stat = SkillFunctionTypeToStatsType(slot.type, changedBits); stat != kv_EStatsBasic::NIL)
      stats.SetFloat(stat, stats.GetFloat(stat) + sign * slot.value);  // rounds, so that fractions leave no trace
  target.SkillManager().onModifiersChanged(changedBits, GetReasonType(false), param.GetActionKey());
}

/*
 * Works out what a skill effect, state effect or pick-up amounts to and applies it to the target
 * as damage, healing or a change of LP. A rate and a constant become points through shareOf() and
 * CalcParamValue(), are scaled by a weight, and are then given to the target. The last two methods
 * serve effects on stats: one finds the slot and marks the bit of a function type, the other
 * refreshes and announces the stat behind such a bit.
 */
#include "vserver/skills/effects/effect_activator.h"

#include <algorithm>
#include <climits>

#include "data/enums/skill_words.h"
#include "vserver/actors/user.h"
#include "vserver/results.h"
#include "vserver/skills/skill_state_set_info.h"

namespace {

using Function = SkillFunctionType;
using Slot = kv_EStatsBasic;
using Bit = kv_EBitMaskStats;

constexpr int NO_BIT = -1;

// Function types that follow each other as their slots do.
struct StatFamily {
  // Covers the function types from firstFunction up to, but not including, firstFunction + size. A
  // family without a bit has a slot but reports no change.
  int firstFunction, firstSlot;
  int bit = NO_BIT, size = 4;
};
// Only the first member of each family is named, so the function types and the slots must keep the
// same order within it. Inserting a value in just one of the enums would shift the rest to wrong
// slots.
constexpr StatFamily STAT_FAMILIES[] = {
    {Function::ATK_A_CONSTANT, Slot::ATK_A_CONSTANT, Bit::BM_ATTACK},
    {Function::DEF_A_CONSTANT, Slot::DEF_A_CONSTANT, Bit::BM_DEFENCE},
    {Function::MAXHP_A_CONSTANT, Slot::MAXHP_A_CONSTANT, Bit::BM_MAXHP},
    {Function::CRITICALRATE_A_CONSTANT, Slot::CRITICALRATE_A_CONSTANT, Bit::BM_CRITICAL_RATE},
    {Function::CRITICALVALUE_A_CONSTANT, Slot::CRITICALVALUE_A_CONSTANT, Bit::BM_CRITICAL_VALUE},
    {Function::MOVESPD_A_CONSTANT, Slot::MOVESPD_A_CONSTANT, Bit::BM_MOVESPD},
    {Function::ATTACK_RUNTIME_A_CONSTANT, Slot::ATTACK_RUNTIME_A_CONSTANT, Bit::BM_ATTACKRUNTIME},
    {Function::SKILL_COOLTIME_A_CONSTANT, Slot::SKILL_COOLTIME_A_CONSTANT},
    {Function::REWARDGOLD_A_CONSTANT, Slot::REWARDGOLD_A_CONSTANT},
    {Function::REWARDEXP_A_CONSTANT, Slot::REWARDEXP_A_CONSTANT},
    {Function::EVADE_A_CONSTANT, Slot::EVADE_A_CONSTANT, Bit::BM_EVADE_RATE},
    {Function::LPDROP_A_CONSTANT, Slot::LPDROP_A_CONSTANT},
    {Function::DMGREDUCE_A_CONSTANT, Slot::DMGREDUCE_A_CONSTANT},
    {Function::DMGREFLECT_A_CONSTANT, Slot::DMGREFLECT_A_CONSTANT},
    {Function::DMGDRAIN_A_CONSTANT, Slot::DMGDRAIN_A_CONSTANT},
    {Function::DEFIGNORE_A_CONSTANT, Slot::DEFIGNORE_A_CONSTANT},
    {Function::FEVERTIME_A_CONSTANT, Slot::FEVERTIME_A_CONSTANT},
    {Function::INVINCIBLE_A, Slot::INVINCIBLE_A, NO_BIT, 2},
};

// Too much stays as much as can be said: wrapped round, damage would heal.
int amount(double value) { return kv_ToInt(std::min(value, double(INT_MAX))); }

// The share is cut to a whole number before the constant is added: base 1500 at rate 250 of 10000
// is 37.5, so 37, and with constant 10 the result is 47. A rate, base or constant below 0 counts
// as 0. Multiplying as double keeps a large base from overflowing.
double shareOf(int base, int rate, int whole, int constant) {
  const double share = rate > 0 && base > 0 ? std::trunc(double(base) * rate / whole) : 0;
  return share + std::max(constant, 0);
}

// The weight applies to points that are already whole and capped, and the product is capped and
// made whole again: 47 points at weight 2 give 94.
int weighted(int rate, int constant, int base, bool addsBase, double weight) {
  return amount(vs_EffectActivator::CalcParamValue(rate, constant, base, addsBase) * weight);
}

// The type tag makes the cast valid, as only kv_InstanceItemEffectParam passes INSTANCE_ITEM to
// the base. Null means that the effect is no pick-up.
const kv_InstanceItemEffectParam* asPickUp(const kv_EffectParam& param) {
  if (param.Type() != kv_EffectParam::INSTANCE_ITEM) return nullptr;
  return static_cast<const kv_InstanceItemEffectParam*>(&param);
}

}  // namespace

// Without a use, the owner type keeps its earlier value.
void vs_EffectActivator::OnPrepareEffect(vs_ActorEntity*, const vs_SkillStateSetInfo* use) {
  if (use) m_eOwnerType = use->m_eOwnerType;
}

// The rate counts in ten-thousandths: base 2000, rate 500 and constant 30 give 130, or 2130 if the
// base is added.
int vs_EffectActivator::CalcParamValue(int rate, int constant, int base, bool addsBase) {
  return amount(shareOf(base, rate, 10000, constant) + (addsBase ? base : 0));
}

// Here the rate is a plain percentage: 20 of 3000 HP restores 600, plus the constant.
int vs_EffectActivator::CalcRestoreHP(int percent, int constant, int maxHp) {
  return amount(shareOf(maxHp, percent, 100, constant));
}

// Damage by the attack rules, from the blows of the caster. A miss or a missing actor gives 0 and
// no blow. The result is the damage as calculated, whatever OnDamageTo() makes of it.
int vs_EffectActivator::DamageEffectA(vs_ActorEntity* caster, vs_ActorEntity* target, int effectCid, int reason,
                                      int attackType, int element, bool isHit, bool isCritical,
                                      const kv_EffectParam& param, const vs_BlowTerms& terms) {
  if (!caster || !target || !isHit) return 0;
  const int damage = caster->blows().CalcAttackDamage(target, attackType, element, isHit, isCritical, terms);
  caster->blows().OnDamageTo(damage, target, reason, effectCid, param, false);
  return damage;
}

// Damage from a rate and a constant instead of the attack rules. It enters through the target's
// side, and the unnamed flag has no influence.
int vs_EffectActivator::DamageEffectB(vs_ActorEntity& caster, vs_ActorEntity& target, int effectCid, int reason,
                                      bool isHit, bool, const kv_EffectParam& param, int rate, int constant, int base,
                                      bool addsBase, double weight) {
  if (!isHit) return 0;
  const int damage = weighted(rate, constant, base, addsBase, weight);
  target.blows().OnDamageFrom(damage, &caster, reason, effectCid, param, false);
  return damage;
}

void vs_EffectActivator::HealEffect(const vs_ActorEntity& actor, vs_ActorEntity& target, int, int reason,
                                    const kv_EffectParam& param, int rate, int constant, int base, bool addsBase,
                                    double weight) {
  const int points = weighted(rate, constant, base, addsBase, weight);
  // The dead are not healed, so this cannot revive anyone.
  if (points <= 0 || !target.IsAlive()) return;
  const auto* items = asPickUp(param);
  if (!items) return target.Heal(points, reason, actor.ID(), param.GetActionKey());
  // Pick-ups that act together heal in one go: 3 of 40 points each give 120, with PICK_UP in place
  // of the given reason.
  if (items->nInstanceItemCount > 0)
    target.Heal(amount(double(points) * items->nInstanceItemCount), vs_Reason::PICK_UP, actor.ID(),
                param.GetActionKey());
}

void vs_EffectActivator::RestoreLpEffect(const vs_ActorEntity& actor, vs_User& target, int effectCid, int reason,
                                         const kv_EffectParam& param, int rate, int constant, int base, bool addsBase,
                                         double weight) {
  const int points = weighted(rate, constant, base, addsBase, weight);
  if (points <= 0) return;
  const auto* items = asPickUp(param);
  // An effect that is no pick-up goes out as group 0 with a count of 1. Two pick-ups of 15 points
  // pass 30 as the total, then their group, 15 and 2.
  if (!items) return target.RestoreLP(actor.ID(), points, reason, effectCid, 0, points, 1);
  if (const int count = items->nInstanceItemCount; count > 0)
    target.RestoreLP(actor.ID(), amount(double(points) * count), vs_Reason::PICK_UP, effectCid,
                     items->cidInstanceItemGroup, points, count);
}

void vs_EffectActivator::RemoveLpEffect(const vs_ActorEntity&, vs_User& target, int effectCid, int reason,
                                        const kv_EffectParam&, int rate, int constant, int base, bool addsBase,
                                        double weight) {
  // Points of 0 or less remove nothing, so a removal never turns into a gain.
  if (const int points = weighted(rate, constant, base, addsBase, weight); points > 0)
    target.RemoveLP(points, reason, effectCid);
}

// Adds to changedBits and never clears it, so a caller can collect the bits of several effects and
// must start it at a known value. A type outside all families gives NIL and leaves the bits alone.
int vs_EffectActivator::SkillFunctionTypeToStatsType(int functionType, std::uint32_t& changedBits) {
  for (const StatFamily& family : STAT_FAMILIES) {
    if (functionType < family.firstFunction || functionType >= family.firstFunction + family.size) continue;
    if (family.bit != NO_BIT) changedBits |= 1u << family.bit;
    // The distance from the first function is also the distance from the first slot:
    // ATK_A_CONSTANT + 2 lands two slots after the first attack slot.
    return family.firstSlot + functionType - family.firstFunction;
  }
  return Slot::NIL;
}

// Takes the number of a bit, not a mask. The other bits cause no message here.
void vs_EffectActivator::SetChangeEvent(vs_ActorEntity& target, int bit, int reason, int actionKey) {
  const auto send = [&](int type) { target.SendUpdateStatus(type, reason, 0, 0, actionKey, 0); };
  switch (bit) {
    case Bit::BM_MAXHP:
      return send(UpdateStatusType::MAXHP);
    case Bit::BM_MOVESPD:
      // The speed is updated before the status is sent, so that the message follows the new value.
      target.UpdateMoveSpeed();
      return send(UpdateStatusType::MoveSpeed);
    case Bit::BM_ATTACKRUNTIME:
      target.UpdateAttackSpeed();
      return send(UpdateStatusType::AttackRunTime);
  }
}

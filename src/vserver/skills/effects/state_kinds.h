#pragma once

#include "vserver/skills/effects/state_effect.h"

// The kinds of state effect. vs_StateEffect::Factory chooses among them by the number of the group.

// Each tick takes or gives a rate of something plus a constant: of the carrier's maximum hit points, or of the attack
// that the caster had at the begin. Ticks are neither reflected nor drained.
class vs_PeriodicStateEffect : public vs_StateEffect {
 public:
  enum class Does { DAMAGE, HEALING };
  enum class Of { MAX_HP, ATTACK };

  vs_PeriodicStateEffect(const kv_SkillEffectParam& param, bool isConditionEffect, Does does, Of of)
      : vs_StateEffect(param, isConditionEffect), m_does(does), m_of(of) {}

  void OnStateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                     bool isEnd) final;
  void OnInstantEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param, bool isHit,
                       bool isCritical, bool isPeriodic, double weight) final;

 private:
  const Does m_does;
  const Of m_of;
  int m_casterAttack = 0;
};

template <vs_PeriodicStateEffect::Does does, vs_PeriodicStateEffect::Of of>
class vs_PeriodicKind final : public vs_PeriodicStateEffect {
 public:
  vs_PeriodicKind(const kv_SkillEffectParam& param, bool isConditionEffect)
      : vs_PeriodicStateEffect(param, isConditionEffect, does, of) {}
};
using vs_PeriodicStateEffect_State_DOT =
    vs_PeriodicKind<vs_PeriodicStateEffect::Does::DAMAGE, vs_PeriodicStateEffect::Of::MAX_HP>;
using vs_PeriodicStateEffect_State_DOT_Atk =
    vs_PeriodicKind<vs_PeriodicStateEffect::Does::DAMAGE, vs_PeriodicStateEffect::Of::ATTACK>;
using vs_PeriodicStateEffect_State_HOT =
    vs_PeriodicKind<vs_PeriodicStateEffect::Does::HEALING, vs_PeriodicStateEffect::Of::MAX_HP>;
using vs_PeriodicStateEffect_State_HOT_Atk =
    vs_PeriodicKind<vs_PeriodicStateEffect::Does::HEALING, vs_PeriodicStateEffect::Of::ATTACK>;

class vs_PeriodicStateEffect_Amt_Damage final : public vs_PeriodicStateEffect {
 public:
  vs_PeriodicStateEffect_Amt_Damage(const kv_SkillEffectParam& param, bool isConditionEffect, bool isOfAttack)
      : vs_PeriodicStateEffect(param, isConditionEffect, Does::DAMAGE, isOfAttack ? Of::ATTACK : Of::MAX_HP) {}
};

// Stops its carrier. The restrictions of its group do the rest, and tell the three apart.
class vs_DurationStateEffect_Stun final : public vs_StateEffect {
 public:
  using vs_StateEffect::vs_StateEffect;

  void OnStateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                     bool isEnd) override;
};
using vs_DurationStateEffect_Freeze = vs_DurationStateEffect_Stun;
using vs_DurationStateEffect_KnockDown = vs_DurationStateEffect_Stun;

// All that these do is the physics of their row, which any state effect has.
using vs_DurationStateEffect_Push = vs_StateEffect;
using vs_DurationStateEffect_Pull = vs_StateEffect;

// Adds its slots to the carrier's modifiers, or subtracts them, and undoes just that at its end.
class vs_DurationStateEffect_StatsBuff final : public vs_StateEffect {
 public:
  vs_DurationStateEffect_StatsBuff(const kv_SkillEffectParam& param, bool isConditionEffect, bool subtracts)
      : vs_StateEffect(param, isConditionEffect), m_subtracts(subtracts) {}

  void OnStateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                     bool isEnd) override;

 private:
  const bool m_subtracts;
};

// The groups that the rules know by their numbers, as far as they are not all listed in the factory.
struct vs_StateGroup {
  enum : int { STUN = 6, FREEZE, KNOCK_DOWN, PUSH, PULL, DOT = 1001, DOT_ATK, HOT, HOT_ATK };
};

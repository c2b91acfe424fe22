#pragma once

#include "vserver/skills/effects/effect_activator.h"

// What a skill leaves on an actor. Its activation only puts it on the target's list, which begins, ticks and ends it
// with a parameter of its own: stacking may have raised the data in that one to another level.
class vs_StateEffect : public vs_EffectActivator {
 public:
  // The kind that belongs to the group of the parameter's state-effect data (state_kinds.h), or null.
  static kv_Ref<vs_StateEffect> Factory(const kv_SkillEffectParam& param, bool isConditionEffect);

  vs_StateEffect(const kv_SkillEffectParam& param, bool isConditionEffect)
      : vs_EffectActivator(0, param, isConditionEffect) {}

  int GetReasonType(bool isPeriodic) const final;
  bool IsStateEffect() const final { return true; }

  // One that moves its target fails while that is being thrown about.
  bool OnTestEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param) final;
  void OnPhysicalEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                        const kv_Vector3D& targetPos, const kv_Vector3D& centre, kv_Vector3D& resultPos,
                        int& stateEffectCid) final;
  void OnActivateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                        bool isActivate, double weight) final;
};

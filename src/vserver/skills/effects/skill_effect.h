#pragma once

#include "vserver/skills/effects/effect_activator.h"

// What a skill does at once: damage, healing, revival, limit points, summons and cleansing.
class vs_SkillEffect : public vs_EffectActivator {
 public:
  // The kind that the group of the parameter's skill-effect data names; null for a word that nobody knows.
  static kv_Ref<vs_SkillEffect> Factory(const kv_SkillEffectParam& param, bool isConditionEffect);

  vs_SkillEffect(const kv_SkillEffectParam& param, bool isConditionEffect);

  int GetReasonType(bool isPeriodic) const final;
  bool IsSkillEffect() const final { return true; }
  void OnInstantEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param, bool isHit,
                       bool isCritical, bool isPeriodic, double weight) final;

 protected:
  virtual void act(vs_ActorEntity& caster, vs_ActorEntity& target, bool isCritical, double weight) const = 0;

  const vs_SkillEffectData& data() const { return *GetEffectParam().pSkillEffectData; }
  int rate() const;
  int constant() const;
  int reason() const { return GetReasonType(false); }
};

#pragma once

#include <cstdint>

#include "base/maths/geometry.h"
#include "objects/ref.h"
#include "vserver/skills/effect_param.h"
#include "vserver/skills/skill_owner.h"

class vs_ActorEntity;
class vs_SkillStateSetInfo;
class vs_User;
struct vs_BlowTerms;

// One thing that a skill does to one actor. A launch calls prepare, test, physical, activate and instant, in this
// order; the list of state effects later begins, ticks and ends what has been put on it. The caster is null when it has
// left since. A weight of 1 is full strength.
class vs_IEffectActivator : public kv_IBase {
 public:
  virtual int GetRealmType() const = 0;  // a SkillEffectRealmType
  virtual const kv_SkillEffectParam& GetEffectParam() const = 0;
  virtual int GetReasonType(bool isPeriodic) const = 0;  // a vs_Reason
  virtual int GetOwnerType() const = 0;

  virtual void OnPrepareEffect(vs_ActorEntity* caster, const vs_SkillStateSetInfo* use) = 0;
  virtual bool OnTestEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param) = 0;
  // One that moves its target writes where to, and its own id.
  virtual void OnPhysicalEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                                const kv_Vector3D& targetPos, const kv_Vector3D& centre, kv_Vector3D& resultPos,
                                int& stateEffectCid) = 0;
  virtual void OnActivateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                                bool isActivate, double weight) = 0;
  virtual void OnInstantEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                               bool isHit, bool isCritical, bool isPeriodic, double weight) = 0;
  virtual void OnStateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                             bool isEnd) = 0;

  virtual bool IsSkillEffect() const = 0;
  virtual bool IsStateEffect() const = 0;
  virtual bool IsConditionEffect() const = 0;
};

// The base of all kinds, which does nothing, and the sums that they share. Rates are in 1/10000.
class vs_EffectActivator : public vs_IEffectActivator, public kv_Blocks::Pooled {
 public:
  vs_EffectActivator(int realm, const kv_SkillEffectParam& param, bool isConditionEffect)
      : m_eRealmType(realm), m_stParam(param), m_bConditionEffect(isConditionEffect) {}

  int GetRealmType() const final { return m_eRealmType; }
  const kv_SkillEffectParam& GetEffectParam() const final { return m_stParam; }
  int GetReasonType(bool) const override { return 0; }
  int GetOwnerType() const final { return m_eOwnerType; }
  bool IsSkillEffect() const override { return false; }
  bool IsStateEffect() const override { return false; }
  bool IsConditionEffect() const final { return m_bConditionEffect; }

  void OnPrepareEffect(vs_ActorEntity* caster, const vs_SkillStateSetInfo* use) override;
  bool OnTestEffect(vs_ActorEntity*, vs_ActorEntity&, const kv_SkillEffectParam&) override { return true; }
  void OnPhysicalEffect(vs_ActorEntity*, vs_ActorEntity&, const kv_SkillEffectParam&, const kv_Vector3D&,
                        const kv_Vector3D&, kv_Vector3D&, int&) override {}
  void OnActivateEffect(vs_ActorEntity*, vs_ActorEntity&, const kv_SkillEffectParam&, bool, double) override {}
  void OnInstantEffect(vs_ActorEntity*, vs_ActorEntity&, const kv_SkillEffectParam&, bool, bool, bool,
                       double) override {}
  void OnStateEffect(vs_ActorEntity*, vs_ActorEntity&, const kv_SkillEffectParam&, bool) override {}

  // --- Amounts. Whatever is not above 0 adds nothing. ---

  static int CalcParamValue(int rate, int constant, int base, bool addsBase = false);
  static int CalcRestoreHP(int percent, int constant, int maxHp);
  static int CalcRestoreLP(int percent, int constant, int maxLp) { return CalcRestoreHP(percent, constant, maxLp); }

  // --- Damage by the formula of blows, and by a fixed amount. Both answer what they dealt. ---

  static int DamageEffectA(vs_ActorEntity* caster, vs_ActorEntity* target, int effectCid, int reason, int attackType,
                           int element, bool isHit, bool isCritical, const kv_EffectParam& param,
                           const vs_BlowTerms& terms);
  static int DamageEffectB(vs_ActorEntity& caster, vs_ActorEntity& target, int effectCid, int reason, bool isHit,
                           bool isCritical, const kv_EffectParam& param, int rate, int constant, int base,
                           bool addsBase, double weight);

  // --- Hit points and limit points. Only the living heal. Pick-ups give the amount of each item, for their own reason.

  static void HealEffect(const vs_ActorEntity& actor, vs_ActorEntity& target, int effectCid, int reason,
                         const kv_EffectParam& param, int rate, int constant, int base, bool addsBase, double weight);
  static void RestoreLpEffect(const vs_ActorEntity& actor, vs_User& target, int effectCid, int reason,
                              const kv_EffectParam& param, int rate, int constant, int base, bool addsBase,
                              double weight);
  static void RemoveLpEffect(const vs_ActorEntity& actor, vs_User& target, int effectCid, int reason,
                             const kv_EffectParam& param, int rate, int constant, int base, bool addsBase,
                             double weight);

  // --- Stats. The bits are kv_EBitMaskStats. ---

  static int SkillFunctionTypeToStatsType(int functionType, std::uint32_t& changedBits);   // the slot, or -1
  static void SetChangeEvent(vs_ActorEntity& target, int bit, int reason, int actionKey);  // tells the clients

 private:
  const int m_eRealmType;
  const kv_SkillEffectParam m_stParam;
  const bool m_bConditionEffect;
  int m_eOwnerType = vs_ESkillOwnerType::Self;
};

/*
 * Turns the group of a skill's effect data into an object that acts once, on the spot. The factory
 * picks the class by effect type, and the shared OnInstantEffect runs its act only for a hit whose
 * caster is still there. Each act reads its numbers from the slots of the data and passes them to
 * the sums of vs_EffectActivator, to the target or to its skill manager. The kinds add no fields
 * and act is const, so whatever differs between two launches comes in as an argument.
 */
#include "vserver/skills/effects/skill_effect.h"

#include <algorithm>

#include "data/tables/combat/skill_tables.h"
#include "rules/skills/effect_data.h"
#include "vserver/actors/user.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/summons.h"

namespace {

using Function = SkillFunctionType;

// Effects of the LimitPoint type both give and take. The group with this key takes, and the other
// groups give.
constexpr int LIMIT_POINT_LOSS_GROUP = 5;

int maxHpOf(const vs_ActorEntity& actor) { return actor.Stats().GetInt(kv_EStatsBasic::MAXHP); }

class Damage final : public vs_SkillEffect {
 public:
  using vs_SkillEffect::vs_SkillEffect;

  // An invincible target is refused here, before the launch gets as far as the blow. The other
  // kinds in this file keep the test of the base, which lets everyone through.
  bool OnTestEffect(vs_ActorEntity*, vs_ActorEntity& target, const kv_SkillEffectParam&) override {
    return !target.IsInvicible();
  }

  void act(vs_ActorEntity& caster, vs_ActorEntity& target, bool isCritical, double weight) const override {
    const kv_SkillEffectParam& param = GetEffectParam();
    // Outside the Body realm the damage is a rate of the caster's total attack plus a constant,
    // and the DEFIGNORE slots are not read. The hit flag is true in both branches because
    // OnInstantEffect has already dropped the misses.
    if (GetRealmType() != SkillEffectRealmType::Body) {
      DamageEffectB(caster, target, data().EffectCID(), reason(), true, isCritical, param, rate(), constant(),
                    caster.blows().CalcTotalAttack(), false, weight);
      return;
    }
    // A parameter may come without a skill row, and then 0 goes in as the element.
    const int element = caster.GetElemental(param.pSkillInfo ? int(param.pSkillInfo->m_eElemental_Type) : 0);
    DamageEffectA(&caster, &target, data().EffectCID(), reason(), caster.GetAttackType(), element, true, isCritical,
                  param,
                  {.damageConstant = double(constant()),
                   .damageRate = double(rate()),
                   .ignoreConstant = double(data().value(Function::DEFIGNORE_CONSTANT)),
                   .ignoreRate = double(data().value(Function::DEFIGNORE_RATE)),
                   .weight = weight});
  }
};

class Heal final : public vs_SkillEffect {
 public:
  using vs_SkillEffect::vs_SkillEffect;

  // The rate is taken of the target's maximum hit points, not the caster's, so the same heal gives
  // more to a bigger target.
  void act(vs_ActorEntity& caster, vs_ActorEntity& target, bool, double weight) const override {
    HealEffect(caster, target, data().EffectCID(), reason(), GetEffectParam(), rate(), constant(), maxHpOf(target),
               false, weight);
  }
};

class Revive final : public vs_SkillEffect {
 public:
  using vs_SkillEffect::vs_SkillEffect;

  void act(vs_ActorEntity&, vs_ActorEntity& target, bool, double weight) const override {
    const int maximum = maxHpOf(target);
    // The maximum is the divisor below, so 0 has to stop here as well as a living target.
    if (target.IsAlive() || maximum <= 0) return;
    // Resurrection wants a share of the maximum, not points. If the amount is 600, the maximum
    // 2000 and the weight 0.5, the share is 300 / 2000 = 0.15. A large constant could go past the
    // maximum, hence the cap at 1.
    const double share = std::min(CalcParamValue(rate(), constant(), maximum) * weight / maximum, 1.0);
    if (target.Resurrection(false, share)) qdvs_NetworkHelper::BroadCastResurrection(target);
  }
};

class LimitPoint final : public vs_SkillEffect {
 public:
  using vs_SkillEffect::vs_SkillEffect;

  void act(vs_ActorEntity& caster, vs_ActorEntity& target, bool, double weight) const override {
    // Only users have limit points, and the cast below relies on this check.
    if (target.EType() != EntityType::USER) return;
    const auto change = data().GetGroupInfo().m_cidKey == LIMIT_POINT_LOSS_GROUP ? RemoveLpEffect : RestoreLpEffect;
    change(caster, static_cast<vs_User&>(target), data().EffectCID(), reason(), GetEffectParam(), rate(), constant(),
           target.Stats().GetInt(kv_EStatsUser::MAX_LIMIT_POINT), false, weight);
  }
};

class Summon final : public vs_SkillEffect {
 public:
  using vs_SkillEffect::vs_SkillEffect;

  void act(vs_ActorEntity& caster, vs_ActorEntity& target, bool, double) const override {
    // Slots are taken one by one, so one effect can summon several monsters and totems. The weight
    // plays no part.
    for (const vs_SEffectData::Slot& slot : data().slots()) {
      if (slot.type == Function::MONSTER) qdvs_SkillHelper::summonMonster(caster, target, kv_ToInt(slot.value));
      if (slot.type == Function::TOTEM) qdvs_SkillHelper::summonTotem(caster, target, kv_ToInt(slot.value));
    }
  }
};

class Cleanse final : public vs_SkillEffect {
 public:
  using vs_SkillEffect::vs_SkillEffect;

  void act(vs_ActorEntity& caster, vs_ActorEntity& target, bool, double) const override {
    // ClearStateEffect_B takes exactly four categories. A slot of another type becomes
    // NO_CATEGORY, so that each argument keeps its place. The data must have at least four slots.
    const auto category = [&](std::size_t index) {
      const vs_SEffectData::Slot& slot = data().slots()[index];
      return slot.type == Function::STATE_CATEGORY ? kv_ToInt(slot.value) : vs_SkillManager::NO_CATEGORY;
    };
    target.SkillManager().ClearStateEffect_B(caster.ID(), GetEffectParam().GetActionKey(), category(0), category(1),
                                             category(2), category(3));
  }
};

}  // namespace

// Data must be checked before a kind is made, since the constructor reads the realm through the
// same pointer. Callers have to expect null, also for types without a class here.
kv_Ref<vs_SkillEffect> vs_SkillEffect::Factory(const kv_SkillEffectParam& param, bool isConditionEffect) {
  if (!param.pSkillEffectData) return nullptr;
  switch (int(param.pSkillEffectData->GetGroupInfo().m_eEffect_Type)) {
    case SkillEffectType::Damage:
      return kv_Make<Damage>(param, isConditionEffect);
    case SkillEffectType::Heal:
      return kv_Make<Heal>(param, isConditionEffect);
    case SkillEffectType::Revive:
      return kv_Make<Revive>(param, isConditionEffect);
    case SkillEffectType::LimitPoint:
      return kv_Make<LimitPoint>(param, isConditionEffect);
    case SkillEffectType::Summon:
      return kv_Make<Summon>(param, isConditionEffect);
    case SkillEffectType::Cleanse:
      return kv_Make<Cleanse>(param, isConditionEffect);
    default:
      return nullptr;
  }
}

vs_SkillEffect::vs_SkillEffect(const kv_SkillEffectParam& param, bool isConditionEffect)
    : vs_EffectActivator(param.pSkillEffectData->GetGroupInfo().m_eRealm_Type, param, isConditionEffect) {}

int vs_SkillEffect::GetReasonType(bool) const {
  return IsConditionEffect() ? vs_Reason::SKILL_CONDITION : vs_Reason::SKILL;
}

// Works from the parameter stored at construction, not from the one passed in. Since a missing
// caster ends here, act can take it by reference.
void vs_SkillEffect::OnInstantEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam&,
                                     bool isHit, bool isCritical, bool, double weight) {
  if (caster && isHit) act(*caster, target, isCritical, weight);
}

int vs_SkillEffect::rate() const { return kv_ToInt(data().value(Function::RATE)); }
int vs_SkillEffect::constant() const { return kv_ToInt(data().value(Function::CONSTANT)); }

/*
 * Carries out one launch of a skill on all it reaches. gatherTargets() fills the use with target
 * records, AffectTarget() rolls for each target, runs the effects and writes the outcome into
 * those records, and BroadCastLaunch() sends them. The records are what the steps share, so the
 * order matters: sent earlier, they would hold no outcome. SkillLaunch() runs the three in a row,
 * and the remaining functions work out the positions they use.
 */
#include "vserver/skills/skill_helper.h"

#include "rules/battle_refusal.h"
#include "rules/relations.h"
#include "rules/skills/skill_conditions.h"
#include "rules/skills/skill_data_manager.h"
#include "rules/skills/skill_gathering.h"
#include "rules/skills/skill_kinds.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/actors/tuning.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/notices.h"
#include "vserver/network/points.h"
#include "vserver/skills/effects/skill_effect.h"
#include "vserver/skills/effects/state_kinds.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/skill_state_set_info.h"
#include "vserver/skills/skill_time_line.h"
#include "vserver/virtual_server.h"

namespace {

using vs_Tuning::THROW_DISTANCE;

// The caster counts as its own side without IsFriend() being asked.
bool isOnSameSide(const vs_ActorEntity& caster, const vs_ActorEntity& target) {
  return &caster == &target || qd_IEntityHelper::IsFriend(&caster, &target);
}

// One target of a launch, and the record that tells the clients of it.
struct vs_AffectTargetInfo {
  kv_Ref<vs_ActorEntity> m_pTarget;
  CNotifySkillAffectTarget* m_pNotiTarget;
  bool m_bHitTargetCondition = false;  // the effects that act now are those of the condition
};

// What one launch does to each of its targets.
struct Launch {
  // These refer to the arguments of AffectTarget(), so a Launch must not outlive that call.
  const kv_SkillInfoType& skill;
  vs_ActorEntity& caster;
  const vs_SkillStateSetInfo& use;
  const vs_SkillDataManager& effects;
  kv_Vector3D centre;
  double weight;

  // Works in stages, each of which can end it: the hit roll, the immunity to the skill's element,
  // the plain effects, then those of the condition. An immune target stays recorded as hit, though
  // no effect acts on it.
  void affect(vs_AffectTargetInfo info) const {
    vs_ActorEntity& target = *info.m_pTarget;
    CNotifySkillAffectTarget& record = *info.m_pNotiTarget;
    record.m_bIsHit = hits(target);
    if (!record.m_bIsHit) return;
    if (target.IsImmuneElemental_A(skill.m_eElemental_Type)) return tellImmunity(target, 0);
    // An aura is no blow: it does not wake whom its carrier passes.
    if (!isOnSameSide(caster, target) && !qd_SkillHelper::IsPassiveSkill(skill))
      target.blows().noteHarmBy(caster, skill.m_nAggroPoint);
    // Decided once for each target, so the plain and the conditional effects share the same
    // result.
    record.m_bIsCritical = caster.blows().DecideCritical();
    apply(info, skill.m_vecSkillEffect, skill.m_vecStateEffect);

    // The condition is tested after the plain effects have acted, so it sees what they changed. It
    // is skipped if they removed the caster or the target.
    if (!qd_SkillHelper::IsExistConditionEffect(skill) || isOver(target)) return;
    // This picks only whose condition is compared; the effects still act on the target.
    const vs_ActorEntity& subject = qd_SkillHelper::IsCasterConditionEffect(skill) ? caster : target;
    if (!qd_SkillHelper::CompareCondition(skill, subject)) return;
    // The info is this call's own copy, so the flag does not carry over to the next target.
    record.m_bIsHitConditionEffect = info.m_bHitTargetCondition = true;
    apply(info, skill.m_ConditionEffect.m_vecConditionSkillEffect, skill.m_ConditionEffect.m_vecConditionStateEffect);
  }

  bool hits(const vs_ActorEntity& target) const {
    // Invincibility turns away only the other side; for its own side the roll still decides.
    if (target.IsInvicible() && !isOnSameSide(caster, target)) return false;
    return caster.blows().DecideHit(target, skill.m_Is_Evadable);
  }

  bool isOver(const vs_ActorEntity& target) const { return caster.IsGone() || target.IsGone(); }

  void tellImmunity(const vs_ActorEntity& target, int stateGroupCid) const {
    qdvs_NetworkHelper::BroadCastActorImmune(caster, target, stateGroupCid, use.m_nActionKey);
  }

  void apply(const vs_AffectTargetInfo& info, const auto& skillEffects, const auto& stateEffects) const {
    for (const kv_SkillEffectListType& slot : skillEffects) {
      kv_SkillEffectParam param(use.m_nActionKey, &skill);
      // A slot without a CID still reaches the factory, with no effect data. A state slot without
      // data is skipped in the loop below.
      if (slot.m_cidSkillEffectCID != 0) param.pSkillEffectData = effects.FindSkillEffect(slot.m_cidSkillEffectCID);
      if (const auto effect = vs_SkillEffect::Factory(param, info.m_bHitTargetCondition)) run(*effect, info);
    }
    for (const kv_StateEffectListType& slot : stateEffects) {
      kv_SkillEffectParam param(use.m_nActionKey, &skill);
      if (slot.m_cidStateEffectCID != 0) param.pStateEffectData = effects.FindStateEffect(slot.m_cidStateEffectCID);
      if (!param.pStateEffectData || !takesHold(param.pStateEffectData->GetGroupInfo(), *info.m_pTarget)) continue;
      if (const auto effect = vs_StateEffect::Factory(param, info.m_bHitTargetCondition)) run(*effect, info);
    }
  }

  bool takesHold(const kv_StateEffectGroupInfoType& group, const vs_ActorEntity& target) const {
    if (!target.IsAlive()) return false;
    // hits() has already turned the other side away from an invincible target. This still bars
    // debuffs from its own side, or after an earlier effect of the launch made it invincible.
    if (target.IsInvicible() && group.m_eCategory == SkillStateCategoryType::DeBuff) return false;
    if (!target.IsImmuneEffect_A(group.m_cidKey)) return true;
    // Only immunity is announced; the refusals above are silent.
    tellImmunity(target, group.m_cidKey);
    return false;
  }

  void run(vs_IEffectActivator& effect, const vs_AffectTargetInfo& info) const {
    vs_ActorEntity& target = *info.m_pTarget;
    CNotifySkillAffectTarget& record = *info.m_pNotiTarget;
    const kv_SkillEffectParam& param = effect.GetEffectParam();
    // Asked again before each effect, since the one before may have removed either actor.
    if (isOver(target)) return;
    effect.OnPrepareEffect(&caster, &use);
    // An effect that fails its test leaves the record as it was.
    if (!effect.OnTestEffect(&caster, target, param)) return;

    const kv_Vector3D before = target.CurPos();
    kv_Vector3D after = before;
    // Starts from the record's value, so an effect that leaves it alone keeps what an earlier one
    // set. The position is overwritten by each effect that gets this far, so the last one's goal
    // is sent; without a push it is the current position.
    int physicsCid = record.m_PhysicsEffectCID;
    effect.OnPhysicalEffect(&caster, target, param, before, centre, after, physicsCid);
    record.m_PhysicsEffectCID = physicsCid;
    record.m_vTargetPos = vs_PointOf(after);

    effect.OnActivateEffect(&caster, target, param, true, weight);
    effect.OnInstantEffect(&caster, target, param, true, record.m_bIsCritical, false, weight);
  }
};

}  // namespace

namespace qdvs_SkillHelper {

void gatherTargets(const kv_SkillInfoType& skill, const vs_ActorEntity& caster, vs_SkillStateSetInfo& use,
                   vs_EntityFactory& registry) {
  // A lock-on skill aims at the guide position, others at where the caster stands.
  const kv_Vector3D& aim = qd_SkillHelper::IsLockOnTargetSkill(skill) ? use.m_vAffectGuidePos : use.m_vCasterCurrent;
  qd_SkillHelper::GatherAffectTarget_B(registry, caster, use.m_vCasterCurrent, skill, use.m_uidLockOnTarget, aim,
                                       use.m_vecAffectTarget);
  std::erase_if(use.m_vecAffectTarget, [&](const CNotifySkillAffectTarget& record) {
    const vs_ActorEntity* const target = registry.actor(record.m_TargetUID);
    // The null test must come first, as the other two tests dereference the target.
    return !target || !qd_SkillGatherHelper::admits(skill.m_eAffect_Filter, caster, *target) ||
           (target->SkillManager().Restriction().isPreventingGathering() && !isOnSameSide(caster, *target));
  });
}

void AffectTarget(const kv_SkillInfoType& skill, vs_ActorEntity& caster, vs_SkillStateSetInfo& use,
                  const kv_Vector3D& centre, int weight, vs_EntityFactory& registry) {
  const vs_SkillDataManager* const effects = vs_VirtualServer::INST().SkillDataManager();
  if (!effects) return;
  // The weight is made a double before the division, or anything below FULL_WEIGHT would be cut to
  // 0. Half of FULL_WEIGHT gives 0.5.
  const Launch launch{skill, caster, use, *effects, centre, double(weight) / vs_SkillStateElement::FULL_WEIGHT};
  // Each target is looked up by its UID when its turn comes, because effects on earlier ones may
  // have removed it. Once the caster is gone, the remaining records stay as gathered.
  for (CNotifySkillAffectTarget& record : use.m_vecAffectTarget)
    if (vs_ActorEntity* const target = registry.actor(record.m_TargetUID); target && !caster.IsGone())
      launch.affect({target, &record});
}

void BroadCastLaunch(vs_ActorEntity& caster, const vs_SkillStateSetInfo& use, bool isPump, bool connects) {
  // The pump notice carries no caster positions, unlike that of a launch.
  if (isPump)
    qdvs_NetworkHelper::BroadCastSKillPump(caster, use.m_uidLockOnTarget, use.m_nCidSkill, use.m_vecAffectTarget,
                                           use.m_nActionKey);
  else
    qdvs_NetworkHelper::BroadCastSkillLaunch(caster, use.m_uidLockOnTarget, use.m_nCidSkill, use.m_vCasterCurrent,
                                             use.m_vCasterFinal, use.m_vecAffectTarget, use.m_nActionKey);
  if (vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage(); stage && connects)
    stage->SkillConnect_Connect(&caster, use.m_nCidSkill, use.m_nActionKey);
}

int SkillLaunch(const kv_SkillInfoType& skill, vs_ActorEntity& caster, vs_SkillStateSetInfo& use, bool isPump) {
  vs_EntityFactory* const registry = vs_VirtualServer::INST().EntityFactory();
  // Both refusals come before the gathering, so a refused use keeps its former targets.
  if (!registry) return kv_BattleRefusal::NO_CASTER;
  if (!caster.IsAlive()) return kv_BattleRefusal::CASTER_DEAD;
  gatherTargets(skill, caster, use, *registry);
  AffectTarget(skill, caster, use, affectCentre(skill, use.m_vCasterCurrent, use.m_vAffectGuidePos),
               vs_SkillStateElement::FULL_WEIGHT, *registry);
  // Does not connect, or a skill launched as the chain's reward would itself lengthen the chain.
  BroadCastLaunch(caster, use, isPump, false);
  return 0;
}

std::optional<kv_Vector3D> CalcAffectGuidePosEx(const kv_SkillInfoType& skill, const vs_ActorEntity& target) {
  // With any other filter, a dead target still gives its position.
  if (!target.IsAlive() && skill.m_eAffect_Filter == SkillAffectFilterType::Enemy) return std::nullopt;
  return target.CurPos();
}

kv_Vector3D affectCentre(const kv_SkillInfoType& skill, const kv_Vector3D& casterPos, const kv_Vector3D& guidePos) {
  // Both conditions are needed: a circle centred elsewhere, or another shape centred on the
  // target, takes the caster's position.
  const bool burstsAtTarget =
      skill.m_eAffect_Range == SkillAffectRangeType::Circle && skill.m_eAffect_Center == SkillAffectCenterType::Target;
  return burstsAtTarget ? guidePos : casterPos;
}

bool PhysicalAffectTargetMove(const kv_StateEffectInfoType& state, const kv_Vector3D& targetPos,
                              const kv_Vector3D& centre, kv_Vector3D& goal) {
  const kv_Vector3D outwards = targetPos - centre;
  // On the centre there is no direction to move in, and the goal is left untouched.
  if (outwards.length() == 0) return false;
  const bool pulls = state.m_cidGroup == vs_StateGroup::PULL;
  // A pull is cut to the distance from the centre, so it never carries the target past it. If
  // THROW_DISTANCE were 5, a target 3 away would be pulled onto the centre and one 8 away to 3,
  // while a throw would take the first out to 8.
  goal = targetPos + outwards.normalized() * (pulls ? -std::min(THROW_DISTANCE, outwards.length()) : THROW_DISTANCE);
  return true;
}

}  // namespace qdvs_SkillHelper

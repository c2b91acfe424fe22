/*
 * Carries out the part of a launch that all state effects share: the test, the shove and the entry
 * on the target's list. None of the three does its work without a caster and state-effect data.
 * What happens when the effect begins, ticks or ends is left to the derived kinds.
 */
#include "vserver/skills/effects/state_effect.h"

#include "base/time/time_helper.h"
#include "rules/skills/effect_data.h"
#include "rules/skills/skill_kinds.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/mission/map_helper.h"
#include "vserver/results.h"
#include "vserver/skills/skill_helper.h"
#include "vserver/skills/skill_manager.h"

// A condition effect names the condition only for what is not periodic. Its ticks give the same
// reason as those of any other state effect.
int vs_StateEffect::GetReasonType(bool isPeriodic) const {
  return IsConditionEffect() && !isPeriodic ? vs_Reason::STATE_CONDITION : vs_Reason::STATE_EFFECT;
}

bool vs_StateEffect::OnTestEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param) {
  if (!caster || !param.pStateEffectData) return false;
  // An effect without a physics duration passes whatever the target is going through.
  return param.pStateEffectData->GetEffectInfo().m_AffectPhysics.m_nAffectPhysicsDuration <= 0 ||
         !qdvs_EntityHelper::IsPhysicalRestriction(&target);
}

void vs_StateEffect::OnPhysicalEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                                      const kv_Vector3D& targetPos, const kv_Vector3D& centre, kv_Vector3D& resultPos,
                                      int& stateEffectCid) {
  // Set first, so that each early return below reports the target where it was.
  resultPos = targetPos;
  if (!caster || !param.pStateEffectData) return;
  const kv_StateEffectInfoType& row = param.pStateEffectData->GetEffectInfo();
  if (!qd_SkillHelper::IsAffectTargetPhysicalMove(row)) return;
  // The id is written before the move is tried, so it is reported even when the target stays put.
  stateEffectCid = param.pStateEffectData->EffectCID();

  kv_Vector3D goal;
  if (qdvs_EntityHelper::IsPhysicalRestriction(&target) ||
      !qdvs_SkillHelper::PhysicalAffectTargetMove(row, targetPos, centre, goal))
    return;
  // The way is measured from where the target stands now, not from targetPos, and ends at a
  // walkable point.
  const kv_Vector3D reached = qdvs_Helper::Get_WalkablePositionBetween(target.CurPos(), goal);
  // A refused move starts no restriction. After a successful one the position is read back from
  // the target.
  if (target.movement().DoMove(reached) != 0) return;
  resultPos = target.CurPos();
  target.SkillManager().PhysicalRestriction().UpdateRestriction(qd_TimeHelper::GetTickCount(),
                                                                row.m_AffectPhysics.m_nAffectPhysicsDuration);
}

void vs_StateEffect::OnActivateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, const kv_SkillEffectParam& param,
                                      bool isActivate, double) {
  // The list gets this very object, with the caster's id instead of a pointer, as the caster may
  // leave before the effect ends.
  if (caster && param.pStateEffectData && isActivate) target.SkillManager().AddStateEffect(this, caster->ID());
}

/*
 * Carries out what a skill does at each state of its time line. The worker picks the standing or
 * the moving handler by the skill and hands it references to all it needs. At a launch the handler
 * has the gatherer find targets, applies the skill to them and tells the clients. The moving one
 * also records its place on the way and holds a restriction, so each Initialize needs its OnFinish
 * before the next.
 */
#include "vserver/skills/skill_worker.h"

#include <algorithm>

#include "rules/skills/skill_kinds.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/skills/skill_helper.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/skill_state_set_info.h"
#include "vserver/skills/skill_time_line.h"
#include "vserver/skills/summons.h"
#include "vserver/virtual_server.h"

void vs_SkillGatherer::Gather(const kv_SkillInfoType& skill, const vs_ActorEntity& caster, vs_SkillStateSetInfo& use,
                              vs_EntityFactory& registry) {
  qdvs_SkillHelper::gatherTargets(skill, caster, use, registry);
  if (!qd_SkillHelper::IsCasterPhysicalMove(skill)) return;  // it launches only once
  // Drops first and remembers afterwards; the other way round a launch would find its own targets
  // already reached and lose them all.
  std::erase_if(use.m_vecAffectTarget,
                [&](const auto& record) { return std::ranges::count(m_reached, record.m_TargetUID) > 0; });
  for (const auto& record : use.m_vecAffectTarget) m_reached.push_back(record.m_TargetUID);
}

// --- A caster that stands ---

void vs_SkillStateBasicHandler::OnProcess(const vs_SkillWork& work) {
  if (work.timeLine.GetCurrentStateType() == E_SKILL_LAUNCH) _DoLaunch(work);
}

void vs_SkillStateBasicHandler::_DoLaunch(const vs_SkillWork& work) {
  const auto& [skill, use, caster, gatherer, timeLine] = work;
  use.m_vecAffectTarget.clear();
  vs_EntityFactory* const registry = vs_VirtualServer::INST().EntityFactory();
  if (registry && timeLine.IsCurrentStateGathering()) {
    gatherer.Gather(skill, caster, use, *registry);
    qdvs_SkillHelper::AffectTarget(skill, caster, use, timeLine.GetCurrentStateAffectCenterPos(),
                                   timeLine.GetCurrentStateAffectWeight(), *registry);
  }
  // Asked only now, because the effects just applied may have removed the caster. Then neither a
  // notice nor a new key follows.
  if (caster.IsGone()) return;
  // The first launch is told even if it reaches nobody, and so is each launch of a charge. Other
  // later launches are told only when they have targets.
  if (!m_bLaunched || skill.m_eCasterPhysicsType == SkillCasterPhysicsType::Charge || !use.m_vecAffectTarget.empty())
    qdvs_SkillHelper::BroadCastLaunch(caster, use, false,
                                      skill.m_Is_Connect && kv_ActionKey::PICK_SUBKEY(use.m_nActionKey) == 0);
  m_bLaunched = true;
  // Comes after the notice, which still has to carry the key of this launch; the new one is for
  // the next.
  use.m_nActionKey = caster.GenSubKey(use.m_nActionKey);
}

void vs_SkillStateBasicHandler::OnFinish(const vs_SkillWork& work) {
  // The flag is set before the death or the leave, so a call that comes back here from them does
  // nothing.
  if (std::exchange(m_bFinished, true)) return;
  if (work.skill.m_Is_Suicide) work.caster.OnDie(work.caster.ID(), work.use.m_nActionKey, true, false);
  else if (qdvs_SkillHelper::isCalledFriend(work.caster)) qdvs_SkillHelper::dismissFriend(work.caster);
}

// --- One that moves ---

void vs_SkillStatePhysicsHandler::Initialize() {
  vs_SkillStateBasicHandler::Initialize();
  // Resets the flag but releases nothing: a restriction still held from an earlier use would stay
  // on the caster.
  m_bPreventGathering = false;
}

void vs_SkillStatePhysicsHandler::OnProcess(const vs_SkillWork& work) {
  const int state = work.timeLine.GetCurrentStateType();
  if (state == E_SKILL_LAUNCH) {
    _DoPreventGathering(work.caster, true);
    _OnUpdateCasterPhysics(work);
  } else if (state == E_SKILL_RUN_TIME) {
    work.caster.movement().DoMove(work.use.m_vCasterCurrent);
  }
  vs_SkillStateBasicHandler::OnProcess(work);
}

void vs_SkillStatePhysicsHandler::OnFinish(const vs_SkillWork& work) {
  _DoPreventGathering(work.caster, false);
  vs_SkillStateBasicHandler::OnFinish(work);
}

void vs_SkillStatePhysicsHandler::_OnUpdateCasterPhysics(const vs_SkillWork& work) {
  work.use.m_vCasterCurrent = work.timeLine.GetCurrentStateCasterPos();
}

void vs_SkillStatePhysicsHandler::_DoPreventGathering(vs_ActorEntity& caster, bool prevents) {
  // Lets only a change through. Five launches add the restriction once and the finish releases it
  // once, while a use that ends during its casting releases nothing.
  if (std::exchange(m_bPreventGathering, prevents) == prevents) return;
  kv_Restriction& restriction = caster.SkillManager().Restriction();
  if (prevents) restriction.AddPreventGathering();
  else restriction.ReleasePreventGathering();
}

// --- The worker ---

void vs_SkillStateWorker::Initialize(const kv_SkillInfoType& skill) {
  // Must come first, since handler() chooses by this skill.
  m_skill = &skill;
  m_gatherer.ClearEntity();
  handler().Initialize();
}

vs_SkillStateBasicHandler& vs_SkillStateWorker::handler() {
  return qd_SkillHelper::IsCasterPhysicalMove(*m_skill) ? m_moving : m_standing;
}

/*
 * Turns the server's skill notices into cool-downs, actor states, effects and events on the owner.
 * A begin notice books the use in the slot, raises its events and either enters a casting or
 * launch state or, without a time line, remembers the action key, so that the launch notice knows
 * to show the effects itself. Launch and pump notices meet in launch(), which notes whom they
 * reach and hands the records to SkillHits. The last cancelled and launched keys are kept for
 * others to ask about. Update() has to run regularly, since the remaining cool-downs are refreshed
 * there and their end events raised.
 */
#include "game/actors/skills/skill_manager.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/display/damage_entity_mgr.h"
#include "game/actors/net_core_entity.h"
#include "game/actors/skills/skill_hits.h"
#include "game/actors/skills/skill_show.h"
#include "game/actors/states/skill_states.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "rules/skills/skill_kinds.h"
#include "world/action_events/action_key_gen.h"
#include "world/action_events/battle_event_helper.h"

using Event = kv_EventType_SkillMonitor;

namespace {

int immunityEffectOf(int element) {
  using Var = kv_ConstVars;
  switch (element) {
    case ElementalType::Fire:
      return Var::IMMUNE_VEFFECT_FIRE;
    case ElementalType::Water:
      return Var::IMMUNE_VEFFECT_WATER;
    case ElementalType::Wind:
      return Var::IMMUNE_VEFFECT_WIND;
    case ElementalType::Earth:
      return Var::IMMUNE_VEFFECT_EARTH;
    case ElementalType::Dark:
      return Var::IMMUNE_VEFFECT_DARK;
    case ElementalType::Light:
      return Var::IMMUNE_VEFFECT_LIGHT;
    case ElementalType::Zero:
      return Var::IMMUNE_VEFFECT_ZERO;
    case ElementalType::All:
      return Var::IMMUNE_VEFFECT_ALL;
    default:
      return Var::IMMUNE_VEFFECT_COMMON;
  }
}

void showImmunity(Actor_CoreEntity& actor, int element) {
  if (!actor.Visible()) return;
  if (kv_DamageEntityMgr::INST) kv_DamageEntityMgr::INST->PlayDamage(actor, damageMask(kv_EDamageMask::BM_IMMUNE), 0);
  // Both axes get one factor: an actor twice as high as the constant is drawn at 2, one half as
  // high at 0.5.
  const double size = actor.ViewAABB()->height / kv_ConstVars::IMMUNE_VEFFECT_VIEW_HEIGHT;  // it was drawn for that
  const kv_Matrix3D matrix = kv_Matrix3D::scale(size, size, 1);
  if (const int key = immunityEffectOf(element); key > 0 && kv_EffectMgr::INST)
    kv_EffectMgr::INST->PlayFromKey(&actor, key, DepthType::front, {.matrix = &matrix});
}

}  // namespace

kv_SkillManager::kv_SkillManager(Actor_CoreEntity& owner) : m_owner(owner), m_slot(owner), m_effects(owner) {}

void kv_SkillManager::dispose() {
  m_slot.dispose();
  m_effects.dispose();
}

void kv_SkillManager::Update(double) {
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  // Aging comes first, but it spares slots that are still cooling, so no skill is dropped before
  // its end event. takeCooled() hands out one finished skill a call and searches afresh each time,
  // so a listener may change the slots between two events.
  m_slot.age(int(now - std::exchange(m_updateTick, now)));
  while (const int skillCid = m_slot.takeCooled()) m_owner.dispatchEventWith(Event::SKILL_COOLTIME_END, skillCid);
}

bool kv_SkillManager::IsEnableUseSkill(int skillCid) const {
  const kv_SkillData* skill = m_slot.GetSkill(skillCid);
  // The rest is as old as the last Update() or startCoolDown(), not computed from the clock here.
  return skill && skill->mRemainCoolTime <= 0;
}

void kv_SkillManager::ForEachSignalEffectOnTarget(const std::function<void(kv_ActorEntity&)>& visit) const {
  // Walks a copy, because a visitor that sets off another launch would change m_reached under the
  // loop. Targets that are no longer found are skipped.
  for (const std::uint32_t id : std::vector(m_reached))
    if (kv_ActorEntity* const target = kv_ActorEntity::GetInRunning(id)) visit(*target);
}

// --- Requests ---

void kv_SkillManager::noteRequest(int skillCid) {
  m_requestedCid = skillCid;
  m_requestTick = qd_TimeHelper::GetTickCount();
}

bool kv_SkillManager::isRequestUnderWay() const {
  constexpr int BUTTONS_WAIT = 2000;  // after that they have given it up
  // With 1999 ms gone the request still counts, with 2000 no longer. A skill id of 0 stands for no
  // request.
  return m_requestedCid != 0 && qd_TimeHelper::GetTickCount() - m_requestTick < BUTTONS_WAIT;
}

void kv_SkillManager::raiseError(int skillCid) {
  // Forgotten before the event, so that listeners already find no request under way and may note a
  // new one.
  forgetRequest();
  m_owner.dispatchEventWith(Event::SKILL_ERROR, skillCid);
}

// --- The course of a use ---

void kv_SkillManager::OnBeginSkill(const CPacket_SKILL_BEGIN_NOTIFY& notice) {
  const int skillCid = notice.m_SkillCID;
  // Must be worked out before forgetRequest(), which clears the id it compares. An answer after
  // 2500 ms still clears the request, but no longer counts as one, so its cool-down is raised as
  // forced.
  const bool isAnswer = skillCid == m_requestedCid && isRequestUnderWay();
  if (skillCid == m_requestedCid) forgetRequest();

  // Also adds a skill that the actor did not have. Null means that there is none to add, and then
  // no event is raised.
  kv_SkillData* const skill = m_slot.use(skillCid);
  if (!skill) return;
  // Key and tick are set before the events, so that listeners can read them from the record.
  skill->BeginSkill(notice.m_nActionKey, qd_TimeHelper::GetTickCount());
  m_owner.dispatchEventWith(Event::SKILL_BEGIN, skillCid);
  // This goes by the casting time of the skill's table row, whereas beginStates() chooses the
  // state by the first entry of the time line. The two need not agree.
  if (skill->GetSkillInfo()->m_nCasting_Time > 0) m_owner.dispatchEventWith(Event::SKILL_CASTING_START, skillCid);
  m_owner.dispatchEventWith(Event::SKILL_LAUNCHED, skillCid);
  beginCoolDown(skillCid, notice.m_nSkillCoolTime, !isAnswer);
  if (notice.m_bIsTimeLine && !notice.m_TimeLineVec.empty()) beginStates(notice);
  else m_statelessKey = notice.m_nActionKey;
}

void kv_SkillManager::beginCoolDown(int skillCid, int ms, bool isForced) {
  // Even 0 ms marks the slot as cooling, so SKILL_COOLTIME_END follows at the next Update().
  m_slot.startCoolDown(skillCid, ms);
  m_owner.dispatchEventWith(Event::SKILL_COOLTIME_BEGIN, skillCid, isForced);
}

void kv_SkillManager::beginStates(const CPacket_SKILL_BEGIN_NOTIFY& notice) {
  constexpr int LONGEST_MS = 600'000;
  // A point equal to the default one is taken as no position given.
  if (auto* const driven = dynamic_cast<Net_CoreEntity*>(&m_owner); driven && notice.m_vUserCurPos != kv_Point())
    driven->rememberRemotePos(notice.m_vUserCurPos);
  // The caller has checked that the time line is not empty, which front() needs. A first entry of
  // 1500 gives 1.5 seconds of casting; -20 becomes 0 and goes straight to the launch state; 700000
  // is cut to 600 seconds.
  const SkillUse use{.skillCid = notice.m_SkillCID,
                     .actionKey = notice.m_nActionKey,
                     .targetId = notice.m_LockOnTargetUID,
                     .casterPos = notice.m_vUserCurPos,
                     .guidePos = notice.m_vAffectGuidePos,
                     .castingSeconds = std::clamp(notice.m_TimeLineVec.front().m_nTime, 0, LONGEST_MS) / 1000.0};
  if (use.castingSeconds > 0) State_Skill::begin<State_Skill_Casting>(m_owner, use);
  else State_Skill::begin<State_Skill_Launch>(m_owner, use);
}

void kv_SkillManager::OnLaunchSkill(const CPacket_SKILL_LAUNCH_NOTIFY& notice) {
  // Keeps the owner alive to the last line, whatever the launch sets off.
  const kv_Ref held(&m_owner);
  const int key = m_launchedKey = notice.m_nActionKey;
  const auto* const skill = kv_DataFactory::Skill().Get(notice.m_SkillCID);
  if (skill && qd_SkillHelper::IsCasterPhysicalMove(*skill)) {
    if (auto* const driven = dynamic_cast<Net_CoreEntity*>(&m_owner); driven && notice.m_vCasterFinalPos != kv_Point())
      driven->rememberRemotePos(notice.m_vCasterFinalPos);
    auto* const state = State_Actor::of<State_Skill_Launch>(m_owner);
    // Only if the actor still plays this very action; otherwise the state belongs to another use
    // and must not be redirected.
    if (state && m_owner.playsAction(key)) state->headFor(m_owner, notice.m_vCasterFinalPos);
  }
  // The effects are shown here only for a use that began without a time line, whose key
  // OnBeginSkill() has kept.
  launch(notice.m_SkillCID, key, notice.m_AffectTargetListVec, key == m_statelessKey);
  if (skill && qd_SkillHelper::IsCasterPhysicalMove(*skill)) kv_BattleEventHelper::DoInvoke(&m_owner, key, 1);
}

void kv_SkillManager::OnPumpSkill(const CPacket_SKILL_PUMP_NOTIFY& notice) {
  const kv_Ref held(&m_owner);
  // Shows its effects each time and replaces the reached targets, but leaves m_launchedKey alone,
  // so hasLaunched() does not change.
  launch(notice.m_SkillCID, notice.m_nActionKey, notice.m_AffectTargetListVec, true);
}

void kv_SkillManager::launch(int skillCid, int actionKey, std::span<const CNotifySkillAffectTarget> targets,
                             bool isShownHere) {
  // Replaced as a whole before the hits are added: a launch that reaches nobody leaves the list
  // empty.
  m_reached.clear();
  for (const CNotifySkillAffectTarget& record : targets) m_reached.push_back(record.m_TargetUID);
  if (isShownHere) SkillShow().play(m_owner, skillCid, VSkillVeffType::Launch);
  SkillHits{m_owner, skillCid, actionKey}.add(targets);
  Actor_CoreEntity::endUnlessPlayed(m_owner.ID(), actionKey);
}

void kv_SkillManager::OnEndSkill(int skillCid) {
  if (kv_SkillData* const skill = m_slot.GetSkill(skillCid)) skill->SetNetResEnd(false);
  m_owner.dispatchEventWith(Event::SKILL_END, skillCid);
}

void kv_SkillManager::OnCancelSkill(int skillCid, int actionKey, int) {
  m_cancelledCid = skillCid;
  m_cancelledKey = actionKey;
  if (skillCid == m_requestedCid) forgetRequest();
  kv_SkillData* const skill = m_slot.GetSkill(skillCid);
  // The record ends only if the notice fits its present key, so a late cancel of an earlier use
  // does not end a newer one. The event goes out in either case.
  if (skill && isCancelled(skillCid, skill->actionKey())) skill->SetNetResEnd(true);
  m_owner.dispatchEventWith(Event::SKILL_CANCEL, skillCid);
}

// An answer to the client's own request for it names no key.
bool kv_SkillManager::isCancelled(int skillCid, int actionKey) const {
  // Only the main parts of the keys count. A cancel of skill 7 with key 0 fits each use of skill 7
  // and none of skill 8, until the next cancel notice replaces it.
  const bool isItsKey = kv_ActionKey::PICK_MAIN(actionKey) == kv_ActionKey::PICK_MAIN(m_cancelledKey);
  return m_cancelledCid == skillCid && (m_cancelledKey == 0 || isItsKey);
}

bool kv_SkillManager::hasLaunched(int actionKey) const {
  return kv_ActionKey::PICK_MAIN(actionKey) == kv_ActionKey::PICK_MAIN(m_launchedKey);
}

// --- Status ---

void kv_SkillManager::OnSkillStatusNotify(const CPacket_SKILL_STATUS_NOTIFY& notice) {
  const auto remainingOf = [&](int skillCid) {
    for (const CSkillCoolTimeInfo& info : notice.m_SkillCoolTimeListVec)
      if (info.m_SkillCID == skillCid) return info.m_nRemainTime;
    // A skill that the notice does not list counts as ready.
    return 0;
  };
  // Gathered first, so that no slot is altered while forEachCooling() still walks them.
  std::vector<int> over;
  m_slot.forEachCooling([&](int skillCid) {
    if (remainingOf(skillCid) <= 0) over.push_back(skillCid);
  });
  // Set to 0 rather than cleared: the slot stays marked as cooling, so the next Update() finds it
  // finished and raises SKILL_COOLTIME_END. Going to the slot directly avoids a begin event.
  for (const int skillCid : over) m_slot.startCoolDown(skillCid, 0);
  for (const CSkillCoolTimeInfo& info : notice.m_SkillCoolTimeListVec)
    if (info.m_nRemainTime > 0 && m_slot.use(info.m_SkillCID)) beginCoolDown(info.m_SkillCID, info.m_nRemainTime, true);

  m_effects.replace(notice.m_StateEffectListVec);
  m_owner.dispatchEventWith(Event::SKILL_STATUS_RESET);
}

void kv_SkillManager::OnStateEffect(const CPacket_STATE_EFFECT& notice) {
  const kv_Ref held(&m_owner);
  for (const CStateEffectInfo& info : notice.m_StateEffectListVec) m_effects.take(info);
}

void kv_SkillManager::OnActorImmune(const CPacket_ACTOR_IMMUNE_NOTIFY& notice) {
  // Runs later, with the action's event, so it takes the element by value and not the notice.
  const auto show = [this, element = notice.m_sElementalType] {
    showImmunity(m_owner, element);
    return kv_ActionEventReturn::PROGRESSED;
  };
  kv_BattleEventHelper::AddEvent(nullptr, notice.m_CasterUID, notice.m_nActionKey, m_owner.ID(),
                                 kv_ActionPriority::DISPLAY, true, {&m_owner, show});
  Actor_CoreEntity::endUnlessPlayed(notice.m_CasterUID, notice.m_nActionKey);
}

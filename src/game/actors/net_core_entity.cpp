/*
 * Carries out what a server orders of an actor: where it walks or stops, whom it locks on to, how
 * it leaves and how it is revived. Positions from notices go into m_recvRemotePos first; the actor
 * walks there at once, or later through TryMoveToRemotePos() when it stands idle too far away.
 * Leaving goes in steps that have to keep their order: a removal mark, the wait for a death to
 * end, the fade, then removal from the registry and dispose().
 */
#include "game/actors/net_core_entity.h"

#include "base/events/event_helper.h"
#include "data/constants/const_vars.h"
#include "data/tables/combat/hit_tables.h"
#include "data/tables/combat/relation_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/marks/head_up_gauge.h"
#include "game/actors/skills/skill_manager.h"
#include "game/actors/states/life_states.h"
#include "protocol/messages/entity_messages.h"
#include "world/actors/act_helper.h"
#include "world/entities/entity_factory.h"

using Event = kv_EventType_NetEntity;

Net_CoreEntity* Net_CoreEntity::GetInRunning(std::uint32_t id) {
  // Null also when the id belongs to an entity of another class, so a caller has to test the
  // result.
  return dynamic_cast<Net_CoreEntity*>(kv_EntityFactory::GetInRunning(id));
}

Net_CoreEntity::Net_CoreEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name)
    : Actor_CoreEntity(id, cid, entityType, alliance, std::move(name)),
      m_HeadUpGaugeRender(std::make_unique<HeadUpGauge_DataRenderer>()),
      m_moveToRemoveCycle(kv_ConstVars::MOVE_CYCLE_NETENTITY) {}

Net_CoreEntity::~Net_CoreEntity() = default;

void Net_CoreEntity::dispose() {
  if (IsGone()) return;
  // Listeners of REMOVE_ENTITY may let go of the last other reference, and members are still used
  // after that event.
  const kv_Ref held(this);
  m_pendingHits.clear();
  m_HeadUpGaugeRender->RemoveTarget(*this);
  m_HeadUpGaugeRender->dispose();
  dispatchEventNow(Event::REMOVE_ENTITY);
  m_recvRemotePos.reset();
  m_bIsReviveRequest = false;
  Actor_CoreEntity::dispose();
}

void Net_CoreEntity::tint(std::string_view colorMatrix) {
  if (colorMatrix.empty() || colorMatrix == "None") return;
  kv_ColorMatrix color;
  color.copyFromString(colorMatrix);
  setLocalColor(color);
}

// --- Place ---

void Net_CoreEntity::rememberRemotePos(kv_Point position) {
  m_recvRemotePos = kv_Vector3D{position.x, position.y, 0};
  m_recvRemoteTick = qd_TimeHelper::GetTickCount();
}

// A walk would go on with its next leg, and one that waits would set out.
void Net_CoreEntity::halt() {
  // With the target at its own feet, IsSynchRemotePos() compares the server's place with where the
  // actor stands.
  setTargetPos(OrgPos());
  const int next = State_Actor::nextStateType(*this);
  if (next == kv_FsmType::MOVE || next == kv_FsmType::MOVE_PATH) FSM()->TryChangeState(kv_FsmType::IDLE);
}

// halt() has to come last: it makes the present place the target, and before the reset that would
// be the old one.
void Net_CoreEntity::placeAt(kv_Point position) {
  rememberRemotePos(position);
  ResetPosFromPoint(position);
  halt();
}

void Net_CoreEntity::Recv_MOVE(kv_Point destination, int speed, std::uint32_t lockOnTargetId,
                               const kv_Point* serverPos) {
  if (destination == kv_Point()) return;
  if (speed <= 0) return placeAt(destination);
  rememberRemotePos(destination);
  setSpeed(speed);
  // On a path, the target is only the end of the present leg.
  const bool isOnPath = State_Actor::nextStateType(*this) == kv_FsmType::MOVE_PATH;
  // If it walks towards this very point already, it takes just the new speed; a repeated notice
  // does not start the walk again.
  if (!IsSynchRemotePos() || isOnPath) OnMove(kv_Vector3D(*m_recvRemotePos), speed, lockOnTargetId, false, serverPos);
}

// The place is remembered but not taken. Stopped 100 away from it, the actor is beyond the
// tolerance of 64, so TryMoveToRemotePos() can walk it there once it is idle.
void Net_CoreEntity::Recv_STOP(kv_Point position, int) {
  rememberRemotePos(position);
  halt();
}

bool Net_CoreEntity::TryMoveToRemotePos() {
  constexpr double TOLERANCE = 64, USUAL_SPEED = 200;
  if (!m_recvRemotePos || IsMoving() || !isIdle() || FSM()->Pending() || !m_moveToRemoveCycle.CanCycle()) return false;
  const kv_Vector3D remote = *m_recvRemotePos;
  // At exactly 64 it stays, at 65 it goes. Written as a negation, the test also keeps it in place
  // when the distance is not a number.
  if (!((remote - TargetPos()).length() > TOLERANCE)) return false;
  OnMove(remote, Speed() > 0 ? Speed() : USUAL_SPEED, GetLockOnTarget());
  return true;
}

// --- Battle and target ---

void Net_CoreEntity::Recv_ATTACK_BEGIN_NOTIFY(const CPacket_ATTACK_BEGIN_NOTIFY& notice) {
  if (notice.m_vUserCurPos != kv_Point()) rememberRemotePos(notice.m_vUserCurPos);
  OnAttack(notice.m_TargetUID, notice);
}

void Net_CoreEntity::Recv_SKILL_STATUS_NOTIFY(const CPacket_SKILL_STATUS_NOTIFY& notice) {
  SkillManager().OnSkillStatusNotify(notice);
}

void Net_CoreEntity::BeginBattle() {
  Actor_CoreEntity::BeginBattle();
  dispatchEventWith(Event::BEGIN_BATTLE);
}

void Net_CoreEntity::EndBattle() {
  Actor_CoreEntity::EndBattle();
  dispatchEventWith(Event::END_BATTLE);
}

void Net_CoreEntity::SetLockOnTarget(std::uint32_t targetId) {
  if (targetId == GetLockOnTarget()) return Actor_CoreEntity::SetLockOnTarget(targetId);
  // Done before the base call, as afterwards the lookup would give the new target and the old one
  // would keep its listener.
  if (kv_ActorEntity* before = GetLockOnTargetObject())
    before->removeEventListener<&Net_CoreEntity::onTargetDied>(Event::DIE_ENTITY, this);
  Actor_CoreEntity::SetLockOnTarget(targetId);
  if (kv_ActorEntity* target = GetLockOnTargetObject())
    target->addEventListener<&Net_CoreEntity::onTargetDied>(Event::DIE_ENTITY, this);
  else OnTargetLost(0);
}

void Net_CoreEntity::OnTargetLost(std::uint32_t targetId) {
  dispatchEventWith(kv_EventType_Selection::CHANGE_TARGETLOST, targetId);
}

int Net_CoreEntity::elementOfPartyMember(int element) const {
  const int ofWeapon = Stats().GetInt(kv_EStatsBasic::WEAPON_ELEMENTAL);
  return IsValidElemental(ofWeapon) ? ofWeapon : kv_ICoreActor::GetElemental(element);
}

bool Net_CoreEntity::isEnemyOfParty(const kv_ICoreActor& other) const {
  const kv_TargetingInfoType* cell = kv_AllianceTable::INST().Find(Alliance(), other.Alliance());
  // PC and Blue are no enemies even with the target flag set, and a pair without a cell is none
  // either.
  return cell && cell->m_eAllyType != AllianceType::PC && cell->m_eAllyType != AllianceType::Blue && cell->m_bTarget;
}

// --- Leaving ---

void Net_CoreEntity::Recv_DELETE_OBJECT() {
  // The exchange lets a second notice pass without effect. During a death just the mark is set,
  // and EndUpdate() starts the fade later.
  if (!std::exchange(m_isRemovalDue, true) && !isDying()) fadeOut();
}

void Net_CoreEntity::EndUpdate(double elapsed) {
  Actor_CoreEntity::EndUpdate(elapsed);
  // Asked after the base update, in which a death may have ended. The tag set by fadeOut() keeps
  // the fade from starting anew at each update.
  if (m_isRemovalDue && VitalTag() != kv_VitalType::PRE_DELETE && !isDying()) fadeOut();
}

bool Net_CoreEntity::isDying() const {
  const auto* death = State_Actor::of<State_Die>(*this);
  // A body that has finished falling no longer counts, unless another death is waiting in the
  // state machine.
  return isDeathPending() || (death && (death->isFalling() || FSM()->IsInPending(kv_FsmType::DIE)));
}

void Net_CoreEntity::fadeOut() {
  SetPreDeletingTag();
  // Those who aim at it let go while the registry still finds it, because SetLockOnTarget() needs
  // the object to take its listener off.
  if (kv_EntityFactory* registry = kv_EntityFactory::Running())
    registry->ForEach_All([this](kv_IEntity& entity) {
      kv_ICoreActor* actor = entity.asActor();
      if (actor && actor->GetLockOnTarget() == ID()) static_cast<kv_ActorEntity*>(actor)->SetLockOnTarget(0);
      return true;
    });

  // The effect also ends from inside dispose().
  const kv_Call<> faded(this, [this] {
    setVisible(false);
    // Handed over as an event, not called, so that an effect ending inside dispose() does not lead
    // straight back into it.
    qd_EventHelper::DispatchEvent(0, {this, [this] { vanish(); }});
  });
  // With nothing to show, the end is called directly; otherwise the actor would wait for an effect
  // that nobody plays, and stay.
  if (!kv_EffectMgr::INST || !Visible()) return faded();
  kv_EffectMgr::INST->PlayFromKey(this, kv_VcommonEffectTable::FADE_OUT_EFFECT, DepthType::back, {.leaving = faded});
}

void Net_CoreEntity::vanish() {
  const kv_Ref held(this);
  // Another actor may have taken over the id by now, and that one must stay registered.
  if (GetInRunning(ID()) == this) kv_EntityFactory::Running()->Remove(ID());
  dispose();
}

// --- Over its head ---

void Net_CoreEntity::SetInBound(bool inView) {
  Actor_CoreEntity::SetInBound(inView);
  dispatchEventWith(Event::CHANGE_IN_VIEWPORT, inView);
  const bool fights = EType() == EntityType::MONSTER || EType() == EntityType::FELLOW || EType() == EntityType::USER;
  // Leaving the view detaches the gauge whatever the flag says. Setting the flag alone attaches
  // nothing: it is read here, when the actor comes into view.
  if (!inView) m_HeadUpGaugeRender->RemoveTarget(*this);
  else if (m_bShowHeadupGauge && fights) m_HeadUpGaugeRender->AttachTarget(*this);
}

bool Net_CoreEntity::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (Visible() && !IsGone()) m_HeadUpGaugeRender->Render(renderer, args, *this);
  return Actor_CoreEntity::BeginRender(renderer, args);
}

void Net_CoreEntity::SetHeadUpUserNumber(int number) {
  m_nHeadNum = number;
  m_HeadUpGaugeRender->HeadupNumbering(number);
}

// --- Revival ---

void Net_CoreEntity::playVoice(std::string_view situation) const {
  qd_ActHelper::PlayVoiceBySituation(CharActCid(), qd_ActHelper::StrToCidSituation(situation));
}

void Net_CoreEntity::DieHpgauge() { m_HeadUpGaugeRender->DieHpgauge(); }

void Net_CoreEntity::onReviveSkillView(int skillCid) {
  m_bIsReviveRequest = true;
  m_HeadUpGaugeRender->ReviveSkiilView(*this, skillCid);
}

void Net_CoreEntity::OnStartTargetRevive() { playVoice("HealSkill_Cast"); }

void Net_CoreEntity::ReviveSkill(int reviveState) {
  m_HeadUpGaugeRender->ResurrectSkill(reviveState);
  if (reviveState != ReviveState::REVIVED) return;
  m_bIsReviveRequest = false;
  playVoice("chara_make_end");
}

void Net_CoreEntity::onReviveWarning() {
  if (VitalTag() > kv_VitalType::DEAD) return;  // it is leaving, or gone
  if (!IsAlive() || isDeathPending()) EndTransform();
  // Left set, it would keep isDying() true, and OnPortalStart() would still carry out the death.
  m_isDeathPending = false;
  if (FSM()) FSM()->TryChangeState(kv_FsmType::RESURRECTION);
  SetCreateTag();
  dispatchEventWith(Event::REVIVE_ENTITY);
  m_HeadUpGaugeRender->onRevive();
}

void Net_CoreEntity::onResurrectEnd() {
  m_bIsReviveRequest = false;
  m_HeadUpGaugeRender->UnViewReviveSkill();
}

void Net_CoreEntity::onDisposeRevive() {
  m_HeadUpGaugeRender->onDisposeRevive();
  m_bIsReviveRequest = false;
}

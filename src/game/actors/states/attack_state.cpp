/*
 * Plays one swing from the server's notice. InitData() stores the notice once request() has
 * accepted it; Enter() places and turns the actor and starts the animation, and the base class
 * ends the key when the state is left.
 */
#include "game/actors/states/attack_state.h"

#include "game/actors/actor_core_entity.h"
#include "protocol/messages/entity_messages.h"
#include "world/actions/state_ani_set_info.h"
#include "world/entities/entity_helper.h"
#include "world/states/fsm_message.h"

void State_Attack::InitData(const CPacket_ATTACK_BEGIN_NOTIFY& notice) {
  m_targetId = notice.m_TargetUID;
  m_serverPos = notice.m_vUserCurPos;
  m_isCritical = notice.m_bIsCritical;
}

// It turns before the animation is set: each facing has a clock of its own.
bool State_Attack::Enter(fsm_IEntity& entity, kv_IBase*) {
  constexpr std::uint32_t NORMAL = firstAnimationOf(TYPE), CRITICAL = kv_FsmType::MakeAnimationType(TYPE, 10);
  // The key is taken before the first possible failure, because PendingLeave() looks for it among
  // the current ones after a failed entry.
  takeRequestedKey(actorOf(entity));
  auto* actor = dynamic_cast<Actor_CoreEntity*>(&actorOf(entity));
  if (!actor) return false;

  if (m_serverPos != kv_Point()) actor->VerifiedActorPosFromServer(m_serverPos.x, m_serverPos.y);
  standStill(*actor);
  actor->SetLockOnTarget(m_targetId);
  if (const kv_ActorEntity* target = kv_ActorEntity::GetInRunning(m_targetId))
    actor->setDIR(qd_EntityHelper::ConvDirDef_FromTo(actor->OrgPos(), target->OrgPos()));

  m_animationType = m_isCritical && has(*actor, CRITICAL) ? CRITICAL : NORMAL;
  if (!has(*actor, m_animationType)) return false;
  // The run time follows the hit, not the animation: a critical without its own animation plays
  // the normal one over the critical time. A stat of 800 gives 0.8 seconds.
  const int runTime = m_isCritical ? kv_EStatsBasic::CRITICAL_ATTACK_RUNTIME : kv_EStatsBasic::NORMAL_ATTACK_RUNTIME;
  const kv_StateAniSetInfo info = kv_MakeAniSetInfo(*actor, m_animationType);
  playOnce(*actor, &info, actor->Stats().GetInt(runTime) / 1000.0);
  return true;
}

bool State_Attack::OnMessage(fsm_IEntity& entity, const fsm_Message& message) {
  if (message.id != StateMessage::ATTACK_CANCELLED) return false;
  // If another state already waits, it is not displaced, but the message still counts as taken.
  if (nextStateType(entity) == TYPE) entity.FSM()->TryChangeState(kv_FsmType::IDLE);
  return true;
}

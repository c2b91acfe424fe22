/*
 * Takes an actor through death: Enter stops it, sends the notice, clears its effects and tells the
 * mission stage, and Execute then counts down the corpse time. Only monsters and totems are
 * removed when that runs out; other kinds stay in this state until something else is pending.
 */
#include "vserver/states/die_state.h"

#include "vserver/actors/tuning.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/notices.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/virtual_server.h"

bool vs_State_Die::Enter(fsm_IEntity& entity, kv_IBase* data) {
  const auto* const death = dynamic_cast<vs_DieSetInfo*>(data);
  if (!death) return false;
  vs_State_Base::Enter(entity, data);
  vs_ActorEntity& actor = actorOf(entity);
  const int corpseMs = actor.Stats().GetInt(kv_EStatsBasic::CORPSE_TIME);
  // Raised to the shortest time allowed and turned into seconds, the unit of elapsed. The notice
  // below carries the unraised milliseconds.
  m_secondsLeft = std::max(corpseMs, vs_Tuning::SHORTEST_CORPSE_MS) / 1000.0;

  actor.movement().OnStop();
  actor.SetLockOnTarget(0);
  if (death->broadcast) qdvs_NetworkHelper::BroadCastDie(actor, death->reasoner, corpseMs, death->actionkey);
  actor.SkillManager().ClearStateEffect_A(death->reasoner, death->actionkey);
  if (vs_MissionStage* const stage = vs_VirtualServer::INST().MissionStage())
    stage->onActorDied(actor, death->reasoner);
  return true;
}

bool vs_State_Die::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  const vs_ActorEntity& actor = actorOf(entity);
  m_secondsLeft -= elapsed;
  // Removal is put off with destroyLater because the actor's own state is still running here.
  if (m_secondsLeft <= 0 && (actor.EType() == EntityType::MONSTER || actor.EType() == EntityType::TOTEM))
    vs_VirtualServer::INST().EntityFactory()->destroyLater(actor.ID());
  return vs_State_Base::Execute(entity, elapsed, remainder);
}

// One who has been revived may die again before it has stood up.
int vs_State_Die::Interrupt(fsm_IEntity& entity, int) {
  return entity.FSM()->Pending() ? fsm_Interrupt::AT_ONCE : fsm_Interrupt::REFUSED;
}

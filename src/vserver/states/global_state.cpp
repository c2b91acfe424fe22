/*
 * Decides whether an actor may change state, looking at its own condition first and at the state
 * table last. The machine's question and the static query share one verdict, and neither alters
 * the actor.
 */
#include "vserver/states/global_state.h"

#include "data/tables/combat/relation_tables.h"
#include "vserver/entities/entity_helper.h"

bool vs_State_Global::allows(const vs_ActorEntity& actor, int stateType) {
  return judge(actor, stateType) != fsm_Interrupt::REFUSED;
}

bool vs_State_Global::isRestricted(const vs_ActorEntity& actor, int stateType) {
  using namespace qdvs_EntityHelper;
  // Immunity only makes up for a failed IsMove; a physical restriction holds even an immune actor.
  if (stateType == StateType::MOVE || stateType == StateType::CHASE)
    return IsPhysicalRestriction(&actor) ||
           (!IsMove(&actor) && !actor.IsImmuneRestriction_A(vs_ActorEntity::IMMUNE_RIT_MOVE));
  if (stateType == StateType::ATTACK)
    return IsPhysicalRestriction(&actor) ||
           (!IsNormalAttack(&actor) && !actor.IsImmuneRestriction_A(vs_ActorEntity::IMMUNE_RIT_NORMALATTACK));
  return false;
}

int vs_State_Global::judge(const vs_ActorEntity& actor, int newStateType) {
  const fsm_CoreFsmMgr& machine = *actor.FSM();
  // Once a death is pending, a second one is refused too.
  if (!machine.Current() || machine.IsInPending(StateType::DIE)) return fsm_Interrupt::REFUSED;
  if (newStateType == StateType::DIE) return fsm_Interrupt::NO_OPINION;  // no table makes a death wait
  if (!actor.IsAlive() || isRestricted(actor, newStateType)) return fsm_Interrupt::REFUSED;
  // IDLE gets past this line, but the table may still refuse it or make it wait.
  if (actor.isTransforming() && newStateType != StateType::IDLE) return fsm_Interrupt::REFUSED;

  switch (kv_StateTable::INST().Find(machine.Current()->GetStateType(), newStateType)) {
    case StateTransType::Refuse:
      return fsm_Interrupt::REFUSED;
    case StateTransType::Wait:
      return fsm_Interrupt::WHEN_FINISHED;
    default:
      return fsm_Interrupt::NO_OPINION;
  }
}

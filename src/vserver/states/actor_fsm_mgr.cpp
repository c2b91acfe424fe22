/*
 * Assembles the actor state machine in two steps: the constructor hands the idle and global states
 * to the base, and Init adds the other five, so the machine is complete only after Init has
 * returned true.
 */
#include "vserver/states/actor_fsm_mgr.h"

#include "vserver/states/attack_state.h"
#include "vserver/states/chase_state.h"
#include "vserver/states/die_state.h"
#include "vserver/states/global_state.h"
#include "vserver/states/move_state.h"
#include "vserver/states/skill_state.h"

namespace {

class vs_State_Idle final : public vs_State_Base {
 public:
  vs_State_Idle() : vs_State_Base(StateType::IDLE) {}

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override {
    // Movement is halted before the base enters the state, so an idle actor does not drift on.
    actorOf(entity).movement().OnStop();
    return vs_State_Base::Enter(entity, data);
  }
  // Whatever waits for its end need wait no longer.
  bool Execute(fsm_IEntity& entity, double, kv_rNumber*) override { return !entity.FSM()->Pending(); }
};

}  // namespace

vs_ActorFsmManager::vs_ActorFsmManager(vs_ActorEntity& actor)
    : fsm_CoreFsmMgr(actor, kv_Make<vs_State_Idle>(), kv_Make<vs_State_Global>()) {}

bool vs_ActorFsmManager::Init() {
  // The chain stops at the first state that fails to register, and those after it are then left
  // out.
  return _RegisterState(kv_Make<vs_State_Move>()) && _RegisterState(kv_Make<vs_State_Attack>()) &&
         _RegisterState(kv_Make<vs_State_Skill>()) && _RegisterState(kv_Make<vs_State_Chase>()) &&
         _RegisterState(kv_Make<vs_State_Die>());
}

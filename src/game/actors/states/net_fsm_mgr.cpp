/*
 * Gives an actor's state machine the states it can enter. The constructors pass the owner, an idle
 * state and Global_Common to fsm_CoreFsmMgr, and Init then registers the other states.
 */
#include "game/actors/states/net_fsm_mgr.h"

#include <algorithm>

#include "game/actors/states/attack_state.h"
#include "game/actors/states/idle_state.h"
#include "game/actors/states/life_states.h"
#include "game/actors/states/move_state.h"
#include "game/actors/states/physical_state.h"
#include "game/actors/states/show_states.h"
#include "game/actors/states/skill_states.h"
#include "world/actors/actor_entity.h"
#include "world/paths/move_dijk_state.h"

namespace {

// Makes new objects on each call, because states hold data of the one actor they serve, such as a
// running slide, and must not be shared between machines.
std::vector<kv_Ref<fsm_IState>> statesOfAllActors() {
  return {kv_Make<State_Test_Resource>(), kv_Make<kv_State_Dummy>(),    kv_Make<State_Move>(),
          kv_Make<State_Attack>(),        kv_Make<State_Die>(),         kv_Make<State_Physical_StateEffect>(),
          kv_Make<State_MoveDijk>(),      kv_Make<State_Appear>(),      kv_Make<State_Resurrection>(),
          kv_Make<State_Skill_Casting>(), kv_Make<State_Skill_Launch>()};
}

}  // namespace

Net_FsmMgr::Net_FsmMgr(kv_ActorEntity& owner)
    : fsm_CoreFsmMgr(owner, kv_Make<kv_State_Idle>(), Global_Common::INST()) {}

bool Net_FsmMgr::Init() {
  // Stops at the first state that is refused and returns false, with the later ones unregistered.
  return std::ranges::all_of(statesOfAllActors(), [this](const auto& state) { return _RegisterState(state); }) &&
         _RegisterState(kv_Make<kv_State_Idle>(kv_FsmType::IDLE_IN_BATTLE));
}

Net_PlayerFsmMgr::Net_PlayerFsmMgr(kv_ActorEntity& owner)
    : fsm_CoreFsmMgr(owner, kv_Make<State_PlayerIdle>(), Global_Common::INST()) {}

bool Net_PlayerFsmMgr::Init() {
  return std::ranges::all_of(statesOfAllActors(), [this](const auto& state) { return _RegisterState(state); });
}

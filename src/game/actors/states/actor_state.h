#pragma once

#include "model/action_key.h"
#include "world/states/core_fsm_mgr.h"
#include "world/states/core_state.h"

class kv_ActorEntity;

// What an actor tells its own states: the current one first, else the one that waits.
struct StateMessage {
  enum : int { SKILL_CANCELLED = 106, ATTACK_CANCELLED, HURT };
};

// The base of the states of a kv_ActorEntity, which may stand in no scene. The server decides, so a state gives way at
// once unless it says otherwise. An animation that the model lacks never holds one.
class State_Actor : public fsm_Core_State {
 public:
  // The actor's state of that class, or null: State_Actor::of<State_Attack>(actor).
  template <class State>
  static State* of(const fsm_IEntity& entity) {
    return entity.FSM() ? dynamic_cast<State*>(entity.FSM()->Get(State::TYPE)) : nullptr;
  }
  static int nextStateType(const fsm_IEntity& entity);  // of the one that waits, else of the current one

 protected:
  explicit State_Actor(int stateType) : fsm_Core_State(stateType, firstAnimationOf(stateType)) {}

  static constexpr std::uint32_t firstAnimationOf(int stateType) {
    return kv_FsmType::MakeAnimationType(std::uint32_t(stateType), 0);
  }
  static kv_ActorEntity& actorOf(fsm_IEntity& entity);
  static bool has(const kv_ActorEntity& actor, std::uint32_t animationType);    // never while its model loads
  static bool lacks(const kv_ActorEntity& actor, std::uint32_t animationType);  // nor this
  static void standStill(kv_ActorEntity& actor);                                // without what a lunge adds

  // Plays m_animationType once from its start, stretched to that length if one is given. Then advance() plays on, and
  // answers as Execute() does.
  void playOnce(kv_ActorEntity& actor, const kv_StateAniSetInfo* info = nullptr, double seconds = 0);
  bool advance(kv_ActorEntity& actor, double elapsed, kv_rNumber* remainder);

 private:
  double m_secondsLeft = 0;
};

// The base of the states that play an action of the server. However that ends, also when the request comes to nothing,
// they end its key: else hit points and deaths would wait for ever.
//   if (state.request(actor, notice.m_nActionKey)) state.InitData(notice);
// Their Enter() begins with takeRequestedKey().
class State_Action : public State_Actor {
 public:
  bool request(kv_ActorEntity& actor, int actionKey);  // false: it is refused
  int requestedKey() const { return m_requestedKey; }  // 0 unless it waits to be entered

  void Leave(fsm_IEntity& entity) override;
  void PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) override;

 protected:
  using State_Actor::State_Actor;

  void takeRequestedKey(kv_ActorEntity& actor);
  int releaseKey(kv_ActorEntity& actor);  // unended, for the state that goes on with the action

 private:
  int m_requestedKey = 0;
};

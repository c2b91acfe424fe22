#pragma once

#include <optional>

#include "base/maths/geometry.h"
#include "game/actors/states/actor_state.h"

// What others do to an actor's body: a push or a pull, and the animation of a state effect such as a stun. The two may
// overlap. Other states wait until both are over; only DIE does not.
//   if (auto* state = State_Actor::of<State_Physical_StateEffect>(target)) state->slide(target, place, 0.2);
class State_Physical_StateEffect final : public State_Actor {
 public:
  static constexpr int TYPE = kv_FsmType::PHYSICAL_STATEEFEFCT;
  State_Physical_StateEffect() : State_Actor(TYPE) {}

  // Both ask for the state, and do nothing when that is refused. A slide comes with the hit; the place is remembered
  // when its notice comes (Net_CoreEntity::rememberRemotePos), since a newer one may follow before the hit.
  void slide(kv_ActorEntity& actor, const kv_Vector3D& target, double seconds);
  void play(kv_ActorEntity& actor, std::uint32_t animationType, double seconds);  // in a loop
  void stopPlaying() { m_pose.reset(); }                                          // the effect has ended early

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override;
  int Interrupt(fsm_IEntity& entity, int newStateType) override;
  void PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) override;

 private:
  struct Slide {
    kv_Vector3D target;
    double secondsLeft;
  };
  struct Pose {
    std::uint32_t animationType;
    double secondsLeft;
  };

  bool request(kv_ActorEntity& actor);
  void show(kv_ActorEntity& actor);
  void slideOn(kv_ActorEntity& actor, double elapsed);

  std::optional<Slide> m_slide;
  std::optional<Pose> m_pose;
};

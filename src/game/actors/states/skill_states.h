#pragma once

#include "game/actors/skills/skill_show.h"
#include "game/actors/skills/skill_use.h"
#include "game/actors/states/actor_state.h"

class Actor_CoreEntity;

// The base of the two states that an actor goes through as it uses a skill. They end early when that very use is
// cancelled.
//   State_Skill::begin<State_Skill_Casting>(actor, use);
class State_Skill : public State_Action {
 public:
  template <class State>
  static void begin(Actor_CoreEntity& actor, const SkillUse& use) {
    beginIn(of<State>(actor), actor, use);
  }

  void Leave(fsm_IEntity& entity) override;
  bool OnMessage(fsm_IEntity& entity, const fsm_Message& message) override;

 protected:
  using fsm_Core_State::Execute;
  using State_Action::State_Action;

  Actor_CoreEntity* takeUse(fsm_IEntity& entity);  // it turns to its aim; null for one that has no skills
  // Plays out with that animation of the presentation row, with the action ended. False when there is none.
  bool playOut(Actor_CoreEntity& actor, std::string_view animation);

  SkillUse m_use;
  SkillShow m_show;
  bool m_isPlayingOut = false;

 private:
  static void beginIn(State_Skill* state, Actor_CoreEntity& actor, const SkillUse& use);

  SkillUse m_requestedUse;
};

// For as long as the skill says; then it launches by itself.
class State_Skill_Casting final : public State_Skill {
 public:
  static constexpr int TYPE = kv_FsmType::SKILL_CASTING;
  State_Skill_Casting() : State_Skill(TYPE) {}

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override;

 private:
  void animate(Actor_CoreEntity& actor, double elapsed);

  double m_secondsLeft = 0;
};

// As long as the model's record of the launch says. The damage signals of the animation share the action. Who moves
// heads for the target, and ends where the server's launch notice says.
class State_Skill_Launch final : public State_Skill {
 public:
  static constexpr int TYPE = kv_FsmType::SKILL_LAUNCH;
  State_Skill_Launch() : State_Skill(TYPE) {}

  void headFor(Actor_CoreEntity& actor, kv_Point finalPos);

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override;

 private:
  std::uint32_t chooseAnimation(const Actor_CoreEntity& actor) const;  // UNKNOWN when the model has none
  void animate(Actor_CoreEntity& actor);
  void moveOn(Actor_CoreEntity& actor, double elapsed);

  bool m_isMoving = false, m_isAnimated = false, m_hasMover = false;
  kv_Vector3D m_destination;
  double m_seconds = 0, m_secondsToGo = 0;
};

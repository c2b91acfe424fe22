#pragma once

#include "vserver/states/state_base.h"

struct vs_AttackSetInfo final : vs_StateSetInfo {
  explicit vs_AttackSetInfo(std::uint32_t uid) : targetUid(uid) {}

  const std::uint32_t targetUid;
};

// Swings at the lock-on target for as long as that lives, and goes after it when it is out of range. A swing deals its
// damage as it begins. It can be broken off, but the next one comes no sooner for that.
// One who is stunned, thrown or held keeps the order and waits: a client does not give it again by itself.
class vs_State_Attack final : public vs_State_Base {
 public:
  vs_State_Attack() : vs_State_Base(StateType::ATTACK) {}

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override { breakOff(actorOf(entity)); }
  bool OnMessage(fsm_IEntity& entity, const fsm_Message& message) override;
  bool IsValidState(vs_ActorEntity&) override { return !m_isCancelled; }

 private:
  void swing(vs_ActorEntity& actor, vs_ActorEntity& target, std::int64_t now);
  void breakOff(vs_ActorEntity& actor);

  std::int64_t m_swingEnd = 0;  // on the game clock
  bool m_isCancelled = false;
};

#pragma once

#include "base/time/time_helper.h"
#include "vserver/states/chase_registry.h"
#include "vserver/states/state_base.h"

struct vs_ChaseSetInfo final : vs_StateSetInfo {
  explicit vs_ChaseSetInfo(std::uint32_t target) : m_eReason(vs_ChaseRegistry::TO_ATTACK), m_uidTarget(target) {}
  vs_ChaseSetInfo(std::uint32_t target, int skillCid, bool isByAI, bool changesLockOn)
      : m_eReason(vs_ChaseRegistry::TO_CAST),
        m_uidTarget(target),
        m_Data(skillCid),
        m_isAISkill(isByAI),
        m_isChangeLockOn(changesLockOn) {}

  bool isForSkill() const { return m_eReason == vs_ChaseRegistry::TO_CAST; }

  const int m_eReason;
  const std::uint32_t m_uidTarget;
  const int m_Data = 0;  // the skill
  const bool m_isAISkill = false, m_isChangeLockOn = false;
  bool isOver = false;  // it has been cancelled, or has led to what it was for
};

// Walks to where an attack or a skill can reach the lock-on target, follows it as it moves, and gives that order again
// on arrival. A chase for a skill that does not lead to a cast ends in one notice that the skill is cancelled.
class vs_State_Chase final : public vs_State_Base {
 public:
  static constexpr int LIMIT_TIME = 30000;     // ms of the game clock
  static constexpr int CHECK_DISTANCE = 2500;  // squared: so far the target may move before the way is planned anew

  vs_State_Chase() : vs_State_Base(StateType::CHASE) {}

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override;
  int Interrupt(fsm_IEntity& entity, int newStateType) override;
  int PendinggInterrupt(fsm_IEntity& entity, int newStateType, kv_IBase* data) override;
  void PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) override;
  bool IsValidState(vs_ActorEntity& actor) override;

  const vs_ChaseSetInfo* ChaseSetInfo() const { return m_chase.get(); }
  bool TryChasing(vs_ActorEntity& actor, const vs_ActorEntity* target);  // after false it walks on as before

 private:
  static constexpr int REPLANNING_MS = 2000;  // on a searched path

  bool walk(vs_ActorEntity& actor, double& elapsed);
  bool giveUp(vs_ActorEntity& actor, int errorCode = 0);
  std::optional<kv_Vector3D> placeAt(const vs_ActorEntity& actor, const vs_ActorEntity& target) const;
  bool reachesFrom(const kv_Vector3D& place, const vs_ActorEntity& actor, const vs_ActorEntity& target) const;
  bool IsChangeTargetPos(const vs_ActorEntity* target) const;
  bool IsIn_Range(const vs_ActorEntity& actor) const;
  void OnReached(vs_ActorEntity& actor);

  kv_Ref<vs_ChaseSetInfo> m_chase;
  kv_Vector3D m_place, m_lastTargetPos;
  kv_Cycle m_replanning{REPLANNING_MS, true};
  bool m_hasWalked = false;
};

#pragma once

#include <cstdint>
#include <vector>

#include "base/maths/geometry.h"

class vs_ActorEntity;
struct kv_SkillInfoType;

enum : int { E_SKILL_NONE, E_SKILL_CASTING_TIME, E_SKILL_LAUNCH, E_SKILL_RUN_TIME };

// One state of a time line. Times are in ms.
struct vs_SkillStateElement {
  static constexpr int FULL_WEIGHT = 100;

  void AddSignal(int word) { m_vecSignal.push_back(word); }
  void AddSignalEx(int signal, int option);
  void AddAffectWeight(int weight) { m_nAffectWeight += weight; }

  int m_eType = E_SKILL_NONE;
  int m_nDuration = 0;
  int m_nAffectWeight = FULL_WEIGHT;
  int m_nElapsedTime = 0, m_nCasterPhysicsDistance = 0;  // how long a moving caster has gone, and how far it goes now
  int m_nGatherLeft = 0, m_nGatherRight = 0;             // the same stretch, measured from its start
  kv_Vector3D m_vCasterPos, m_vAffectCenterPos;
  bool m_bGathering = false, m_bImpactSignal = false;
  std::vector<int> m_vecSignal;  // time records name no signals, so a time line leaves this empty
};

// One launch of a time line.
struct TickElement {
  int m_nIndex = 0;
  int m_nTick = 0;  // ms since the casting ended
  int m_nWeight = 0;
  bool m_bImpact = false;
  int m_nParam = 0;  // ms until the next state
};

// The course of one use of a skill: the casting, the launch for as long as the caster's model takes, and the end
// (E_SKILL_RUN_TIME). A standing caster launches once, and the client spreads that over the hits of its animation. A
// moving one launches again and again on its way to the target's edge. States are made as they come.
class vs_SkillTimeLine {
 public:
  enum : int { OVER = -1, SAME_STATE, NEW_STATE };

  void Clear() { *this = {}; }
  // From where the caster stands. Without a target it does not move.
  void Load(const kv_SkillInfoType& skill, const vs_ActorEntity& caster, const vs_ActorEntity* target,
            const kv_Vector3D& guidePos);

  const kv_Vector3D& GetCasterStartPos() const { return m_start; }
  const kv_Vector3D& GetCasterFinalPos() const { return m_final; }
  void GetActionTimeline(std::vector<int>& times) const;  // replaces them with the launches, in ms from the begin

  void Update(std::int64_t elapsedMs) { m_timeInState += elapsedMs; }
  int MoveNextState();  // by one, however much time has passed
  void Done() { m_isDone = true; }

  int GetCurrentStateType() const { return m_current.m_eType; }
  bool IsCurrentStateGathering() const { return m_current.m_bGathering; }
  bool IsCurrentStateImpactSignal() const { return m_current.m_bImpactSignal; }
  int GetCurrentStateAffectWeight() const { return m_current.m_nAffectWeight; }
  const kv_Vector3D& GetCurrentStateAffectCenterPos() const { return m_current.m_vAffectCenterPos; }
  const kv_Vector3D& GetCurrentStateCasterPos() const { return m_current.m_vCasterPos; }

 private:
  TickElement tick(int index) const;
  vs_SkillStateElement launchAt(const TickElement& tick) const;

  const kv_SkillInfoType* m_skill = nullptr;
  kv_Vector3D m_start, m_final, m_guide;
  int m_castingMs = 0, m_launchMs = 0, m_launches = 0;

  vs_SkillStateElement m_current;
  int m_launched = 0;
  std::int64_t m_timeInState = 0;
  bool m_isDone = false;
};

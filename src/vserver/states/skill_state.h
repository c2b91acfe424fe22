#pragma once

#include "vserver/skills/skill_time_line.h"
#include "vserver/skills/skill_worker.h"
#include "vserver/states/state_base.h"

class vs_SkillStateSetInfo;

// One use of an active skill, on the game clock. It is asked for with a vs_SkillStateSetInfo. A use that has begun ends
// with one notice; a user whose use never begins gets a refusal, since its client waits for either.
class vs_State_Skill final : public vs_State_Base {
 public:
  vs_State_Skill();
  void dispose() override;

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override;
  void PendingLeave(fsm_IEntity& entity, int code, kv_IBase* data) override;
  bool OnMessage(fsm_IEntity& entity, const fsm_Message& message) override;
  bool IsValidState(vs_ActorEntity& actor) override;

  bool IsRunningSkill(int skillCid) const;

 private:
  ~vs_State_Skill() override;

  bool begin(vs_ActorEntity& actor, vs_SkillStateSetInfo& use);
  void announce(vs_ActorEntity& actor, vs_SkillStateSetInfo& use);
  void aimAt(vs_ActorEntity& actor, vs_ActorEntity& target);
  bool advance(vs_ActorEntity& actor, std::int64_t elapsedMs);

  const kv_SkillInfoType* m_skill = nullptr;
  kv_Ref<vs_SkillStateSetInfo> m_use;
  vs_SkillTimeLine m_timeLine;
  vs_SkillStateWorker m_worker;
  std::int64_t m_latestTick = 0;
  std::uint32_t m_lastLockOn = 0;  // from before the latest skill that had a target
  bool m_isCancelled = false, m_isAnnounced = false;
};

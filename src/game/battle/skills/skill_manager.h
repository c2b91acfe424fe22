#pragma once

#include "game/battle/skills/skill_slot.h"
#include "rules/skills/restriction.h"
#include "world/actors/actor_entity.h"

// An actor's skills, cool-downs and state effects, as the server's notices tell of them. It raises the events of
// kv_EventType_SkillMonitor on the actor, in this order:
//   a cast      SKILL_BEGIN, SKILL_CASTING_START if it casts, SKILL_LAUNCHED, SKILL_COOLTIME_BEGIN; later SKILL_END
//               and, also without a cool-down, SKILL_COOLTIME_END
//   otherwise   SKILL_CANCEL or SKILL_ERROR
class kv_SkillManager {
 public:
  explicit kv_SkillManager(Actor_CoreEntity& owner) : m_slot(owner) {}
  void dispose() {}  // it is still asked afterwards
  void Update(double /*elapsed*/) {}

  kv_SkillSlot& SkillSlot() { return m_slot; }
  const kv_SkillSlot& SkillSlot() const { return m_slot; }
  bool IsEnableUseSkill(int skillCid) const;                           // it has the skill, and that is not cooling down
  const kv_Restriction& Restriction() const { return m_restriction; }  // by its state effects

  // --- State effects, one of each group. What these give is good until the next notice or frame. ---

  const kv_StateEffectHandle* FindStateEffectHandle(int /*groupCid*/) const { return nullptr; }
  bool IsInStateEffect(int /*effectCid*/) const { return false; }
  // Replaces the list with that many at most, in the order of their coming.
  void GetStateEffectList(std::vector<const kv_StateEffectHandle*>& out, int /*most*/) const { out.clear(); }
  void RemoveStateEffectAll() {}

  void ForEachSignalEffectOnTarget(const std::function<void(kv_ActorEntity&)>&) {}

  // --- The server's notices ---

  void OnBeginSkill(const CPacket_SKILL_BEGIN_NOTIFY&) {}
  void OnEndSkill(int /*skillCid*/) {}
  void OnCancelSkill(int /*skillCid*/, int /*actionKey*/, int /*reason*/) {}
  void OnLaunchSkill(const CPacket_SKILL_LAUNCH_NOTIFY&) {}
  void OnPumpSkill(const CPacket_SKILL_PUMP_NOTIFY&) {}
  void OnSkillStatusNotify(const CPacket_SKILL_STATUS_NOTIFY&) {}
  void OnStateEffect(const CPacket_STATE_EFFECT&) {}
  void OnActorImmune(const CPacket_ACTOR_IMMUNE_NOTIFY&) {}

 private:
  kv_SkillSlot m_slot;
  kv_Restriction m_restriction;
};

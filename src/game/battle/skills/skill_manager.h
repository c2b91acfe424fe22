#pragma once

#include "game/battle/actors/skill_records.h"
#include "world/actors/actor_entity.h"

class Actor_CoreEntity;

// The skills that an actor has.
class kv_SkillSlot {
 public:
  void ActivateSkill(int /*level*/) {}
  void ActivateFellowSwitchingSkill() {}
  kv_SkillData* GetSkill(int /*skillCid*/) const { return nullptr; }
  bool IsPreemptiveDash(int /*skillCid*/) const { return false; }
};

// An actor's skills, cool-downs and state effects. It hears the server's notices about them. So far it keeps nothing.
class kv_SkillManager {
 public:
  explicit kv_SkillManager(Actor_CoreEntity& /*owner*/) {}
  void dispose() {}  // it is still asked afterwards
  void Update(double /*elapsed*/) {}

  kv_SkillSlot& SkillSlot() { return m_slot; }
  bool IsEnableUseSkill(int /*skillCid*/) const { return false; }

  const kv_StateEffectHandle* FindStateEffectHandle(int /*groupCid*/) const { return nullptr; }
  bool IsInStateEffect(int /*effectCid*/) const { return false; }
  // Fills the list with the first of them, up to so many. They are good until the next notice or update.
  void GetStateEffectList(std::vector<const kv_StateEffectHandle*>& list, int /*max*/) const { list.clear(); }
  void RemoveStateEffectAll() {}
  void ForEachSignalEffectOnTarget(const std::function<void(kv_ActorEntity&)>&) {}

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
};

#pragma once

#include "game/actors/skills/skill_slot.h"
#include "game/actors/skills/state_effect_list.h"
#include "world/actors/actor_entity.h"

struct CNotifySkillAffectTarget;

// An actor's skills, cool-downs and state effects, as the server's notices tell of them. It raises the events of
// kv_EventType_SkillMonitor on the actor, in this order:
//   a cast      SKILL_BEGIN, SKILL_CASTING_START if it casts, SKILL_LAUNCHED, SKILL_COOLTIME_BEGIN; later SKILL_END
//               and, also without a cool-down, SKILL_COOLTIME_END
//   otherwise   SKILL_CANCEL or SKILL_ERROR
class kv_SkillManager {
 public:
  explicit kv_SkillManager(Actor_CoreEntity& owner);
  void dispose();  // it is still asked afterwards
  void Update(double elapsed);

  kv_SkillSlot& SkillSlot() { return m_slot; }
  const kv_SkillSlot& SkillSlot() const { return m_slot; }
  bool IsEnableUseSkill(int skillCid) const;  // it has the skill, and that is not cooling down
  const kv_Restriction& Restriction() const { return m_effects.restriction(); }  // by its state effects

  // --- The player's own request: its answer gets no force flag if it comes straight away. ---

  void noteRequest(int skillCid);
  bool isRequestUnderWay() const;
  void forgetRequest() { m_requestedCid = 0; }  // it was refused, or a chase begins
  void raiseError(int skillCid);

  // --- State effects, one of each group. What these give is good until the next notice or frame. ---

  const kv_StateEffectHandle* FindStateEffectHandle(int groupCid) const { return m_effects.find(groupCid); }
  bool IsInStateEffect(int effectCid) const { return m_effects.has(effectCid); }
  // Replaces the list with that many at most, in the order of their coming.
  void GetStateEffectList(std::vector<const kv_StateEffectHandle*>& out, int most) const { m_effects.list(out, most); }
  void RemoveStateEffectAll() { m_effects.removeAll(); }

  // Those whom its last launch has reached.
  void ForEachSignalEffectOnTarget(const std::function<void(kv_ActorEntity&)>& visit) const;

  // --- The server's notices ---

  void OnBeginSkill(const CPacket_SKILL_BEGIN_NOTIFY& notice);
  void OnEndSkill(int skillCid);
  void OnCancelSkill(int skillCid, int actionKey, int reason);
  void OnLaunchSkill(const CPacket_SKILL_LAUNCH_NOTIFY& notice);
  void OnPumpSkill(const CPacket_SKILL_PUMP_NOTIFY& notice);
  void OnSkillStatusNotify(const CPacket_SKILL_STATUS_NOTIFY& notice);
  void OnStateEffect(const CPacket_STATE_EFFECT& notice);
  void OnActorImmune(const CPacket_ACTOR_IMMUNE_NOTIFY& notice);

  bool isCancelled(int skillCid, int actionKey) const;  // by the last cancel notice
  bool hasLaunched(int actionKey) const;                // by the last launch notice

 private:
  void beginCoolDown(int skillCid, int ms, bool isForced);
  void beginStates(const CPacket_SKILL_BEGIN_NOTIFY& notice);
  void launch(int skillCid, int actionKey, std::span<const CNotifySkillAffectTarget> targets, bool isShownHere);

  Actor_CoreEntity& m_owner;
  kv_SkillSlot m_slot;
  StateEffectList m_effects;
  std::vector<std::uint32_t, kv_Blocks::Allocator<std::uint32_t>> m_reached;

  int m_requestedCid = 0;
  std::int64_t m_requestTick = 0, m_updateTick = 0;
  int m_cancelledCid = 0, m_cancelledKey = 0, m_launchedKey = 0;
  int m_statelessKey = 0;  // of a use that began without a time line
};

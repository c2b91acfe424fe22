#pragma once

#include <climits>
#include <optional>

#include "protocol/records/battle_records.h"
#include "vserver/skills/effects/state_effect.h"

// One state effect that lies on an actor: whose it is, since when and for how long. Durations are in seconds, ticks in
// ms of the game clock.
class vs_StateEffectHandle final : public kv_IBase, public kv_Blocks::Pooled {
 public:
  enum : int { NORMAL, PASSIVE_SELF, PASSIVE_AURA };
  static constexpr int FOR_EVER = INT_MAX;

  // The effect must have state-effect data.
  vs_StateEffectHandle(kv_Ref<vs_StateEffect> effect, std::uint32_t uidCaster, std::int64_t startTick, bool isPeriodic,
                       int type);
  void dispose() override;

  // --- Its effect ---

  bool hasEffect() const { return bool(m_pEffect); }
  vs_StateEffect& GetEffect() const { return *m_pEffect; }
  kv_SkillEffectParam& GetEffectParam() { return m_pEffectParam; }  // with the key of its last change
  const vs_StateEffectData& data() const { return *m_pEffectParam.pStateEffectData; }
  int groupCid() const;
  unsigned GetStack() const;
  bool IsEqual(const vs_StateEffectHandle& other) const;
  void SetEffect(const kv_SkillEffectParam& param, kv_Ref<vs_StateEffect> effect, std::uint32_t uidCaster);

  void OnStateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, bool isEnd);
  void OnInstantEffect(vs_ActorEntity* caster, vs_ActorEntity& target);

  bool IsSelfPassive() const { return m_eType == PASSIVE_SELF; }
  bool IsAuraPassive() const { return m_eType == PASSIVE_AURA; }
  bool IsPeriodic() const { return m_bIsPeriodic; }
  bool IsOverlap() const { return m_bIsOverlap; }  // another has been merged into it
  void EnableOverlap() { m_bIsOverlap = true; }
  std::uint32_t GetCasterUID() const { return m_uidCaster; }
  void SetCasterUID(std::uint32_t uid) { m_uidCaster = uid; }

  // The carrier's own passive effect as it was before that of another owner was merged into it.
  const std::optional<kv_SkillEffectParam>& covered() const { return m_covered; }

  // --- Its time ---

  int GetDuration() const { return IsSelfPassive() ? FOR_EVER : m_unDuration; }
  std::int64_t GetDurationMS() const { return IsSelfPassive() ? FOR_EVER : std::int64_t(m_unDuration) * 1000; }
  int GetRemainTime(std::int64_t now) const { return int(GetDuration() - (now - m_uStartTick) / 1000); }
  void SetDuration(std::uint32_t seconds);  // by the stack-duration rule of its group
  bool hasRunOut(std::int64_t now) const;
  bool isTickDue(std::int64_t now) const;

  std::int64_t GetStartTick() const { return m_uStartTick; }
  void ResetStartTick();
  std::int64_t GetPeriodicLastTick() const { return m_uPeriodicLastTick; }
  void SetPeriodicLastTick(std::int64_t tick) { m_uPeriodicLastTick = tick; }

  // --- Its notices, which are counted since its last change ---

  CStateEffectInfo describe(std::int64_t now) const;  // all but the flush flag
  int GetCallIndex() const { return m_unCallIndex; }
  void ResetCallIndex() { m_unCallIndex = 0; }
  void IncrementalCallIndex() { ++m_unCallIndex; }

 private:
  kv_SkillEffectParam m_pEffectParam;
  kv_Ref<vs_StateEffect> m_pEffect;
  std::optional<kv_SkillEffectParam> m_covered;
  std::uint32_t m_uidCaster;
  std::int64_t m_uStartTick, m_uPeriodicLastTick;
  const int m_eType;
  const bool m_bIsPeriodic;
  bool m_bIsOverlap = false;
  int m_unDuration;
  int m_unCallIndex = 0;
};

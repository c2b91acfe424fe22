#pragma once

#include <cstdint>
#include <utility>

#include "objects/ref.h"

struct kv_SkillInfoType;
struct kv_StateEffectGroupInfoType;
struct kv_StateEffectInfoType;

// What an actor's skill manager keeps of its state effects and skills, and the HUD reads. Ticks are milliseconds of the
// game clock.

// A state effect by its two rows.
class kv_StateEffect {
 public:
  kv_StateEffect(const kv_StateEffectInfoType& info, const kv_StateEffectGroupInfoType& group)
      : m_info(&info), m_group(&group) {}

  const kv_StateEffectInfoType& Info() const { return *m_info; }
  const kv_StateEffectGroupInfoType& GetStateEffectGroup() const { return *m_group; }
  std::uint32_t GetDuration() const;  // seconds

 private:
  const kv_StateEffectInfoType* m_info;
  const kv_StateEffectGroupInfoType* m_group;
};

// A state effect that lies on an actor.
class kv_StateEffectHandle {
 public:
  kv_StateEffectHandle(kv_StateEffect effect, std::uint32_t casterUid, std::int64_t startTick, bool isPeriodic);

  const kv_StateEffect& GetEffect() const { return m_pEffect; }
  void SetEffect(kv_StateEffect effect) { m_pEffect = effect; }
  std::uint32_t GetCasterUID() const { return m_uidCaster; }
  void SetCasterUID(std::uint32_t uid) { m_uidCaster = uid; }
  bool IsPeriodic() const { return m_bIsPeriodic; }

  int GetStack() const { return m_nStack; }
  void SetStack(int stack) { m_nStack = stack; }
  void ResetStack(int stack) { m_nStack = stack; }

  std::int64_t GetStartTick() const { return m_uStartTick; }
  void SetStartTick(std::int64_t tick) { m_uStartTick = tick; }
  void ResetStartTick();  // to now
  // To sort by: one of two that begin together is always the first.
  std::pair<std::int64_t, int> beginning() const;
  std::uint32_t GetDurationSec() const { return m_uDuration; }
  void ResetDuration(std::uint32_t seconds) { m_uDuration = seconds; }
  void AddDuration(std::uint32_t seconds);
  std::int64_t GetRemainDuration() const;  // ms, never negative

 private:
  kv_StateEffect m_pEffect;
  std::uint32_t m_uidCaster;
  std::int64_t m_uStartTick;
  std::uint32_t m_uDuration;
  int m_nStack = 0;
  bool m_bIsPeriodic;
};

struct kv_ESkillState {
  enum : std::uint32_t {
    NET_END = 32,    // the server has ended the use
    CANCELLED = 64,  // only with NET_END
    STATE_END = 256  // the actor has played it
  };
  static constexpr bool IS_IN_STATE(std::uint32_t bits, std::uint32_t state) { return (state & bits) == bits; }
};

// One skill of an actor, with its cool-down and its last use.
class kv_SkillData final : public kv_IBase {
 public:
  kv_SkillData(const kv_SkillInfoType& info, bool isAICanUse);
  void dispose() override;

  int skillCID() const { return mSkillCID; }
  const kv_SkillInfoType* GetSkillInfo() const { return m_info; }  // null once it is disposed
  bool IsAICanUse() const { return m_bIsAICanUse; }
  int vitalType() const { return m_vitalType; }  // 0 before its first use

  int actionKey() const { return mActionKey; }  // both are 0 between uses
  std::int64_t startTick() const { return mStartTick; }
  void BeginSkill(int actionKey, std::int64_t startTick);  // the state's bits stay
  void ResetStartTick();                                   // to now
  void SetNetResEnd(bool isCancelled);
  void SetStateEnd() { mSkillState |= kv_ESkillState::STATE_END; }

  int Update(int elapsedMs);  // -1 once the server ended its use more than ten seconds ago, else 1

  int mRemainCoolTime = 0;        // ms
  std::uint32_t mSkillState = 0;  // of kv_ESkillState

 private:
  const kv_SkillInfoType* m_info;
  const int mSkillCID;
  const bool m_bIsAICanUse;
  int m_vitalType = 0;
  int mActionKey = 0;
  std::int64_t mStartTick = 0, mTimeElapsed = 0;
};

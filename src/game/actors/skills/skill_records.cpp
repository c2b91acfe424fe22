/*
 * Does the time-keeping of state effects and skill uses, turning seconds from the tables into
 * ticks of the game clock and telling when an ended use may be dropped.
 */
#include "game/actors/skills/skill_records.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/tables/combat/state_effect_tables.h"

std::uint32_t kv_StateEffect::GetDuration() const { return std::uint32_t(std::max(m_info->m_nDuration, 0)); }

kv_StateEffectHandle::kv_StateEffectHandle(kv_StateEffect effect, std::uint32_t casterUid, std::int64_t startTick,
                                           bool isPeriodic)
    : m_pEffect(effect),
      m_uidCaster(casterUid),
      m_uStartTick(startTick),
      m_uDuration(effect.GetDuration()),
      m_bIsPeriodic(isPeriodic) {}

std::pair<std::int64_t, int> kv_StateEffectHandle::beginning() const {
  return {m_uStartTick, m_pEffect.GetStateEffectGroup().m_cidKey};
}

void kv_StateEffectHandle::ResetStartTick() { m_uStartTick = qd_TimeHelper::GetTickCount(); }

void kv_StateEffectHandle::AddDuration(std::uint32_t seconds) {
  // Stops at the largest value instead of wrapping: 4294967290 plus 10 adds only 5.
  m_uDuration += std::min(seconds, UINT32_MAX - m_uDuration);
}

std::int64_t kv_StateEffectHandle::GetRemainDuration() const {
  // Widened before it is multiplied, since 5,000,000 seconds are 5,000,000,000 ms, more than 32
  // bits hold.
  const std::int64_t endTick = m_uStartTick + std::int64_t(m_uDuration) * 1000;
  return std::max<std::int64_t>(endTick - qd_TimeHelper::GetTickCount(), 0);
}

kv_SkillData::kv_SkillData(const kv_SkillInfoType& info, bool isAICanUse)
    : m_info(&info), mSkillCID(info.m_cidKey), m_bIsAICanUse(isAICanUse) {}

void kv_SkillData::dispose() {
  // The skill id outlives this, so the record can still be told by it; the table row cannot be
  // read any more.
  m_info = nullptr;
  mRemainCoolTime = 0;
  m_vitalType = kv_VitalType::DELETE;
  kv_IBase::dispose();
}

void kv_SkillData::BeginSkill(int actionKey, std::int64_t startTick) {
  mActionKey = actionKey;
  mStartTick = startTick;
  m_vitalType = kv_VitalType::CREATE;
}

void kv_SkillData::ResetStartTick() { mStartTick = qd_TimeHelper::GetTickCount(); }

void kv_SkillData::SetNetResEnd(bool isCancelled) {
  mActionKey = 0;
  // Setting the elapsed time to 0 starts the wait that Update() measures from here.
  mStartTick = mTimeElapsed = 0;
  mSkillState |= kv_ESkillState::NET_END;
  if (isCancelled) mSkillState |= kv_ESkillState::CANCELLED;
}

int kv_SkillData::Update(int elapsedMs) {
  constexpr int KEPT_AFTER_END = 10000;
  mTimeElapsed += elapsedMs;
  // At 10000 ms it still gives 1, at 10001 it gives -1. Without NET_END it stays 1 however long
  // the use lasts.
  return kv_ESkillState::IS_IN_STATE(kv_ESkillState::NET_END, mSkillState) && mTimeElapsed > KEPT_AFTER_END ? -1 : 1;
}

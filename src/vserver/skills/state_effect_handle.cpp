/*
 * Keeps an effect together with its parameter, caster and clock, and tells when it is due to tick
 * or to end. The data is read through the copied parameter and not through the effect, so it can
 * still be asked for after dispose has let the effect go. The start tick and the duration decide
 * the end, the last periodic tick decides the next one, and the caller passes in the present time
 * for both.
 */
#include "vserver/skills/state_effect_handle.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/tables/combat/state_effect_tables.h"
#include "rules/skills/effect_data.h"
#include "vserver/actors/tuning.h"
#include "vserver/skills/skill_manager.h"

namespace {

int secondsOf(std::int64_t seconds) { return int(std::min<std::int64_t>(seconds, vs_StateEffectHandle::FOR_EVER)); }

}  // namespace

// The order of the fields matters: the parameter is copied before the effect is moved from, and
// the duration needs both the parameter and the type. The last periodic tick begins at the start,
// so the first tick comes one full interval later.
vs_StateEffectHandle::vs_StateEffectHandle(kv_Ref<vs_StateEffect> effect, std::uint32_t uidCaster,
                                           std::int64_t startTick, bool isPeriodic, int type)
    : m_pEffectParam(effect->GetEffectParam()),
      m_pEffect(std::move(effect)),
      m_uidCaster(uidCaster),
      m_uStartTick(startTick),
      m_uPeriodicLastTick(startTick),
      m_eType(type),
      m_bIsPeriodic(isPeriodic),
      m_unDuration(IsAuraPassive() ? vs_SkillManager::SKILL_AURA_DURATION_SEC : secondsOf(data().GetDuration())) {}

void vs_StateEffectHandle::dispose() {
  m_pEffect = nullptr;
  kv_IBase::dispose();
}

int vs_StateEffectHandle::groupCid() const { return data().GetGroupInfo().m_cidKey; }
unsigned vs_StateEffectHandle::GetStack() const { return data().Level(); }

bool vs_StateEffectHandle::IsEqual(const vs_StateEffectHandle& other) const {
  return data().EffectCID() == other.data().EffectCID();
}

void vs_StateEffectHandle::SetEffect(const kv_SkillEffectParam& param, kv_Ref<vs_StateEffect> effect,
                                     std::uint32_t uidCaster) {
  // Kept only when the carrier's own passive gives way to another owner's. A second foreign one
  // finds a foreign effect here and leaves the kept parameter alone.
  if (IsSelfPassive() && m_pEffect->GetOwnerType() == vs_ESkillOwnerType::Self &&
      effect->GetOwnerType() != vs_ESkillOwnerType::Self)
    m_covered = m_pEffectParam;
  m_pEffectParam = param;
  m_pEffect = std::move(effect);
  m_uidCaster = uidCaster;
  // Comes last, because the rule and the duration are read from the new parameter.
  SetDuration(data().GetDuration());
}

// Both hold the effect and copy the parameter: what they set off may change or dispose the handle.

void vs_StateEffectHandle::OnStateEffect(vs_ActorEntity* caster, vs_ActorEntity& target, bool isEnd) {
  if (const auto effect = m_pEffect) effect->OnStateEffect(caster, target, kv_SkillEffectParam(m_pEffectParam), isEnd);
}

void vs_StateEffectHandle::OnInstantEffect(vs_ActorEntity* caster, vs_ActorEntity& target) {
  if (const auto effect = m_pEffect)
    effect->OnInstantEffect(caster, target, kv_SkillEffectParam(m_pEffectParam), true, false, true, 1);
}

void vs_StateEffectHandle::SetDuration(std::uint32_t seconds) {
  const int rule = data().GetGroupInfo().m_eStack_Duration_Type;
  if (IsAuraPassive()) {
    ResetStartTick();
  } else if (rule == StackDurationType::Restart) {
    ResetStartTick();
    m_unDuration = secondsOf(seconds);
  } else if (rule == StackDurationType::Add) {
    // The start stays, so the time left grows: 10 s with 4 s gone, plus 10 s, make 20 s with 16 s
    // left. The sum is made in 64 bits and then capped, so it cannot overflow.
    m_unDuration = secondsOf(std::int64_t(m_unDuration) + seconds);
  }
}

void vs_StateEffectHandle::ResetStartTick() { m_uStartTick = qd_TimeHelper::GetTickCount(); }

bool vs_StateEffectHandle::hasRunOut(std::int64_t now) const {
  return now - m_uStartTick >= GetDurationMS() + (IsAuraPassive() ? vs_Tuning::AURA_GRACE_MS : 0);
}

bool vs_StateEffectHandle::isTickDue(std::int64_t now) const {
  // Without the test for an interval above 0, a periodic effect with none would be due at every
  // call.
  return m_bIsPeriodic && data().GetInterval() > 0 && now - m_uPeriodicLastTick >= data().intervalMs();
}

CStateEffectInfo vs_StateEffectHandle::describe(std::int64_t now) const {
  return {.m_CasterUID = m_uidCaster,
          .m_StateEffectCID = data().EffectCID(),
          .m_nLevel = int(data().Level()),
          .m_nStack = int(GetStack()),
          .m_nDuration = GetDuration(),
          .m_nRemainTime = GetRemainTime(now),
          .m_nInterval = data().GetInterval(),
          .m_nActionKey = m_pEffectParam.GetActionKey(),
          .m_nCallIndex = m_unCallIndex};
}

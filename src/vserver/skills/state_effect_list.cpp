// The half of vs_SkillManager that begins, merges, ticks and ends the state effects on an actor. Whatever an effect
// does may come back here and add or clear others, so each walk is over a copy, and passes over the disposed.

#include <algorithm>

#include "base/time/time_helper.h"
#include "rules/skills/skill_data_manager.h"
#include "rules/skills/skill_kinds.h"
#include "vserver/actors/actor_entity.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/network/notices.h"
#include "vserver/skills/skill_manager.h"
#include "vserver/skills/state_effect_handle.h"
#include "vserver/virtual_server.h"

namespace {

// An effect that comes without a skill counts as a normal one.
int handleTypeOf(const kv_SkillInfoType* skill) {
  if (skill && qd_SkillHelper::IsSelfPassiveSkill(*skill)) return vs_StateEffectHandle::PASSIVE_SELF;
  if (skill && qd_SkillHelper::IsAuraPassiveSkill(*skill)) return vs_StateEffectHandle::PASSIVE_AURA;
  return vs_StateEffectHandle::NORMAL;
}

// What lies on the actor once the one has met the other; null when the present one stays as it is.
const vs_StateEffectData* merged(const vs_StateEffectData& present, const vs_StateEffectData& incoming) {
  const kv_StateEffectGroupInfoType& group = incoming.GetGroupInfo();
  // Without stacking a lower level changes nothing, while an equal or higher one takes the place
  // of the present.
  if (!group.m_Stack_Available) return incoming.Level() < present.Level() ? nullptr : &incoming;
  // Levels add up as far as the group allows: 3 and 2 under a limit of 4 make 4.
  const std::uint32_t level = std::min(present.Level() + incoming.Level(), group.m_nStack_Level_Limit);
  const vs_SkillDataManager* const all = vs_VirtualServer::INST().SkillDataManager();
  const vs_StateEffectData* const stacked = all ? all->FindStateEffectWithLevel(group.m_cidKey, level) : nullptr;
  // Where no data is found for the summed level, the incoming effect replaces the present one at
  // its own level.
  return stacked ? stacked : &incoming;
}

void attribute(vs_StateEffectHandle& handle, std::uint32_t uidCaster, int actionKey) {
  handle.SetCasterUID(uidCaster);
  handle.GetEffectParam().SetActionKey(actionKey);
}

}  // namespace

// --- Stats ---

void vs_SkillManager::onModifiersChanged(std::uint32_t changedBits, int reason, int actionKey) {
  // Changed bits pile up while changes are held, but only the last reason and action key are kept
  // for all of them.
  m_modifierChange = {m_modifierChange.bits | changedBits, reason, actionKey, true};
  if (!m_holdsStatChanges) settleStats();
}

// Where one effect takes the place of another the stats are not recomputed in between: a maximum that sinks for that
// moment would cost hit points.
void vs_SkillManager::asOneStatChange(auto change) {
  // Calls may be nested. An inner one finds the hold already set and leaves the settling to the
  // outermost.
  const bool wasHolding = std::exchange(m_holdsStatChanges, true);
  change();
  m_holdsStatChanges = wasHolding;
  if (!wasHolding) settleStats();
}

void vs_SkillManager::settleStats() {
  // The record is emptied before the events go out, so a change that an event sets off starts a
  // new record and is not lost or told twice.
  const ModifierChange change = std::exchange(m_modifierChange, {});
  if (!change.isDue) return;
  m_owner.status().recompute();
  for (int bit = 0; bit < kv_EBitMaskStats::MAX; ++bit)
    if (change.bits >> bit & 1) vs_EffectActivator::SetChangeEvent(m_owner, bit, change.reason, change.actionKey);
}

// --- Adding ---

void vs_SkillManager::AddStateEffect(vs_StateEffect* effect, std::uint32_t uidCaster) {
  const vs_StateEffectData* const data = effect ? effect->GetEffectParam().pStateEffectData : nullptr;
  if (!data || IsGone()) return;
  // An actor carries one handle for each effect group, so a second effect of the group is merged
  // instead of listed. The reference keeps the handle alive even if its own effect has it removed
  // before the notice is sent.
  kv_Ref<vs_StateEffectHandle> handle = handleOf(data->GetGroupInfo().m_cidKey);
  if (!handle) handle = attach(*effect, uidCaster);
  else if (!merge(*handle, *effect, uidCaster)) return;
  handle->ResetCallIndex();
  qdvs_NetworkHelper::BroadCastStateEffectSingle(m_owner.ID(), uidCaster, *handle, false, false,
                                                 qd_TimeHelper::GetTickCount());
}

kv_Ref<vs_StateEffectHandle> vs_SkillManager::attach(vs_StateEffect& effect, std::uint32_t uidCaster) {
  const kv_SkillEffectParam& param = effect.GetEffectParam();
  const kv_StateEffectGroupInfoType& group = param.pStateEffectData->GetGroupInfo();
  const auto handle = kv_Make<vs_StateEffectHandle>(&effect, uidCaster, qd_TimeHelper::GetTickCount(),
                                                    group.m_eState_Effect_Type == StateEffectType::Periodic,
                                                    handleTypeOf(param.pSkillInfo));
  // Listed and restricted before the effect begins, so that whatever the effect sets off already
  // finds this handle and can remove it in full.
  m_listStateEffect.push_back(handle);
  for (const auto& slot : group.m_vecRestriction) m_Restriction.AddOfSkill(slot.m_eRestriction);
  handle->OnStateEffect(casterOf(*handle), m_owner, false);
  return handle;
}

bool vs_SkillManager::merge(vs_StateEffectHandle& handle, vs_StateEffect& effect, std::uint32_t uidCaster) {
  // Marked even when the merge is then refused because the present effect is stronger.
  handle.EnableOverlap();
  kv_SkillEffectParam param = effect.GetEffectParam();
  param.pStateEffectData = merged(handle.data(), *param.pStateEffectData);
  if (!param.pStateEffectData) return false;
  // The old effect ends with its old parameter and caster before SetEffect replaces them, and the
  // new one begins after it. The caster is looked up twice because it may differ. The restrictions
  // stay, as both effects belong to one group.
  asOneStatChange([&] {
    handle.OnStateEffect(casterOf(handle), m_owner, true);
    handle.SetEffect(param, &effect, uidCaster);
    handle.OnStateEffect(casterOf(handle), m_owner, false);
  });
  return true;
}

// --- Time ---

void vs_SkillManager::_OnStateEffectTick(std::int64_t now) {
  const auto isDue = [&](const auto& handle) { return handle->hasRunOut(now) || handle->isTickDue(now); };
  // Spares the copy of the list when nothing is due.
  if (std::ranges::none_of(m_listStateEffect, isDue)) return;
  Handles runOut;
  for (const auto& handle : Handles(m_listStateEffect.rbegin(), m_listStateEffect.rend())) {
    // Asked again for each handle, because an effect earlier in this walk may have disposed it or
    // renewed its time.
    if (handle->IsGone() || !isDue(handle)) continue;
    attribute(*handle, m_owner.ID(), m_owner.GenMainKey());  // the clients time a tick as the carrier's own action
    // Running out goes before ticking: an effect of 10 s with an interval of 2 s ticks at 2, 4, 6
    // and 8 s, and at 10 s it only ends.
    if (handle->hasRunOut(now)) runOut.push_back(handle);
    else _OnInstantEffect(*handle, now);
  }
  _DeleteStateEffectList(std::move(runOut), true, now);
}

void vs_SkillManager::_OnInstantEffect(vs_StateEffectHandle& handle, std::int64_t now) {
  // Counts from the present time and not from when the tick was due, so delays are not made up: a
  // tick due at 2000 ms but handled at 2050 puts the next one, 2000 ms later, at 4050.
  handle.SetPeriodicLastTick(now);
  // Checked for each tick, since an earlier one in the same walk may have used up the hit points.
  // The clients are told of the tick even then.
  if (m_owner.Stats().GetInt(kv_EStatsBasic::HP) > 0) handle.OnInstantEffect(casterOf(handle), m_owner);
  qdvs_NetworkHelper::BroadCastStateEffectSingle(m_owner.ID(), m_owner.ID(), handle, false, true, now);
}

// --- Removing ---

void vs_SkillManager::_DeleteStateEffectList(Handles batch, bool isFlush, std::int64_t now) {
  // Only those that are still listed, and from here on nobody else finds them.
  std::erase_if(batch, [&](const auto& handle) { return std::erase(m_listStateEffect, handle) == 0; });
  if (batch.empty()) return;
  // All are off the list by now, so an effect that clears others while it ends cannot end one of
  // this batch a second time. The restrictions are released from the same group slots that attach
  // added.
  for (std::size_t i = batch.size(); i-- > 0;) {
    vs_StateEffectHandle& handle = *batch[i];
    for (const auto& slot : handle.data().GetGroupInfo().m_vecRestriction)
      m_Restriction.ReleaseOfSkill(slot.m_eRestriction);
    handle.OnStateEffect(casterOf(handle), m_owner, true);
  }
  std::vector<vs_StateEffectHandle*, kv_Blocks::Allocator<vs_StateEffectHandle*>> told;
  for (const auto& handle : batch) told.push_back(handle.get());
  qdvs_NetworkHelper::BroadCastStateEffectMulti(m_owner.ID(), told, true, isFlush, now);
  // Disposed only after the notice, which is made from these handles. The batch keeps them alive
  // until then.
  for (const auto& handle : batch) handle->dispose();
}

void vs_SkillManager::clearStateEffects(std::uint32_t uidCaster, int actionKey, auto takesCategory) {
  Handles batch;
  // The list itself can be walked here, because the loop only marks and collects; effects end
  // later, in _DeleteStateEffectList. Passives and auras stay, whatever categories are asked for.
  for (const auto& handle : m_listStateEffect) {
    const int category = handle->data().GetGroupInfo().m_eCategory;
    if (category == SkillStateCategoryType::Passive || category == SkillStateCategoryType::Aura) continue;
    if (!takesCategory(category)) continue;
    attribute(*handle, uidCaster, actionKey);
    batch.push_back(handle);
  }
  _DeleteStateEffectList(std::move(batch), false, qd_TimeHelper::GetTickCount());
}

void vs_SkillManager::ClearStateEffect_A(std::uint32_t uidCaster, int actionKey) {
  clearStateEffects(uidCaster, actionKey, [](int) { return true; });
}

void vs_SkillManager::ClearStateEffect_B(std::uint32_t uidCaster, int actionKey, int category1, int category2,
                                         int category3, int category4) {
  // A category may be given more than once, so a caller with fewer than four can repeat one.
  clearStateEffects(uidCaster, actionKey, [&](int category) {
    return category == category1 || category == category2 || category == category3 || category == category4;
  });
}

void vs_SkillManager::removeSelfPassives(int ownerType, int actionKey) {
  Handles batch;
  std::vector<kv_SkillEffectParam> uncovered;  // the actor's own, on which the leaving ones were stacked
  for (const auto& handle : Handles(m_listStateEffect.rbegin(), m_listStateEffect.rend())) {
    if (!handle->IsSelfPassive() || handle->GetEffect().GetOwnerType() != ownerType) continue;
    attribute(*handle, m_owner.ID(), actionKey);
    batch.push_back(handle);
    // The copy gets the new action key, while the handle's own record stays as it was.
    if (handle->covered()) uncovered.emplace_back(*handle->covered()).SetActionKey(actionKey);
  }
  // Deleting comes first: AddStateEffect would otherwise find the leaving handle of the same group
  // and merge into it. Held as one change, the stats never settle without both passives. If an own
  // level 1 had been stacked to 3, the 3 goes and the 1 comes back.
  asOneStatChange([&] {
    _DeleteStateEffectList(std::move(batch), false, qd_TimeHelper::GetTickCount());
    for (const auto& param : uncovered) AddStateEffect(vs_StateEffect::Factory(param, false).get(), m_owner.ID());
  });
}

// --- Questions ---

vs_StateEffectHandle* vs_SkillManager::handleOf(int groupCid) const {
  // Gives a bare pointer or null. Whoever runs effects while using it has to hold a reference, as
  // AddStateEffect does.
  for (const auto& handle : m_listStateEffect)
    if (handle->groupCid() == groupCid) return handle.get();
  return nullptr;
}

vs_ActorEntity* vs_SkillManager::casterOf(const vs_StateEffectHandle& handle) const {
  // The carrier itself is answered without a search.
  return handle.GetCasterUID() == m_owner.ID() ? &m_owner : vs_FindActor(handle.GetCasterUID());
}

unsigned vs_SkillManager::GetStateEffectStack(int groupCid) const {
  const vs_StateEffectHandle* const handle = handleOf(groupCid);
  // The stack is the level of the data in force, and 0 means that no effect of the group is
  // present.
  return handle ? handle->GetStack() : 0;
}

bool vs_SkillManager::IsExistStateEffect(int effectCid) const {
  // Looks for one exact effect, unlike handleOf, which takes any of the group.
  return std::ranges::any_of(m_listStateEffect,
                             [&](const auto& handle) { return handle->data().EffectCID() == effectCid; });
}

void vs_SkillManager::GetStateEffect_Sending(std::vector<CStateEffectInfo>& out) const {
  // Appends to what the caller already has in the vector and does not clear it.
  for (const auto& handle : m_listStateEffect) out.push_back(handle->describe(qd_TimeHelper::GetTickCount()));
}

/*
 * Keeps the state effects of one actor in step with the server's records. take() sorts a record
 * into end, tick or begin. begin() updates handle, restrictions and monitor at once, but leaves
 * the visuals to a battle event of the same action key, which calls show() and through it pose().
 * end() takes back whatever had been reached by then. Entries are found by group, so a new effect
 * of a known group replaces the old one in place.
 */
#include "game/actors/skills/state_effect_list.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/combat/skill_presentation_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "effect/effect_mgr.h"
#include "game/actors/actor_core_entity.h"
#include "game/actors/states/physical_state.h"
#include "model/action_key.h"
#include "player/monitors.h"
#include "player/user_db.h"
#include "protocol/records/battle_records.h"
#include "world/action_events/battle_event_helper.h"

namespace {

// The member pointer lets one function serve begin, tick and end. Without a user database the
// notice is dropped.
void tell(auto what, const kv_StateEffectHandle& handle, const Actor_CoreEntity& owner) {
  if (kv_UserDB::exists())
    (kv_UserDB::StateEffectMonitor().*what)(handle.GetCasterUID(), owner.ID(), handle.GetEffect().Info().m_cidKey);
}

// The server counts in whole seconds, and what remains may be less than the effect's own duration.
void setTimes(kv_StateEffectHandle& handle, const CStateEffectInfo& info) {
  // With a duration of 10 and 4 remaining, the start is set 6000 ticks back. With 3 and 5 the
  // larger value wins, so the duration becomes 5 and the start is now, not in the future.
  const int duration = std::max(info.m_nDuration, info.m_nRemainTime);
  handle.ResetDuration(std::uint32_t(duration));
  handle.SetStartTick(qd_TimeHelper::GetTickCount() - (std::int64_t(duration) - info.m_nRemainTime) * 1000);
}

}  // namespace

int StateEffectList::Entry::groupCid() const { return handle.GetEffect().GetStateEffectGroup().m_cidKey; }

StateEffectList::Entries::iterator StateEffectList::entryOf(int groupCid) {
  return std::ranges::find(m_entries, groupCid, &Entry::groupCid);
}

void StateEffectList::take(const CStateEffectInfo& info) {
  const auto* const row = kv_DataFactory::StateEffect().Get(info.m_StateEffectCID);
  const auto* const group = row ? kv_DataFactory::StateEffectGroup().Get(row->m_cidGroup) : nullptr;
  if (!group) return;
  const auto known = entryOf(group->m_cidKey);
  // The end is tested before the flush flag and before IsAlive(), so a dead actor still loses its
  // effects. An end for a group that is not on the list does nothing.
  if (info.m_nRemainTime <= 0) {
    if (known != m_entries.end()) end(known);
  } else if (info.m_bIsFlush && known != m_entries.end()) {
    // A tick leaves times, stack and caster of the entry as they are. A flush for an unknown group
    // does not come here but begins the effect, if the actor lives.
    tell(&kv_StateEffectMonitor::OnPeriodicEffect, known->handle, m_owner);
    m_owner.onChangedHP_StateEffect(info.m_StateEffectCID);
  } else if (m_owner.IsAlive()) {
    begin(info, {*row, *group});
  }
}

void StateEffectList::begin(const CStateEffectInfo& info, kv_StateEffect effect) {
  const kv_StateEffectGroupInfoType& group = effect.GetStateEffectGroup();
  auto entry = entryOf(group.m_cidKey);
  if (entry == m_entries.end()) {
    const bool isPeriodic = group.m_eState_Effect_Type == StateEffectType::Periodic;
    // Restrictions are added just for a new entry, because end() releases them once per entry. A
    // renewal that added them again would upset that pairing.
    entry = m_entries.insert(m_entries.end(), Entry{{effect, info.m_CasterUID, 0, isPeriodic}});
    for (const auto& slot : group.m_vecRestriction) m_restriction.AddOfSkill(slot.m_eRestriction);
  }
  entry->handle.SetEffect(effect);
  entry->handle.SetCasterUID(info.m_CasterUID);
  entry->handle.SetStack(info.m_nStack);
  setTimes(entry->handle, info);
  tell(&kv_StateEffectMonitor::OnStateEffectBegin, entry->handle, m_owner);

  // The event carries the group, not the entry: by the time it plays, the effect may have ended or
  // been renewed. show() looks it up again and does nothing if it is gone.
  kv_BattleEventHelper::AddEvent(nullptr, info.m_CasterUID, info.m_nActionKey, m_owner.ID(), kv_ActionPriority::DISPLAY,
                                 true, {&m_owner, [this, groupCid = int(group.m_cidKey)] {
                                          show(groupCid);
                                          return kv_ActionEventReturn::PROGRESSED;
                                        }});
  Actor_CoreEntity::endUnlessPlayed(info.m_CasterUID, info.m_nActionKey);
}

void StateEffectList::end(Entries::iterator entry) {
  Entries ended;
  // Moves the node to a local list. It can no longer be found from here on, yet the iterator and
  // the handle stay valid until the function returns.
  ended.splice(ended.end(), m_entries, entry);
  for (const auto& slot : entry->handle.GetEffect().GetStateEffectGroup().m_vecRestriction)
    m_restriction.ReleaseOfSkill(slot.m_eRestriction);
  if (kv_EffectMgr::INST)
    for (const int id : entry->shown) kv_EffectMgr::INST->Stop(id);
  auto* const physical = State_Actor::of<State_Physical_StateEffect>(m_owner);
  // Several entries can be marked as posing while one animation plays. Ending one of them stops
  // that animation, and the earliest remaining one takes over. The ended entry cannot be picked,
  // since it has left the list.
  if (entry->isPosing && physical) {
    physical->stopPlaying();
    const auto other = std::ranges::find(m_entries, true, &Entry::isPosing);
    if (other != m_entries.end()) pose(*other);  // it is still dazed, though no longer frozen
  }
  tell(&kv_StateEffectMonitor::OnStateEffectEnd, entry->handle, m_owner);
}

// Unlike dispose(), this releases restrictions, stops the visuals and tells the monitor. The loop
// finishes because end() takes its entry off the list.
void StateEffectList::removeAll() {
  while (!m_entries.empty()) end(m_entries.begin());
}

void StateEffectList::replace(std::span<const CStateEffectInfo> all) {
  // Groups are compared, not effects: an entry stays if another effect of its group is listed with
  // time left, and take() then renews it in place.
  const auto isListed = [&](const Entry& entry) {
    return std::ranges::any_of(all, [&](const CStateEffectInfo& info) {
      const auto* const row = kv_DataFactory::StateEffect().Get(info.m_StateEffectCID);
      return row && row->m_cidGroup == entry.groupCid() && info.m_nRemainTime > 0;
    });
  };
  // The iterator moves on before end() destroys the node; other iterators of a std::list stay
  // valid.
  for (auto entry = m_entries.begin(); entry != m_entries.end();)
    if (const auto present = entry++; !isListed(*present)) end(present);
  for (const CStateEffectInfo& info : all) take(info);
}

// --- What is seen ---

void StateEffectList::show(int groupCid) {
  const auto entry = entryOf(groupCid);
  const auto* const row = kv_DataFactory::VstateEffectGroupInfo().Get(groupCid);
  if (entry == m_entries.end() || !row) return;
  pose(*entry);
  const auto isSeen = [](int id) { return kv_EffectMgr::INST->IsExist(id); };  // a portal stops them
  // The null test must stand first, as isSeen uses the manager unchecked. If one of the effects
  // still exists, a renewal starts none anew; otherwise the old ids are dropped and the whole set
  // is played again.
  if (!kv_EffectMgr::INST || std::ranges::any_of(entry->shown, isSeen)) return;
  entry->shown.clear();
  for (const kv_VStateEffectVeff& shown : row->m_vecStateEffect_Veff)
    if (shown.m_nResourceKey > 0)
      entry->shown.push_back(
          kv_EffectMgr::INST->PlayFromKey(&m_owner, shown.m_nResourceKey, DepthType::front, {.repeat = true}));
}

// The first animation that the model has, again when the effect has been renewed. One that does not repeat is that of a
// push, which the slide shows.
void StateEffectList::pose(Entry& entry) {
  auto* const physical = State_Actor::of<State_Physical_StateEffect>(m_owner);
  if (!physical) return;
  // The row is read without a null test. show() has checked it before it calls, and end() calls
  // just for entries that an earlier pose() marked.
  for (const auto& animation : kv_DataFactory::VstateEffectGroupInfo().Get(entry.groupCid())->m_vecStateAnimation) {
    const std::uint32_t type = kv_FsmType::AnimationStringToType(animation.m_AnimationRes);
    if (!animation.m_Repeat || type == kv_FsmType::UNKNOWN) continue;
    entry.isPosing = true;
    return physical->play(m_owner, type, double(entry.handle.GetRemainDuration()) / 1000);
  }
}

// --- Questions ---

const kv_StateEffectHandle* StateEffectList::find(int groupCid) const {
  // The pointer holds until the entry is ended or disposed of; a renewal changes the handle behind
  // it.
  const auto entry = std::ranges::find(m_entries, groupCid, &Entry::groupCid);
  return entry == m_entries.end() ? nullptr : &entry->handle;
}

// Asks for the effect itself, not its group, so one that was replaced by another of its group is
// no longer found.
bool StateEffectList::has(int effectCid) const {
  return std::ranges::any_of(m_entries,
                             [&](const Entry& entry) { return entry.handle.GetEffect().Info().m_cidKey == effectCid; });
}

// Gives the earliest entries first. With most at 0 or below, the signed comparison leaves the list
// empty.
void StateEffectList::list(std::vector<const kv_StateEffectHandle*>& out, int most) const {
  out.clear();
  for (const Entry& entry : m_entries)
    if (std::ssize(out) < most) out.push_back(&entry.handle);
}

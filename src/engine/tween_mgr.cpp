/*
 * Starts tweens in the juggler and finds them again by handle or by target and property. The
 * entries hold their tweens weakly, so an entry may outlive its tween; running() decides whether a
 * handle still means anything, and Kill() and Stop() do nothing when it does not.
 */
#include "engine/tween_mgr.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "base/time/tween.h"

kv_TweenMgr& kv_TweenMgr::INST() {
  static auto& manager = *new kv_TweenMgr;
  return manager;
}

int kv_TweenMgr::start(Property property, double seconds, kv_Easing easing, kv_Call<double> step, kv_Call<> finished) {
  if (!kv_Juggler::INST) return NONE;
  // Entries of dead tweens are dropped only here, at the next start.
  std::erase_if(m_entries, [](const Entry& entry) { return !entry.tween.lock(); });
  const auto tween = kv_Make<kv_Tween>(seconds);
  if (easing) tween->setTransitionFunc(easing);
  tween->animate(nullptr, std::move(step), 1);
  tween->onComplete = std::move(finished);
  kv_Juggler::INST->add(tween);
  // Handles go from 1 to INT32_MAX and then start at 1 again, so none is 0 or NONE.
  m_lastHandle = m_lastHandle % INT32_MAX + 1;
  m_entries.push_back({m_lastHandle, tween.get(), property.target, property.name});
  return m_lastHandle;
}

// The juggler lets go of a complete one only by a late call.
kv_Ref<kv_Tween> kv_TweenMgr::running(int handle) const {
  const auto entry = std::ranges::find(m_entries, handle, &Entry::handle);
  const kv_Ref<kv_Tween> tween = entry == m_entries.end() ? nullptr : entry->tween.lock();
  return tween && !tween->isComplete() && kv_Juggler::INST && kv_Juggler::INST->contains(tween.get()) ? tween : nullptr;
}

void kv_TweenMgr::Kill(int handle) {
  if (const auto tween = running(handle)) tween->dispose();
}

void kv_TweenMgr::Stop(int handle) {
  const auto tween = running(handle);
  if (!tween) return;
  // Copied before the tween is disposed, and run after it.
  const kv_Call<> finished = tween->onComplete;
  tween->dispose();
  qd_EventHelper::Run(finished);
}

void kv_TweenMgr::kill(Property property) {
  for (std::size_t i = 0; i < m_entries.size(); ++i)
    if (m_entries[i].name == property.name && m_entries[i].target.refersTo(property.target)) Kill(m_entries[i].handle);
}

/*
 * Makes calls once after a duration or repeatedly at an interval, as the manager's Update moves
 * time on. Schedules come from a pool; after a single call, REMOVED leads through onRemove to
 * Remove, which takes the schedule off the list and gives it back. A schedule has one mode at a
 * time, and the other's length is 0.
 */
#include "base/events/event_schedule.h"

#include "base/events/event_helper.h"
#include "base/lists/object_pool.h"
#include "base/time/time_helper.h"

namespace {
constexpr double SOONEST = 1e-8;
}

void kv_EventSchedule::reset_duration(double duration, kv_Call<> call) {
  m_Elapsed = m_interval = 0;
  // Update takes 0 as switched off, so no wait at all becomes a tiny positive one.
  m_duration = duration == 0 ? SOONEST : duration;
  m_call = std::move(call);
}

void kv_EventSchedule::reset_interval(double interval, kv_Call<> call) {
  m_Elapsed = m_duration = 0;
  m_interval = interval == 0 ? SOONEST : interval;
  m_call = std::move(call);
}

bool kv_EventSchedule::Update(double elapsed) {
  m_Elapsed += elapsed;
  if (m_duration > 0 && m_Elapsed >= m_duration) {
    m_duration = 0;  // it may stay registered for some updates, until its end is delivered
    qd_EventHelper::Run(m_call);
    dispatchEventWith(REMOVED);
    return false;
  }
  if (m_interval > 0 && m_Elapsed >= m_interval) {
    qd_EventHelper::Run(m_call);
    // With an interval of 1 and steps of 0.4 the call comes at 1.2, and counting restarts at 0,
    // not 0.2.
    m_Elapsed = 0;
  }
  return true;
}

// The pool hands the same object out again, so each field must return to its initial value here.
void kv_EventSchedule::dispose() {
  m_call = nullptr;
  m_Elapsed = m_duration = m_interval = 0;
  m_bUseRealTick = false;
  kv_EventDispatcher::dispose();
}

kv_EventScheduleMgr::kv_EventScheduleMgr() : m_OldTime(qd_TimeHelper::GetRealTickCount()) { INST = this; }

void kv_EventScheduleMgr::dispose() {
  clear();
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

kv_Ref<kv_EventSchedule> kv_EventScheduleMgr::RegistDuration(double durationSec, kv_Call<> call) {
  auto schedule = kv_ObjectPool<kv_EventSchedule>::INST().fromPool();
  schedule->reset_duration(durationSec, std::move(call));
  return add(std::move(schedule));
}

kv_Ref<kv_EventSchedule> kv_EventScheduleMgr::RegistInterval(double intervalSec, kv_Call<> call) {
  auto schedule = kv_ObjectPool<kv_EventSchedule>::INST().fromPool();
  schedule->reset_interval(intervalSec, std::move(call));
  return add(std::move(schedule));
}

kv_Ref<kv_EventSchedule> kv_EventScheduleMgr::add(kv_Ref<kv_EventSchedule> schedule) {
  schedule->addEventListener<&kv_EventScheduleMgr::onRemove>(kv_EventSchedule::REMOVED, this);
  m_Objects.add(schedule);
  return schedule;
}

void kv_EventScheduleMgr::Remove(const kv_Ref<kv_EventSchedule>& schedule) {
  // Only what is still in the list goes to the pool; a schedule that isn't there is left alone.
  if (m_Objects.remove(schedule.get())) kv_ObjectPool<kv_EventSchedule>::INST().toPool(schedule);
}

void kv_EventScheduleMgr::onRemove(kv_Event& event) { Remove(&static_cast<kv_EventSchedule&>(event.target)); }

void kv_EventScheduleMgr::Update(double elapsed) {
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  // Milliseconds become seconds: from 1000 to 1016 gives 0.016. The old time moves on even when no
  // schedule uses it.
  const double realElapsed = double(now - std::exchange(m_OldTime, now)) / 1000;
  m_Objects.walk([&](kv_EventSchedule& schedule) { schedule.Update(schedule.IsRealTick() ? realElapsed : elapsed); });
}

void kv_EventScheduleMgr::clear() {
  m_Objects.removeAll([](kv_EventSchedule& schedule) { schedule.dispose(); });
}

/*
 * Moves numbers over time. The juggler hands its objects the seconds of both clocks, and a tween
 * cuts its share into steps that stop at the end of a cycle, writing eased values through its
 * calls. After the last cycle the tween dispatches REMOVED, on which the juggler drops it and adds
 * its nextTween, and then runs onComplete.
 */
#include "base/time/tween.h"

#include <algorithm>
#include <cmath>

#include "base/events/event_helper.h"
#include "base/lists/object_pool.h"
#include "base/maths/numbers.h"
#include "base/time/time_helper.h"

namespace {
// Keeps m_totalTime above 0: writeValues divides by it, and each cycle must use up some time for
// the loop in Update to end.
constexpr double SHORTEST = 0.0001;
}

kv_Ref<kv_Tween> kv_Tween::fromPool(double time, std::string_view transition) {
  auto tween = kv_ObjectPool<kv_Tween>::INST().fromPool();
  tween->clear(time, transition);
  return tween;
}

void kv_Tween::toPool(kv_Ref<kv_Tween> tween) { kv_ObjectPool<kv_Tween>::INST().toPool(std::move(tween)); }

void kv_Tween::clear(double time, std::string_view transition) {
  m_currentTime = m_delay = repeatDelay = 0;
  m_totalTime = std::max(SHORTEST, time);
  onStart = onUpdate = onComplete = nullptr;
  roundToInt = reverse = useRealTime = false;
  repeatCount = 1;
  m_cycle = -1;
  setTransition(transition);
  m_properties.clear();
}

void kv_Tween::dispose() {
  if (kv_Juggler::INST) kv_Juggler::INST->remove(this);
  clear(1);
  onRepeat = nullptr;
  nextTween = nullptr;
  kv_EventDispatcher::dispose();
}

// Time already waited still counts: with 0.5 of 2 seconds gone m_currentTime is -1.5, and a new
// delay of 3 makes it -2.5.
void kv_Tween::setDelay(double seconds) {
  m_currentTime += m_delay - seconds;
  m_delay = seconds;
}

void kv_Tween::setTransition(std::string_view name) {
  m_transition = name;
  m_easing = kv_Transitions::getTransitionOrLinear(name);
}

void kv_Tween::setTransitionFunc(kv_Easing easing) {
  m_transition = "custom";
  m_easing = easing ? easing : kv_Transitions::getTransition(kv_Transitions::LINEAR);
}

// NAN marks a start not read yet. writeValues reads it at the first write, so after any delay.
int kv_Tween::animate(kv_Call<double&> read, kv_Call<double> write, double endValue) {
  m_properties.push_back({std::move(read), std::move(write), NAN, endValue});
  return int(m_properties.size()) - 1;
}

void kv_Tween::resetTargetValue(int property, double endValue, double time) {
  if (property < 0 || std::size_t(property) >= m_properties.size()) return;
  m_properties[std::size_t(property)].start = NAN;
  m_properties[std::size_t(property)].end = endValue;
  // Asked before m_totalTime changes, since isComplete compares with it. If a last cycle still
  // running were put right on its new end, Update would take no further step and onComplete would
  // not run.
  const bool complete = isComplete();
  m_totalTime = std::max(SHORTEST, time);
  // A cycle that is over by now ends with its next step.
  m_currentTime = std::min(m_currentTime, complete ? m_totalTime : std::nextafter(m_totalTime, 0));
}

// The time left over at the end of a cycle runs into the next ones. An error in a setter or a callback is reported and
// changes nothing else: what follows the tween must not wait for ever.
void kv_Tween::Update(double elapsed, double realElapsed) {
  // With a time of 0.5 and three cycles, 1.2 seconds leave 0.7 after the first step and 0.2 after
  // the second; the third cycle then stands at 0.2.
  for (double left = useRealTime ? realElapsed : elapsed; left > 0 && !isComplete();) left = step(left);
}

double kv_Tween::step(double elapsed) {
  const bool waiting = m_currentTime <= 0;
  // A negative m_currentTime is delay still to wait and adds to what is used up: from -0.3 with a
  // total of 0.5, a whole second leaves 0.2.
  const double left = elapsed - std::max(m_totalTime - m_currentTime, 0.0);
  m_currentTime = std::min(m_totalTime, m_currentTime + elapsed);
  if (m_currentTime <= 0) return 0;
  if (m_cycle < 0 && waiting) {
    m_cycle = 0;
    qd_EventHelper::Run(onStart);
  }
  writeValues();
  qd_EventHelper::Run(onUpdate);
  if (m_currentTime < m_totalTime) return left;
  return endCycle() ? left : 0;
}

void kv_Tween::writeValues() {
  const double ratio = m_currentTime / m_totalTime;
  const double eased = m_easing(reverse && m_cycle % 2 == 1 ? 1 - ratio : ratio);
  for (std::size_t i = 0; i < m_properties.size(); ++i) {  // a setter may change the tween
    Property& property = m_properties[i];
    // The start is kept for later cycles, so they cover the same way. A NaN from the getter
    // becomes 0, or it would pass for unread.
    if (std::isnan(property.start)) {
      double start = 0;
      qd_EventHelper::Run(property.read, start);
      property.start = std::isnan(start) ? 0 : start;
    }
    const double value = property.start + eased * (property.end - property.start);
    qd_EventHelper::Run(property.write, roundToInt ? kv_Round(value) : value);
  }
}

bool kv_Tween::endCycle() {
  if (repeatCount != 1) {
    m_currentTime = -repeatDelay;
    ++m_cycle;
    if (repeatCount > 1) --repeatCount;
    qd_EventHelper::Run(onRepeat);
    return true;
  }
  // Comes before onComplete so that the callback can add the tween again; add ignores an object
  // that is still in the list.
  dispatchEventWith(kv_EventType_Tween::REMOVED);
  qd_EventHelper::Run(onComplete);
  return false;
}

// Starting at the present tick keeps time before the juggler existed out of the first real span.
kv_Juggler::kv_Juggler() : m_previousTick(qd_TimeHelper::GetRealTickCount()) { INST = this; }

void kv_Juggler::dispose() {
  // INST is still set here, because a tween being disposed calls remove on it.
  clear();
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

void kv_Juggler::add(kv_Ref<kv_IAnimatable> object) {
  if (!object || contains(object.get())) return;
  if (auto* dispatcher = dynamic_cast<kv_EventDispatcher*>(object.get()))
    dispatcher->addEventListener<&kv_Juggler::onRemoved>(kv_EventType_Tween::REMOVED, this);
  m_objects.add(std::move(object));
}

void kv_Juggler::remove(kv_IAnimatable* object) {
  // The listener goes first, as the object may not outlive its removal from the list.
  if (auto* dispatcher = dynamic_cast<kv_EventDispatcher*>(object))
    dispatcher->removeEventListener<&kv_Juggler::onRemoved>(kv_EventType_Tween::REMOVED, this);
  m_objects.remove(object);
}

void kv_Juggler::purse() {
  m_objects.removeAll([this](kv_IAnimatable& object) { remove(&object); });
}

void kv_Juggler::clear() {
  m_objects.removeAll([](kv_IAnimatable& object) { kv_BaseOf(&object)->dispose(); });
}

void kv_Juggler::Update(double elapsed) {
  const std::int64_t now = qd_TimeHelper::GetRealTickCount();
  const double realElapsed = double(now - std::exchange(m_previousTick, now)) / 1000;
  m_elapsedTime += elapsed;
  m_objects.walk([&](kv_IAnimatable& object) {
    try {
      object.Update(elapsed, realElapsed);
    } catch (...) {
      qd_EventHelper::ReportCaught();  // the others go on
    }
  });
}

void kv_Juggler::onRemoved(kv_Event& event) {
  // Held by a reference because nextTween is read after remove.
  const kv_Ref<kv_Tween> tween = dynamic_cast<kv_Tween*>(&event.target);
  if (tween && !tween->isComplete()) return;  // started anew since
  remove(dynamic_cast<kv_IAnimatable*>(&event.target));
  if (tween) add(tween->nextTween);
}

/*
 * Holds delayed messages by due time on the game clock and delivers them when a late call wakes
 * it. Send queues and runs Dispatch, which delivers what is due and then lets WakeInTime set the
 * next call. A change of the time scale leads there, too.
 */
#include "base/events/message_dispatcher.h"

#include <cmath>

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"

kv_MessageDispatcher::kv_MessageDispatcher() {
  qd_TimeHelper::notices().add<&kv_MessageDispatcher::WakeInTime>(qd_TimeHelper::SCALE_CHANGED, this);
}

void kv_MessageDispatcher::Send(int delayMS, kv_Ref<kv_IMessage> pMsg) {
  if (!pMsg) return;
  // An error in the receiver isn't caught on this way, whereas Dispatch reports it and goes on.
  if (delayMS <= 0) return Discharge(*pMsg);
  m_queue.emplace(qd_TimeHelper::GetTickCount() + delayMS, std::move(pMsg));
  Dispatch();
}

// A receiver may send further messages, or clear them all.
void kv_MessageDispatcher::Dispatch() {
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  while (!m_queue.empty() && m_queue.begin()->first <= now) {
    // Taken out first, so a receiver that sends or clears can't have it delivered twice or
    // disposed meanwhile.
    const auto message = m_queue.extract(m_queue.begin()).mapped();
    try {
      Discharge(*message);
    } catch (...) {
      qd_EventHelper::ReportCaught();
    }
  }
  WakeInTime();
}

// One late call at a time. It waits on the real clock, so a change of the game's speed sets it anew.
void kv_MessageDispatcher::WakeInTime() {
  qd_EventHelper::CancelEvent(std::exchange(m_wakeUp, -1));
  if (m_queue.empty() || qd_TimeHelper::IsPaused()) return;
  const auto left = double(m_queue.begin()->first - qd_TimeHelper::GetTickCount());
  // Rounded up so as not to wake early: 100 ms left at speed 1.5 give 67, while 66 would cover
  // only 99.
  const double delay = std::ceil(std::max(left, 0.0) / qd_TimeHelper::GetTimeScale());
  m_wakeUp = qd_EventHelper::DispatchEvent(delay, {this, [this] {
                                                     m_wakeUp = -1;
                                                     Dispatch();
                                                   }});
}

void kv_MessageDispatcher::Discharge(kv_IMessage& pMsg) {
  if (auto* receiver = GetReceiver(pMsg.Receiver())) receiver->MessageHandler(pMsg);
}

void kv_MessageDispatcher::clear() {
  for (auto& [due, message] : std::exchange(m_queue, {})) message->dispose();
  WakeInTime();
}

void kv_MessageDispatcher::dispose() {
  clear();
  kv_IBase::dispose();
}

/*
 * Hands an event its progress in shares, each being the new progress less what was taken before.
 */
#include "world/action_events/action_event.h"

#include "base/debugger.h"
#include "base/maths/math_helper.h"

bool kv_ActionEvent::IsFirstInvoke() const { return qd_MathHelper::CloseToZero(fProgressrate - fDamageRatio); }

bool kv_ActionEvent::IsLastInvoke() const { return qd_MathHelper::CloseToZero(1 - fProgressrate); }

bool kv_ActionEvent::invoke(double progress, std::uint32_t filterId) {
  if (filterId != 0 && filterId != unReceiverUID) return false;
  m_due = progress;
  // A call from within the handler only leaves its progress in m_due, for the loop of the outer
  // call.
  if (m_isRunning) return false;

  m_isRunning = true;
  bool isTaken = false;
  // Compares with what was last offered: after STAYED the rate falls back, and the same progress
  // would be offered forever.
  for (double offered = fProgressrate; offered < m_due && !isDone();) {
    offered = m_due;
    isTaken |= deliver(offered);
  }
  m_isRunning = false;
  return isTaken;
}

bool kv_ActionEvent::deliver(double progress) {
  const double before = std::exchange(fProgressrate, progress);
  fDamageRatio = progress - before;

  auto answer = kv_ActionEventReturn::PROGRESSED;
  try {
    answer = m_handler(*this);
  } catch (...) {  // the events behind it still want their share
    kv_Debugger::FatalCaught(kv_BugReportCategory::System, "action event");
  }
  if (answer == kv_ActionEventReturn::PROGRESSED) bIsPlayed = true;
  // Going from 0.25 to 0.75 offers 0.5. If that stays, a later 1 offers 0.75.
  if (answer == kv_ActionEventReturn::STAYED) fProgressrate = before;
  return answer != kv_ActionEventReturn::STAYED;
}

/*
 * Keeps a pair of time stamps for each lock: OnSend() sets that of the request, OnRecv() that of
 * the answer, and a request is held while the answer's is the older. Two slot tables, by request
 * number and by answer or notice number, point at the same lock. The locks live in a deque that
 * grows only at its end, so these pointers stay valid.
 */
#include "protocol/sockets/send_locker.h"

#include <algorithm>

#include "base/time/time_helper.h"
#include "protocol/client_packets.h"

kv_NetSendLocker& kv_NetSendLocker::INST() { return kv_DefClientPacket::INST().Locker(); }

void kv_NetSendLocker::dispose() {
  m_lockC2S.clear();
  m_lockS2C.clear();
  kv_IBase::dispose();
}

// A negative id such as NO_NOTICE turns into a huge index and gives null, like a number beyond the
// table.
kv_NetSendLocker::ReqLocker* kv_NetSendLocker::find(const Slots& slots, int id) {
  return std::size_t(id) < slots.size() ? slots[std::size_t(id)] : nullptr;
}

bool kv_NetSendLocker::Regist_LockRS(int request, int answer, int notice, Filter filter) {
  if (find(m_lockC2S, request) || find(m_lockS2C, answer) || find(m_lockS2C, notice)) return false;
  ReqLocker* const lock = &m_locks.emplace_back(ReqLocker{filter});
  m_lockC2S.at(std::size_t(request)) = m_lockS2C.at(std::size_t(answer)) = lock;
  if (notice != NO_NOTICE) m_lockS2C.at(std::size_t(notice)) = lock;
  return true;
}

bool kv_NetSendLocker::IsLock(int request) {
  ReqLocker* const lock = find(m_lockC2S, request);
  return lock && lock->IsWaiting();
}

void kv_NetSendLocker::ForceUnLock(int request) {
  if (ReqLocker* const lock = find(m_lockC2S, request)) lock->OnRecv();
}

void kv_NetSendLocker::endWaits() {
  // A lock that already has its answer keeps its stamp, and no response is counted, so the
  // averages stay as they are.
  for (ReqLocker& lock : m_locks) lock.m_resTick = std::max(lock.m_resTick, lock.m_reqTick);
}

void kv_NetSendLocker::OnSend(int request) {
  if (ReqLocker* const lock = find(m_lockC2S, request)) lock->m_reqTick = qd_TimeHelper::GetTickCount();
}

void kv_NetSendLocker::OnRecv(int id, kv_MessageView message) {
  ReqLocker* const lock = find(m_lockS2C, id);
  if (lock && (!lock->m_FuncNotifyFilter || lock->m_FuncNotifyFilter(id, message))) lock->OnRecv();
}

std::int64_t kv_NetSendLocker::GetSendingTick(int request) const {
  const ReqLocker* const lock = find(m_lockC2S, request);
  return lock ? lock->m_reqTick : 0;
}

std::int64_t kv_NetSendLocker::GetAveResponsedTick(int request) const {
  const ReqLocker* const lock = find(m_lockC2S, request);
  return lock && lock->m_howmanyResponsed ? lock->m_accResponsedTick / lock->m_howmanyResponsed : 0;
}

// So a request that is sent in the tick of its last answer is not held.
bool kv_NetSendLocker::ReqLocker::IsWaiting() {
  if (m_resTick >= m_reqTick) return false;
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  if (now - m_reqTick < LIMIT_LOCK_TIME) return true;
  // Sent at 1000, a request is held at 5999 and let go at 6000. Equal stamps end the wait, and a
  // late answer is then measured from here.
  m_reqTick = m_resTick = now;
  return false;
}

void kv_NetSendLocker::ReqLocker::OnRecv() {
  m_resTick = qd_TimeHelper::GetTickCount();
  ++m_howmanyResponsed;
  m_accResponsedTick += m_resTick - m_reqTick;
}

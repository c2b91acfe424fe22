/*
 * Does all its work from one repeating timer. Each tick first adds up the elapsed time, then
 * checks connection and network, and sends a beat only if both hold and the interval is full. The
 * tick uses m_realSocket without a null check, so the timer has to be started through Start(),
 * which sets the socket if Reset() has not.
 */
#include "protocol/sockets/heartbeat.h"

#include "base/stage_helper.h"
#include "data/constants/const_vars.h"
#include "platform/clock.h"
#include "platform/trace.h"
#include "protocol/login_session.h"
#include "protocol/messages/system_messages.h"
#include "protocol/network_util.h"

constexpr int CHECK_MS = 3000;

kv_SocketHeartBeat& kv_SocketHeartBeat::INST() {
  static auto& instance = *new kv_Ref<kv_SocketHeartBeat>;
  if (!instance || instance->IsGone()) instance = kv_Make<kv_SocketHeartBeat>();
  return *instance;
}

kv_SocketHeartBeat::kv_SocketHeartBeat() : m_timer(CHECK_MS), m_beforeTick(platform::nowMs()) {
  m_timer.onTimer = {this, [this] { LOOP_TIMER(); }};
}

void kv_SocketHeartBeat::dispose() {
  Stop();
  m_realSocket = nullptr;
  kv_IBase::dispose();
}

void kv_SocketHeartBeat::Reset(kv_CoreSocketManager& realSocket) {
  m_realSocket = &realSocket;
  m_counter = 0;
  m_accTick = 0;
  m_beforeTick = platform::nowMs();
}

void kv_SocketHeartBeat::Start() {
  if (running()) return;
  if (!m_realSocket) Reset(kv_NetworkUtil::PhysicalSocket());
  m_timer.start();
  m_realSocket->addEventListener<&kv_SocketHeartBeat::Stop>(kv_CoreSocketManager::CLOSE, this);
  m_realSocket->addEventListener<&kv_SocketHeartBeat::Stop>(kv_CoreSocketManager::IO_ERROR, this);
}

void kv_SocketHeartBeat::LOOP_TIMER() {
  const bool due = isBeatDue();
  if (!_validatedNetwork()) _tryDisconnectingProcess();
  else if (due) beat();
}

// Beats that were missed are not made up for.
bool kv_SocketHeartBeat::isBeatDue() {
  // An interval below 1 becomes 1, or the remainder taken below could divide by zero.
  const std::int64_t now = platform::nowMs(), interval = std::max(kv_ConstVars::SOCKETHEARTBEAT_TIMER, 1);
  m_accTick += now - std::exchange(m_beforeTick, now);
  // With an interval of 10000, ticks of 3000 ms add up to 3000, 6000, 9000 and 12000; the last is
  // due and leaves 2000. A gap of 35000 from zero is due once and leaves 5000.
  return std::exchange(m_accTick, m_accTick % interval) >= interval;
}

void kv_SocketHeartBeat::beat() {
  kv_CorePktTable& requests = m_realSocket->TableC2S();
  const bool sent = m_realSocket->Send(requests.Cached<CPacket_HEARTBEAT_REQ>());
  m_realSocket->Send(requests.Cached<CPacket_CURRENT_DATE_REQ>());
  platform::trace("[HeartBeat] {} {} {}", ++m_counter, platform::nowMs(), sent);
}

bool kv_SocketHeartBeat::_validatedNetwork() const {
  return m_realSocket->Connected() && (!m_realSocket->needsNetwork() || qd_Helper::hasActivatedNetwork());
}

// Our own Close() raises no event, so nobody else would ask for the overlay.
void kv_SocketHeartBeat::_tryDisconnectingProcess() {
  // Has to be read before Close() ends the connection, or the loss would go unreported below.
  const bool wasConnected = m_realSocket->Connected();
  if (wasConnected) m_realSocket->Close();
  const auto session = kv_LoginSession();
  if (!session) return;
  if (session->TryRestoreDisconnect()) Stop();
  else if (wasConnected) kv_OnConnectionLost(*session);
}

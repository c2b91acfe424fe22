/*
 * Runs each message through the hook of its table and counts it by number. maySend() lets a
 * request reach its hook only when connection, direction and lock allow it; Receive() handles an
 * answer. Subclasses do the transport around these two.
 */
#include "protocol/sockets/socket_manager.h"

#include "base/debugger.h"
#include "engine/second_tap.h"
#include "protocol/sockets/send_locker.h"

namespace {

int runningHooks = 0;  // of all managers: they share the answers that hooks are looking at

struct RunningHook {
  RunningHook() { ++runningHooks; }
  ~RunningHook() { --runningHooks; }
};

}  // namespace

void kv_CoreSocketManager::dispose() {
  m_tableC2S = m_tableS2C = nullptr;
  kv_EventDispatcher::dispose();
}

bool kv_CoreSocketManager::insideHook() { return runningHooks > 0; }

bool kv_CoreSocketManager::callHook(kv_MessageRef message) {
  const auto [direction, number] = message.type().id;
  const bool request = direction == kv_MessageId::ToServer;
  const kv_PktHook* const hook = (request ? TableC2S() : TableS2C()).Processor(number);
  if (!hook) return false;
  // Hooks may nest through Send(): the count goes 1, 2, 1, and the destructor lowers it even when
  // a hook throws.
  const RunningHook running;
  return (*hook)(message, request ? ++m_counterC2S[std::size_t(number)] : ++m_counterS2C[std::size_t(number)]);
}

bool kv_CoreSocketManager::maySend(kv_MessageRef request) {
  kv_SecondTap::noteDeed();
  return Connected() && request.type().id.direction == kv_MessageId::ToServer &&
         !kv_NetSendLocker::INST().IsLock(request.GetID()) && callHook(request) &&
         Connected();  // the hook may have closed it
}

bool kv_CoreSocketManager::Receive(kv_MessageRef answer) {
  const int id = answer.GetID();
  try {
    // Comes before the hook, so that the hook can send the same request again.
    kv_NetSendLocker::INST().OnRecv(id, answer);
    return callHook(answer);
  } catch (...) {
    kv_Debugger::FatalCaught(kv_BugReportCategory::Crash, "Protocal Receive handler error S2C " + std::to_string(id));
    return false;
  }
}

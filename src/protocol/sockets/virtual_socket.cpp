#include "protocol/sockets/virtual_socket.h"

#include "protocol/sockets/send_locker.h"

void vs_Socket::dispose() {
  m_requests.clear();
  m_answers.clear();
  kv_IBase::dispose();
}

std::optional<kv_NetPacket> vs_Socket::take(std::deque<kv_NetPacket>& queue) {
  if (queue.empty()) return std::nullopt;
  std::optional<kv_NetPacket> oldest = std::move(queue.front());
  queue.pop_front();
  return oldest;
}

void kv_VSocketManager::dispose() {
  Close();
  kv_CoreSocketManager::dispose();
}

bool kv_VSocketManager::Send(kv_MessageRef request) {
  if (!maySend(request) || !m_socket->SendC2S(request)) return false;
  kv_NetSendLocker::INST().OnSend(request.GetID());
  return true;
}

std::uint32_t kv_VSocketManager::Flush() { return insideHook() ? 0 : std::uint32_t(Process_Receiving()); }

int kv_VSocketManager::Process_Receiving() {
  const kv_Ref<kv_VSocketManager> self = this;
  int count = 0;
  for (; Connected() && m_socket->AvailableS2C() > 0; ++count) Receive(m_socket->ReadS2C()->ref());
  return count;
}

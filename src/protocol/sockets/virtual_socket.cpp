/*
 * Passes messages through memory in two queues, one for requests and one for answers, and reuses
 * their packets. put() copies a message into a spare of its kind, take() hands out the oldest, and
 * the packet returns to the spares when it is destroyed. The manager's Flush() hands the waiting
 * answers to Receive() until none is left or the connection is gone.
 */
#include "protocol/sockets/virtual_socket.h"

#include "protocol/sockets/send_locker.h"

namespace {
bool answering = false;
}

vs_QueuedPacket::vs_QueuedPacket(kv_NetPacket packet, std::uint32_t user, vs_Socket& home)
    : kv_NetPacket(std::move(packet)), user(user), m_home(&home) {}

vs_QueuedPacket::~vs_QueuedPacket() {
  if (m_home && view().body()) m_home->sparesOf(type()).push_back(std::move(*this));
}

void vs_Socket::dispose() {
  m_requests = m_answers = {};
  m_spares = {};
  kv_IBase::dispose();
}

// Emptying through take() brings the packets back to the spares.
void vs_Socket::clear() {
  while (take(m_requests) || take(m_answers)) continue;
}

void vs_Socket::reserveS2C(kv_MessageView largest, std::size_t count) {
  std::vector<kv_NetPacket>& spares = sparesOf(largest.type());
  spares.reserve(count);
  while (spares.size() < count) spares.emplace_back(largest.type());
  for (kv_NetPacket& spare : spares) spare.assign(largest);
  std::size_t all = 0;
  for (const auto& kind : m_spares) all += kind.size();
  // One queue holds answers of all kinds: 4 spares of one kind and 6 of another make room for 10.
  m_answers.packets.reserve(all);
}

bool vs_Socket::put(Queue& queue, kv_MessageView message, std::uint32_t user) {
  std::vector<kv_NetPacket>& spares = sparesOf(message.type());
  if (spares.empty()) spares.emplace_back(message.type());
  queue.packets.emplace_back(std::move(spares.back()), user).first.assign(message);
  spares.pop_back();
  return true;
}

std::optional<vs_QueuedPacket> vs_Socket::take(Queue& queue) {
  if (queue.size() == 0) return std::nullopt;
  auto& [packet, user] = queue.packets[queue.taken++];
  std::optional<vs_QueuedPacket> oldest(std::in_place, std::move(packet), user, *this);
  // Packets are taken by index and not erased one by one: with three queued, taken goes 1, 2, 3
  // and back to 0.
  if (queue.size() == 0) queue.packets.clear(), queue.taken = 0;
  return oldest;
}

std::vector<kv_NetPacket>& vs_Socket::sparesOf(const kv_MessageType& type) {
  // Answers follow the requests: answer 7 is at vs_C2S::MAX + 7.
  return m_spares.at(std::size_t(type.id.number + (type.id.direction == kv_MessageId::ToServer ? 0 : vs_C2S::MAX)));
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

bool kv_VSocketManager::isAnswering() { return answering; }

std::uint32_t kv_VSocketManager::Flush() {
  if (insideHook()) return 0;
  answering = true;
  const int count = Process_Receiving();
  answering = false;
  return std::uint32_t(count);
}

int kv_VSocketManager::Process_Receiving() {
  const kv_Ref<kv_VSocketManager> self = this;
  int count = 0;
  // A hook may close the socket, so the connection is asked about before each read.
  for (; Connected() && m_socket->AvailableS2C() > 0; ++count) Receive(m_socket->ReadS2C()->ref());
  return count;
}

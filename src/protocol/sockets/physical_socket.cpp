#include "protocol/sockets/physical_socket.h"

#include <chrono>

#include "base/debugger.h"
#include "base/events/event_helper.h"
#include "base/events/pending_request.h"
#include "base/maths/math_helper.h"
#include "protocol/frame.h"
#include "protocol/sockets/byte_socket.h"
#include "protocol/sockets/send_locker.h"

namespace {

// By the message's name alone: its body may hold a secret.
void report(std::string_view what, const kv_MessageType& type) {
  kv_Debugger::FatalPrint(kv_BugReportCategory::Packet, std::string(type.name) + ' ' + std::string(what));
}

bool hasFrame(const kv_Socket& socket) {
  std::string_view bytes = socket.ReceiveBuffer();
  return kv_TakeFrame(bytes).state != kv_Frame::Incomplete;
}

}  // namespace

void kv_PSocketManager::dispose() {
  Close();
  kv_CoreSocketManager::dispose();
}

// Each connection has a byte socket of its own, so a flush that is under way sees that its one is gone.
void kv_PSocketManager::Connect(const std::string& host, int port) {
  Close();
  m_socket = kv_Make<kv_Socket>();
  m_socket->add<&kv_PSocketManager::onConnect>(kv_Socket::CONNECT, this);
  m_socket->add<&kv_PSocketManager::onClose>(kv_Socket::CLOSE, this);
  m_socket->add<&kv_PSocketManager::onIoError>(kv_Socket::IO_ERROR, this);
  m_socket->connect(host, port);
}

void kv_PSocketManager::Close() {
  if (!m_socket) return;
  std::exchange(m_socket, nullptr)->dispose();
  kv_NetSendLocker::INST().endWaits();
  kv_PendingRequest::endAll();
}

void kv_PSocketManager::onClose() {
  Close();
  _Notify(CLOSE);
}

bool kv_PSocketManager::Connected() const { return m_socket && m_socket->connected(); }
std::size_t kv_PSocketManager::bytesReceived() const { return m_socket ? m_socket->bytesReceived() : 0; }
bool kv_PSocketManager::needsNetwork() const { return !m_socket || !m_socket->loopback(); }

bool kv_PSocketManager::Send(kv_MessageRef request) {
  if (!maySend(request)) return false;
  if (!kv_AppendFrame(m_socket->SendBuffer, request)) return report("is too long to be sent", request.type()), false;
  kv_NetSendLocker::INST().OnSend(request.GetID());
  return true;
}

std::uint32_t kv_PSocketManager::Flush() {
  if (!Connected() || insideHook()) return 0;
  const kv_Ref<kv_PSocketManager> self = this;
  const kv_Ref<kv_Socket> socket = m_socket;
  const int frames = Process_Receiving(*socket);
  const int sent = Process_Sending(*socket);
  if (!hasFrame(*socket)) socket->flush();
  return qd_MathHelper::MAKE_DWORD(std::uint32_t(frames), std::uint32_t(sent));
}

// A server that sends more than can be taken in must not hold the frame, in which the player may want to leave it. A
// frame has several rounds: after one that was cut off the others take nothing.
int kv_PSocketManager::Process_Receiving(kv_Socket& socket) {
  using Clock = std::chrono::steady_clock;
  if (m_isSated) return 0;
  const auto end = Clock::now() + std::chrono::milliseconds(100);
  if (!hasFrame(socket)) socket.ReceiveToBuffer();
  std::string_view rest = socket.ReceiveBuffer();
  int frames = 0;
  for (kv_Frame frame; (frame = kv_TakeFrame(rest)).state != kv_Frame::Incomplete;) {
    if (frame.state == kv_Frame::Broken) {
      kv_Debugger::FatalPrint(kv_BugReportCategory::Packet, "the server sent a frame of an impossible size");
      return onClose(), frames;
    }
    dispatchFrame(frame.number, frame.body);
    ++frames;
    if (socket.IsGone()) return frames;
    if (Clock::now() <= end) continue;
    m_isSated = true;
    qd_EventHelper::DispatchEvent(0, {this, [this] { m_isSated = false; }});  // with the frame's last late calls
    break;
  }
  socket.SwapRecvBuf(socket.ReceiveBuffer().size() - rest.size());
  return frames;
}

int kv_PSocketManager::Process_Sending(kv_Socket& socket) { return socket.SendFromBuffer(); }

void kv_PSocketManager::dispatchFrame(int id, std::string_view body) {
  kv_NetPacket* const answer = TableS2C().Cached(id);
  if (!answer) return;
  if (answer->ref().Read(body)) Receive(answer->ref());
  else report("came too short", answer->type());
}

/*
 * Reads the waiting requests until none is left, noting the sender of each so that its handler can
 * answer.
 */
#include "vserver/network/socket_manager.h"

#include "base/debugger.h"

std::uint32_t vs_VSocketManager::Flush() {
  std::uint32_t count = 0;
  for (; auto request = m_socket->ReadC2S(); ++count) {
    m_sender = request->user;
    try {
      // A message with another direction reaches no handler, but is still counted.
      if (request->type().id.direction == kv_MessageId::ToServer) callHook(request->ref());
    } catch (...) {
      kv_Debugger::FatalCaught(kv_BugReportCategory::Crash,
                               "The server's handler of " + std::string(request->type().name));
    }
  }
  // Outside a request, sender() gives the first user.
  m_sender = vs_Socket::FIRST_USER;
  return count;
}

#pragma once

#include <deque>

#include "platform/connections/socket.h"
#include "support/sample_server.h"

// Another player at the sample server: a bare connection without hooks or models.
class Peer {
 public:
  explicit Peer(SampleServer& server);                                            // only connects
  Peer(SampleServer& server, const std::string& name);                            // and logs in
  Peer(SampleServer& server, const std::string& name, const std::string& start);  // to an account that it adds

  void send(kv_MessageView request);
  void sendBytes(std::string_view bytes);

  // Takes the oldest message of that type, and leaves the others. Throws when none comes.
  template <kv_Message T>
  T await() {
    return *take(T::ID).template as<T>();
  }
  template <kv_Message Answer>
  Answer ask(kv_MessageView request) {
    return send(request), await<Answer>();
  }
  std::vector<kv_NetPacket> takeAll();  // what has come by now
  bool awaitClose();

 private:
  kv_NetPacket take(kv_MessageId id);
  void read();

  SampleServer& m_server;
  platform::Socket m_socket;
  std::string m_bytes;
  std::deque<kv_NetPacket> m_messages;
};

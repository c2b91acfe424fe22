#pragma once

#include <string>

#include "objects/call.h"
#include "platform/io_error.h"

// Connects the physical socket, starts the heartbeat if that works, and calls one of the two, unless it is gone by
// then. The error is null when the socket was closed without one. With its answer it is gone.
class ServerAttempt final : public kv_IBase {
 public:
  ServerAttempt(const std::string& address, int port, kv_Call<> onConnect, kv_Call<const platform::IoError*> onError);

 private:
  void connected();
  void closed() { failed(nullptr); }
  void broke(const platform::IoError& error) { failed(&error); }
  void failed(const platform::IoError* error);

  const kv_Call<> m_onConnect;
  const kv_Call<const platform::IoError*> m_onError;
};

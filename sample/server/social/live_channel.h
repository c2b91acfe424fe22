#pragma once

#include <functional>
#include <list>
#include <memory>
#include <nlohmann/json_fwd.hpp>
#include <string>

#include "server/tcp.h"

// The social service's web sockets. A connection gets what is pushed to its user once it has registered a session key.
class LiveChannel {
 public:
  struct Login {
    std::string user, commonKey;
  };
  // Whose session a key is; empty for none.
  explicit LiveChannel(std::function<Login(const std::string& sessionKey)> find);
  ~LiveChannel();

  int port() const { return m_listener.port(); }
  void poll();
  void push(const std::string& user, const nlohmann::json& message);
  std::size_t countOf(const std::string& user) const;  // of registered connections
  void dropAll();

 private:
  struct Connection;

  const std::function<Login(const std::string&)> m_find;
  TcpListener m_listener;
  std::list<std::unique_ptr<Connection>> m_connections;
};

#pragma once

#include <optional>
#include <string>
#include <string_view>
#include <utility>

// The listening side of TCP, on 127.0.0.1 only. Nothing here waits.

class TcpConnection {
 public:
  explicit TcpConnection(int socket) : m_socket(socket) {}
  TcpConnection(TcpConnection&& other) noexcept : m_socket(std::exchange(other.m_socket, -1)) {}
  ~TcpConnection();

  // Appends what has come, up to so many bytes. False at the end of the connection.
  [[nodiscard]] bool receive(std::string& bytes, std::size_t most);
  // Takes off what the system took, up to so many bytes. False when the connection is broken.
  bool send(std::string& bytes, std::size_t most);

 private:
  int m_socket;
};

class TcpListener {
 public:
  explicit TcpListener(int port = 0);  // 0: a free one. Throws when it cannot listen
  ~TcpListener();
  TcpListener(const TcpListener&) = delete;
  TcpListener& operator=(const TcpListener&) = delete;

  int port() const { return m_port; }
  std::optional<TcpConnection> accept();

 private:
  int m_socket, m_port = 0;
};

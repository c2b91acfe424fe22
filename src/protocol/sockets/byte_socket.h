#pragma once

#include "base/bytes.h"
#include "platform/connections/socket.h"
#include "platform/notifier.h"

// One TCP connection with a buffer for each direction.
class kv_Socket final : public platform::Notifier {
 public:
  // Each connect() ends in one of the first two. A connection that ends later is a CLOSE, whatever the reason.
  static inline const kv_EventType<> CONNECT{"connect"}, CLOSE{"close"};
  static inline const kv_EventType<platform::IoError> IO_ERROR{"ioError"};

  void connect(const std::string& host, int port);
  void close();  // raises nothing, and drops what both buffers hold
  void dispose() override;

  bool connected() const { return m_connected; }
  bool loopback() const { return m_socket.loopback(); }

  kv_ByteWriter SendBuffer;
  int SendFromBuffer();  // gives the count of bytes that the system took; the others stay

  std::string_view ReceiveBuffer() const { return m_received; }
  void ReceiveToBuffer();
  std::size_t bytesReceived() const { return m_bytesReceived; }  // since the connection was made
  void SwapRecvBuf(std::size_t consumed) { m_received.erase(0, consumed); }

  // Ends a round of receiving and sending. Only here is CLOSE raised: the last bytes have had their turn then.
  void flush();

 private:
  platform::Socket m_socket;
  std::string m_received;
  std::size_t m_bytesReceived = 0;
  bool m_connected = false, m_ended = false;
};

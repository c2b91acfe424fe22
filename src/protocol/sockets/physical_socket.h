#pragma once

#include "protocol/sockets/socket_manager.h"

class kv_Socket;

// Speaks to the real game server, in frames over TCP (protocol/frame.h). A request waits for the next Flush(), which
// also reads each answer into its table's cached message and hands it to its hook.
// An unknown answer is skipped, one that is too short is reported and skipped; a frame that cannot be is a CLOSE.
class kv_PSocketManager final : public kv_CoreSocketManager {
 public:
  using kv_CoreSocketManager::kv_CoreSocketManager;
  void dispose() override;

  // Closes what was there, and ends later in one CONNECT or one IO_ERROR. CLOSE tells of a connection that was lost,
  // after all its answers.
  void Connect(const std::string& host, int port);
  void Close() override;  // raises nothing; what was not yet sent or dispatched is dropped
  bool Connected() const override;
  bool needsNetwork() const override;
  std::size_t bytesReceived() const;  // over the present connection

  bool Send(kv_MessageRef request) override;
  std::uint32_t Flush() override;  // the frames that came in the high 16 bits, the bytes that left in the low ones

 private:
  int Process_Receiving(kv_Socket& socket);
  int Process_Sending(kv_Socket& socket);
  void dispatchFrame(int id, std::string_view body);

  void onConnect() { _Notify(CONNECT); }
  void onIoError(const platform::IoError& error) { _Notify(IO_ERROR, error); }
  void onClose();

  kv_Ref<kv_Socket> m_socket;
  bool m_isSated = false;  // for the rest of the frame
};

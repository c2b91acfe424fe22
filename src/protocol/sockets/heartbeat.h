#pragma once

#include <cstdint>

#include "platform/loop.h"

class kv_CoreSocketManager;

// Keeps the connection alive and the server's date fresh, every SOCKETHEARTBEAT_TIMER. Every three seconds it looks
// whether connection and network are still there; if not, it closes the socket and asks for the reconnect overlay.
// The login code starts it; it stops when the socket reports a close or an error, or the overlay takes over.
class kv_SocketHeartBeat final : public kv_IBase {
 public:
  static kv_SocketHeartBeat& INST();  // after dispose() a new one

  kv_SocketHeartBeat();
  void dispose() override;

  void Reset(kv_CoreSocketManager& realSocket);  // neither starts nor stops it
  void Start();
  void Stop() { m_timer.stop(); }
  bool running() const { return m_timer.running(); }

 private:
  void LOOP_TIMER();
  bool isBeatDue();
  void beat();
  bool _validatedNetwork() const;
  void _tryDisconnectingProcess();

  kv_Ref<kv_CoreSocketManager> m_realSocket;
  platform::Timer m_timer;
  int m_counter = 0;
  std::int64_t m_beforeTick, m_accTick = 0;
};

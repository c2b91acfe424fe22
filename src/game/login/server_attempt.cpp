/*
 * Wraps one connect of the shared physical socket and turns its connect, close or error event into
 * one of two callbacks.
 */
#include "game/login/server_attempt.h"

#include "protocol/network_util.h"
#include "protocol/sockets/heartbeat.h"

ServerAttempt::ServerAttempt(const std::string& address, int port, kv_Call<> onConnect,
                             kv_Call<const platform::IoError*> onError)
    : m_onConnect(std::move(onConnect)), m_onError(std::move(onError)) {
  kv_PSocketManager& socket = kv_NetworkUtil::PhysicalSocket();
  socket.addEventListener<&ServerAttempt::connected>(kv_CoreSocketManager::CONNECT, this);
  socket.addEventListener<&ServerAttempt::closed>(kv_CoreSocketManager::CLOSE, this);
  socket.addEventListener<&ServerAttempt::broke>(kv_CoreSocketManager::IO_ERROR, this);
  socket.Connect(address, port);
}

void ServerAttempt::connected() {
  dispose();
  kv_SocketHeartBeat::INST().Start();
  m_onConnect();
}

void ServerAttempt::failed(const platform::IoError* error) {
  // It is disposed of before the callback runs, because FUNC_ON_CLOSED() asks isConnecting() and
  // would otherwise take this finished attempt for one under way and show no message.
  dispose();
  kv_SocketHeartBeat::INST().Stop();
  m_onError(error);
}

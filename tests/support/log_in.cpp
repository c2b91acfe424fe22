/*
 * Drives one login through socket events and load notices: the connection sends the version, its
 * acceptance sends the key, and whatever ends the login settles the flag that logIn waits for.
 */
#include "support/log_in.h"

#include <gtest/gtest.h>

#include "app/features.h"
#include "base/capabilities_helper.h"
#include "game/login/login_load.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"

namespace {

struct Login : kv_IBase {
  explicit Login(std::string sessionKey) : key(std::move(sessionKey)) {
    socket.addEventListener<&Login::sendVersion>(kv_CoreSocketManager::CONNECT, this);
    socket.addEventListener<&Login::giveUp>(kv_CoreSocketManager::CLOSE, this);
    socket.addEventListener<&Login::giveUp>(kv_CoreSocketManager::IO_ERROR, this);
    LoginLoad::notices().add<&Login::sendKey>(LoginLoad::VERSION_ACCEPTED, this);
    LoginLoad::notices().add<&Login::giveUp>(LoginLoad::NO_CHARACTER, this);
    LoginLoad::notices().add<&Login::giveUp>(LoginLoad::FAILED, this);
    LoginLoad::notices().add<&Login::succeed>(LoginLoad::COMPLETE, this);
  }

  void sendVersion() { socket.Send(CPacket_VERSION_REQ{PacketData::C2S, PacketData::S2C, PacketData::VERSION}); }
  void sendKey() { socket.Send(CPacket_LOGIN_CHECK_REQ{key, qd_CapabilitiesHelper::platformType()}); }
  void giveUp() { loaded = false; }
  void succeed() { loaded = true; }

  kv_PSocketManager& socket = kv_NetworkUtil::PhysicalSocket();
  std::string key;
  // Empty while the login is under way, so that the wait can tell "no outcome yet" from a failure,
  // which is false.
  std::optional<bool> loaded;
};

}  // namespace

bool logIn(SampleServer& server, const std::string& account) {
  kv_Make<kv_UserDB>();  // unless there is one
  registerFeatures();
  // Its constructor adds the listeners, so it must come before Connect, whose event sets off the
  // first message.
  const auto login = kv_Make<Login>(server->openSession(account));
  kv_NetworkUtil::Clear_LoadingMask();
  login->socket.Connect("127.0.0.1", server.port());
  EXPECT_TRUE(server.waitUntil([&] { return login->loaded.has_value(); })) << "the login hangs after " << server.log();
  // After a wait that ran out the optional is still empty; that is unequal to true, so a login
  // that hangs counts as failed.
  return login->loaded == true;
}

#pragma once

#include <cstdint>
#include <string>

#include "objects/ref.h"

struct kv_LoginChannelType {
  enum : int { NONE, GUEST, PYX, NUV };
  static const char* toString(int type) {
    return type == GUEST ? "GUEST" : type == PYX ? "PYX" : type == NUV ? "NUV" : "";
  }
};

enum kv_LoginState : int {
  LOGINSTATE_NONE,  // no account channel: the developer login
  LOGINSTATE_PYX_PC,
  LOGINSTATE_NUV_PC,
  LOGINSTATE_UNSELECTED_SMARTDEVICE,
  LOGINSTATE_PYX_SMARTDEVICE,
  LOGINSTATE_NUV_SMARTDEVICE,
  LOGINSTATE_NUV_IDLINK_FLOW,
  LOGINSTATE_NUV_LOGINSKIP
};

// What the network needs of the login code and of the screens, which stand above it. The decisions are made down
// here: each of these only tells or does one thing.
class kv_ILoginSession {
 public:
  virtual std::string GameSessionKey() const = 0;  // empty before the web login
  virtual int ChannelType() const = 0;
  virtual int LoginState() const = 0;
  virtual void setLoginState(int state) = 0;

  // Following an invitation to another server.
  virtual bool ReConnectInvite() const = 0;
  virtual void restoreNavigationAndHud() = 0;
  virtual bool beginInvitedLogin() = 0;  // false: the other server has hung up once, and the invitation is given up
  virtual void InitNuv() = 0;
  virtual void RequestNUVLoginCheck_C2QAVWEB() = 0;
  virtual void LoginToServer() = 0;  // with the key or the developer login that is at hand

  // The reconnect overlay.
  virtual bool TryRestoreDisconnect() = 0;  // true: it has taken over
  virtual bool DoingRestoreDisconnecting() const = 0;

  // Popups without a title and with one button.
  virtual int PopupOpenCnt() const = 0;
  // After those that are open, and unless the connection has come back by then. Its button ends the application.
  virtual void openExitPopup(const std::string& message) = 0;
  virtual void openModalPopup(const std::string& message, const std::string& button) = 0;  // if there are popups yet

 protected:
  ~kv_ILoginSession() = default;
};

// Without one a lost connection is only traced, and web requests carry no key. It is not kept alive from here.
kv_Ref<kv_ILoginSession> kv_LoginSession();
void kv_SetLoginSession(kv_ILoginSession* session);

// The connection to the game server is lost: logs in at the host of an invitation, or reconnects, or tells the player.
void kv_OnConnectionLost(kv_ILoginSession& session);
void kv_LeaveSilentServer();           // it is as good as lost. Nothing without a connection
std::uint32_t kv_ConnectionLostTid();  // what the player reads then: whether the server or the own network is away

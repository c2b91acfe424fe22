/*
 * Decides what happens when the game server is gone: an invitation comes first, then the reconnect
 * overlay, and last a popup that ends the application. The login code is reached through a weak
 * reference, so it may be absent.
 */
#include "protocol/login_session.h"

#include "base/stage_helper.h"
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "platform/trace.h"
#include "protocol/network_util.h"
#include "protocol/sockets/heartbeat.h"

namespace {

kv_Weak<kv_ILoginSession>& current = *new kv_Weak<kv_ILoginSession>;

void TryReConnect(kv_ILoginSession& session) {
  session.restoreNavigationAndHud();
  if (!session.beginInvitedLogin()) return;
  // A guest is treated as having no account channel, whatever the login state says, and so goes
  // straight to LoginToServer().
  switch (session.ChannelType() == kv_LoginChannelType::GUEST ? LOGINSTATE_NONE : session.LoginState()) {
    case LOGINSTATE_NUV_SMARTDEVICE:
    case LOGINSTATE_NUV_LOGINSKIP:
      session.setLoginState(LOGINSTATE_NUV_LOGINSKIP);
      session.InitNuv();
      break;
    case LOGINSTATE_NUV_PC:
      platform::trace("TryReConnect, ReConnectInvite, RequestMaintenance");
      session.RequestNUVLoginCheck_C2QAVWEB();
      break;
    default:
      session.LoginToServer();
  }
}

}  // namespace

kv_Ref<kv_ILoginSession> kv_LoginSession() { return current.lock(); }
void kv_SetLoginSession(kv_ILoginSession* session) { current = session; }

std::uint32_t kv_ConnectionLostTid() {
  return qd_Helper::hasActivatedNetwork() ? kv_ConstTIDs::DB_MAINTENANCE_MESSAGE
                                          : kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING;
}

void kv_OnConnectionLost(kv_ILoginSession& session) {
  if (session.ReConnectInvite()) return TryReConnect(session);
  // The overlay is offered the loss first, and the popup is also held back while a restore is
  // already running.
  if (session.TryRestoreDisconnect() || session.DoingRestoreDisconnecting()) return;
  // Whose login was refused reads why, and may try again.
  const bool isRefused = session.PopupOpenCnt() > 0 && kv_NetworkUtil::LoadingMask() == 0;
  if (!isRefused) session.openExitPopup(kv_TextL10N::INST().Get(kv_ConnectionLostTid()));
}

void kv_LeaveSilentServer() {
  if (!kv_NetworkUtil::PhysicalSocket().Connected()) return;
  kv_NetworkUtil::PhysicalSocket().Close();
  // Stopped before the session hears of the loss, as that may start a new login at once.
  kv_SocketHeartBeat::INST().Stop();
  if (const auto session = kv_LoginSession()) kv_OnConnectionLost(*session);
}

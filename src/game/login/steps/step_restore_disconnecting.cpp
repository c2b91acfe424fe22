/*
 * Brings back a lost connection from a layer above the running game. InUpdate() starts an attempt
 * whenever there is no connection and neither lock nor timer holds it back; signIn() then picks
 * the way to a login, most of which end in connect(). Success sends the version, and
 * TryRequestLoginCheck() asks for the login itself. Failures set a timed lock, after which the
 * next attempt or the question follows. The layer stays until TerminateRestoreDisconnecting()
 * takes it away, and leaving calls m_putPlayerBack unless the service has ended.
 */
#include "game/login/steps/step_restore_disconnecting.h"

#include <fmt/format.h>

#include <optional>

#include "base/capabilities_helper.h"
#include "base/maths/numbers.h"
#include "base/stage_helper.h"
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "engine/render_helper.h"
#include "game/login/invitation.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/server_login.h"
#include "game/login/steps/step_expired_services.h"
#include "game/login/web_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/startup/launcher_popup.h"
#include "game/scenes/web/web_view_helper.h"
#include "platform/trace.h"
#include "protocol/network_util.h"
#include "protocol/web_answer.h"
#include "ui/text/caret_manager.h"

namespace {

using Overlay = Step_RestoreDisconnecting;

constexpr int AUTOMATIC_ATTEMPTS = 4;
// How long InUpdate() holds off: 3 seconds after a refused login, 10 after the socket has failed
// or closed.
constexpr int AFTER_REFUSAL_MS = 3000, AFTER_SOCKET_MS = 10000;
constexpr int NO_WAY_TO_SIGN_IN = 7110001;

struct DevLogin {
  std::string account, password;
};
struct State {
  int disconnectErrorCode = 0;
  std::optional<DevLogin> devLogin;
};
State& state = *new State;

bool isConnected() { return kv_NetworkUtil::PhysicalSocket().Connected(); }

}  // namespace

// --- From outside ---

bool Overlay::TryRestoreDisconnect(kv_Call<> putPlayerBack) {
  // A second layer is never stacked on the first, and a stored error code blocks restoring until
  // it is set to 0 or reset() clears it.
  if (find() || EtcHelper::ReConnectInvite() || !qd_CapabilitiesHelper::IsMobile() || state.disconnectErrorCode != 0)
    return false;
  return kv_NetworkUtil::LoadingMask() != 0 && kv_EngineINST->Enter(kv_Make<Overlay>(std::move(putPlayerBack)));
}

kv_Ref<Overlay> Overlay::find() { return kv_EngineINST ? kv_EngineINST->FindFromClass<Overlay>() : nullptr; }

bool Overlay::TerminateRestoreDisconnecting(int) {
  // This reference keeps the layer alive between the engine's letting go of it and dispose().
  const auto overlay = find();
  if (!overlay) return false;
  kv_EngineINST->Leave(overlay.get());
  overlay->dispose();
  return true;
}

bool Overlay::PrintErrorCode(int errcode) {
  const auto overlay = find();
  if (overlay) overlay->PrintError(errcode);
  return bool(overlay);
}

bool Overlay::failAttempt(int errorId) {
  const auto overlay = find();
  if (overlay) overlay->fail(errorId);
  return bool(overlay);
}

void Overlay::SaveDevLoginInfo(std::string loginID, std::string loginPw) {
  state.devLogin = DevLogin{std::move(loginID), std::move(loginPw)};
}

bool Overlay::IsDevLogin() { return state.devLogin.has_value(); }
int Overlay::DisconnectErrorCode() { return state.disconnectErrorCode; }
void Overlay::setDisconnectErrorCode(int code) { state.disconnectErrorCode = code; }
void Overlay::reset() { state = {}; }

void Overlay::PrintError(int code) const { PrintMessage(fmt::format("error {}", code)); }
void Overlay::PrintMessage(const std::string& message) const { platform::trace("[ReConnect] " + message); }

// --- The layer ---

Step_RestoreDisconnecting::Step_RestoreDisconnecting(kv_Call<> putPlayerBack)
    : m_putPlayerBack(std::move(putPlayerBack)) {
  m_reconnectTimer.ResetForce(0);
}
Step_RestoreDisconnecting::~Step_RestoreDisconnecting() = default;

bool Overlay::OnEntering() {
  if (!kv_CoreScene::OnEntering()) return false;
  kv_CaretManager::EndEdit();  // its field lies above all that is drawn
  qd_LoadingBarHelper::EndLoading();
  qd_LoadingBarHelper::EndSemiLoading();
  return true;
}

void Overlay::OnLeaving() {
  qd_LoadingBarHelper::EndSemiLoading();
  removePopup();
  // This runs however the layer leaves, also when signIn() has found no way to sign in. After the
  // end of the service there is no game to return to.
  if (Step_ExpiredServices::ServicesExpiredType() == Step_ExpiredServices::ELive) m_putPlayerBack();
  kv_CoreScene::OnLeaving();
}

bool Overlay::IsSkipNextRendering() const { return !isConnected(); }

void Overlay::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (!isConnected()) qd_RenderHelper::RenderPatternBG(renderer);
}

void Overlay::InUpdate(double) {
  // attempt() locks without a time, and the answer then sets one, so no second attempt starts
  // while the first awaits its answer.
  if (isConnected() || m_tryingLocker.isLock() || !m_reconnectTimer.CanCycle()) return;
  WebViewHelper::CloseWebView();
  // A count of 3 still tries by itself, and 4 asks. OK raises it further, so after a failed
  // attempt of the player's own the question comes back at once when the lock ends.
  if (m_attempts >= AUTOMATIC_ATTEMPTS) return showPopup();
  PrintMessage(fmt::format("auto retry reconnecting {}", m_attempts));
  attempt();
}

// --- An attempt ---

void Overlay::attempt() {
  qd_LoadingBarHelper::StartSemiLoading();
  if (m_tryingLocker.isLock() || isConnected()) return;
  ++m_attempts;
  // An attempt without a network counts but takes no lock, so the timer alone sets the pace, and
  // the question comes after a few such turns.
  if (!qd_Helper::hasActivatedNetwork()) return;
  m_tryingLocker.lock();
  setVisible(true);
  signIn();
}

void Overlay::signIn() {
  const int loginState = qd_LoginHelper::LoginState();
  const bool isGuest = qd_LoginHelper::IsGuestLogin();
  if (IsDevLogin()) return connect();
  // The order decides for guests: in LOGINSTATE_NUV_LOGINSKIP a guest goes to the operator too,
  // while in LOGINSTATE_NUV_SMARTDEVICE a guest falls through to skipLogin(). The developer login
  // above needs no web request and passes over all of this.
  if (loginState == LOGINSTATE_NUV_LOGINSKIP || (loginState == LOGINSTATE_NUV_SMARTDEVICE && !isGuest))
    return signInAtOperator();
  if (isGuest) return skipLogin();
  if (loginState == LOGINSTATE_PYX_SMARTDEVICE)
    return qd_LoginHelper::HasLoginSkipKey() ? skipLogin() : signInAtPortal();
  PopupHelper::OpenErrorMsgPopup(NO_WAY_TO_SIGN_IN, true);
  TerminateRestoreDisconnecting(-1);
}

// In the browser. Whoever comes back without a login finds the question, and no other page opens by itself.
void Overlay::signInAtPortal() {
  qd_LoginHelper::RequestLoginPYX();
  // The limit is checked in InUpdate() and not in attempt(), so OK still works with a full count.
  m_attempts = AUTOMATIC_ATTEMPTS;
  showPopup();
}

// Its own chain of web requests connects.
void Overlay::signInAtOperator() {
  qd_LoginHelper::setLoginState(LOGINSTATE_NUV_LOGINSKIP);
  NUVHelper::Dispatcher().add<&Overlay::onOperatorSuccess>(NUVHelper::EVENT_LOGIN_SUCCESS, this);
  NUVHelper::Dispatcher().add<&Overlay::onOperatorFailure>(NUVHelper::EVENT_LOGIN_FAIL, this);
  NUVHelper::InitNuv();
}

// Both listeners go at the first answer, since the next attempt adds them again and one event
// would otherwise be heard twice.
void Overlay::onOperatorSuccess() { stopHearingOperator(), onConnected(); }
void Overlay::onOperatorFailure() { stopHearingOperator(), fail(0); }

void Overlay::stopHearingOperator() {
  NUVHelper::Dispatcher().remove<&Overlay::onOperatorSuccess>(NUVHelper::EVENT_LOGIN_SUCCESS, this);
  NUVHelper::Dispatcher().remove<&Overlay::onOperatorFailure>(NUVHelper::EVENT_LOGIN_FAIL, this);
}

void Overlay::skipLogin() {
  const auto answered = [this](const kv_WebAnswer& answer) {
    if (!answer.succeeded()) return fail(kv_LeadingInt(answer.code()));
    qd_LoginHelper::storeSkippedLogin(answer);
    connect();
  };
  qd_LoginHelper::RequestLoginSkip({this, answered},
                                   {this, [this](const platform::IoError& error) { fail(error.id); }});
}

void Overlay::connect() {
  // If another attempt is under way or there is no address, the second callback runs within this
  // call, and the layer stands back just as after a closed socket.
  qd_LoginHelper::LoginToServer({this, [this] { onConnected(); }},
                                {this, [this](const platform::IoError* error) { onClosed(error); }});
}

void Overlay::onConnected() {
  m_lastErrorId = 0;
  qd_LoginHelper::FUNC_ON_CONNECTED();
}

void Overlay::onClosed(const platform::IoError* error) {
  // A null error tells nothing new, so the popup keeps the last known code.
  if (error) m_lastErrorId = error->id;
  standBack();
}

void Overlay::standBack() {
  m_tryingLocker.lock(AFTER_SOCKET_MS);
  removePopup();
  setVisible(false);
}

// No attempt starts while the connection of a refused login stands.
void Overlay::fail(int errorId) {
  // Zero stands for a failure without a code: nothing is traced, and the earlier code stays for
  // the popup.
  if (errorId != 0) PrintError(m_lastErrorId = errorId);
  qd_LoadingBarHelper::EndLoading();  // the operator's kit has started it
  if (isConnected()) kv_NetworkUtil::PhysicalSocket().Close();
  // Replaces the lock without a time that attempt() has taken, so that InUpdate() can go on after
  // the pause.
  m_tryingLocker.lock(AFTER_REFUSAL_MS);
}

void Overlay::TryRequestLoginCheck() {
  // The session key comes before the developer's account. With neither, fail() closes the
  // connection, so that the next attempt signs in anew.
  if (!qd_LoginHelper::GameSessionKey().empty()) qd_LoginHelper::RequestLoginCheck();
  else if (state.devLogin) qd_LoginHelper::sendLogin(state.devLogin->account, state.devLogin->password);
  else fail(0);
}

// --- Retry or quit. It stands on the display list, where the input that the overlay swallows still reaches it. ---

void Overlay::showPopup() {
  const kv_TextL10N& texts = kv_TextL10N::INST();
  std::string text = texts.Get(kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING);
  if (m_lastErrorId != 0) text += fmt::format("\nError Code : #{}", m_lastErrorId);
  // Made once and kept, as removePopup() only takes it off its parent. Its OK button clears the
  // lock with a time of 0 before attempt(), which would otherwise return without trying.
  if (!m_popup)
    m_popup = kv_Make<kv_LauncherPopup>(
        kv_EngineINST->GetOriginalViewPort(), text,
        std::vector<std::string>{texts.Get(kv_ConstTIDs::BTN_OK), texts.Get(kv_ConstTIDs::BTN_CANCEL)},
        std::vector<kv_Call<>>{{this, [this] { m_tryingLocker.lock(0), attempt(); }}, [] { qd_Helper::exit(); }},
        false);
  // A kept popup still has its earlier text, while the error code may have changed since.
  m_popup->setBodyText(text);
  qd_LoadingBarHelper::EndSemiLoading();
  // InUpdate() comes here again and again while the question is open, so the popup is added only
  // if it has no parent yet.
  if (!m_popup->parent()) kv_EngineINST->SwfContainer()->addChild(m_popup);
}

void Overlay::removePopup() {
  if (m_popup) m_popup->removeFromParent();
}

#include "game/session/login_flow.h"

#include "engine/core_engine.h"
#include "game/battle/prologue/step_prologue.h"
#include "game/login/invitation.h"
#include "game/login/login_helper.h"
#include "game/login/login_load.h"
#include "game/login/login_popups.h"
#include "game/login/nuv_helper.h"
#include "game/login/server_login.h"
#include "game/login/steps/step_login.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/login/system_hooks.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_manager.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/ticker/system_messages.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/session/player_return.h"
#include "game/town/step_hometown.h"
#include "platform/loop.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

namespace LoginFlow {
namespace {

using Overlay = Step_RestoreDisconnecting;

// --- The answers ---

class Answers final : public kv_IBase {
 public:
  Answers() {
    SOCKET_SYSTEM::notices().add<&Answers::endSession>(SOCKET_SYSTEM::DISCONNECT, this);
    SOCKET_SYSTEM::notices().add<&Answers::onEmergency>(SOCKET_SYSTEM::EMERGENCY, this);
    LoginLoad::notices().add<&Answers::followLoad>(LoginLoad::VERSION_SENT, this);
    m_watch.onTimer = {this, [this] { listen(); }};
  }

 private:
  // Only from the client's own version on: a login that somebody else sends is not ours to answer.
  void followLoad() {
    m_isTypedLogin = false;
    if (const auto overlay = Overlay::find()) overlay->standBack();
    watch();
    platform::Notifier& load = LoginLoad::notices();
    load.add<&Answers::onVersion>(LoginLoad::VERSION_ACCEPTED, this);
    load.add<&Answers::watch>(LoginLoad::LOGIN_SENT, this);
    load.add<&Answers::onLoggedIn>(LoginLoad::LOGGED_IN, this);
    load.add<&Answers::onNoCharacter>(LoginLoad::NO_CHARACTER, this);
    load.add<&Answers::onComplete>(LoginLoad::COMPLETE, this);
    load.add<&Answers::onFailed>(LoginLoad::FAILED, this);
  }

  void watch() {
    m_heard = kv_NetworkUtil::PhysicalSocket().bytesReceived();
    m_silentSeconds = 0;
    m_watch.start();
  }

  // A server that takes the connection and falls silent is as good as none. On a slow line one list may take minutes,
  // and a busy server long for the first word: after a first login there is nobody who would try again.
  void listen() {
    constexpr std::size_t HEARTBEATS = 200;  // bytes: their answers say nothing of the login
    const int patience = Overlay::DoingRestoreDisconnecting() ? 10 : 30;
    const kv_PSocketManager& server = kv_NetworkUtil::PhysicalSocket();
    ++m_silentSeconds;
    if (server.bytesReceived() > m_heard + HEARTBEATS) m_heard = server.bytesReceived(), m_silentSeconds = 0;
    if (server.Connected() && m_silentSeconds < patience) return;
    m_watch.stop();
    kv_LeaveSilentServer();
  }

  void onVersion() {
    if (const auto overlay = Overlay::find()) return overlay->TryRequestLoginCheck();
    if (qd_LoginHelper::LoginState() != LOGINSTATE_NONE) return qd_LoginHelper::RequestLoginCheck();
    if (EtcHelper::ReConnectInvite()) return EtcHelper::ReConnenctLogin();
    m_isTypedLogin = true;
    if (auto* scene = kv_EngineINST->FindFromClass<Step_Login>()) scene->SendLoginReq();
  }

  void onLoggedIn() {
    watch();
    if (std::exchange(m_isTypedLogin, false))
      Overlay::SaveDevLoginInfo(kv_NetworkUtil::m_strID, kv_NetworkUtil::m_strPass);
    if (!Overlay::DoingRestoreDisconnecting()) qd_LoadingBarHelper::StartLoading();
  }

  void onNoCharacter() {
    m_watch.stop();
    if (hasReturned() || Step_Prologue::INST) return;
    playPrologue(Step_Prologue::STEP_NONE, Step_Prologue::STEP_FIRST);
  }

  void onComplete() {
    m_watch.stop();
    qd_LoginHelper::setLoginUserInfoRecvSucess(true);
    if (hasReturned()) return;
    if (Step_Prologue::IsValidQuestForPrologue()) playPrologue(Step_Prologue::STEP_MAKING_CHAR);
    else Step_Hometown::SwitchStepToHometown();
  }

  // The overlay has put the player back, who had been further than the login screen.
  static bool hasReturned() {
    return Overlay::TerminateRestoreDisconnecting(0) && !dynamic_cast<Step_Login*>(kv_RunningScene());
  }

  void onFailed(int code) {
    m_watch.stop();
    if (Overlay::failAttempt(code)) return;
    if (m_isTypedLogin) showErrorCode(code, false);
    else endSession(code);
  }

  static void playPrologue(int lastStep, int nextStep = Step_Prologue::STEP_NONE) {
    Step_Prologue::_iLastStep = lastStep;
    Step_Prologue::StartUpPrologue(nextStep);
    kv_EngineINST->Enter(Step_Prologue::INST);
  }

  // The close that follows must not bring the overlay, whatever the code: it would cover the popup.
  void endSession(int code) {
    Overlay::setDisconnectErrorCode(code != 0 ? code : -1);
    Overlay::TerminateRestoreDisconnecting(code);
    showErrorCode(code, true);
  }

  void onEmergency(const std::string& message) { EtcHelper::PrintEmergencyNoticeMsg(message); }

  bool m_isTypedLogin = false;    // the server is judging what stands on the login screen, and that may be typed anew
  platform::Timer m_watch{1000};  // from the client's version or login to the end of the load, good or bad
  std::size_t m_heard = 0;        // bytes, at the last sign of life
  int m_silentSeconds = 0;
};

// --- What the network asks for ---

class Session final : public kv_IBase, public kv_ILoginSession {
 public:
  Session() { kv_SetLoginSession(this); }

  std::string GameSessionKey() const override { return qd_LoginHelper::GameSessionKey(); }
  int ChannelType() const override { return qd_LoginHelper::ChannelType(); }
  int LoginState() const override { return qd_LoginHelper::LoginState(); }
  void setLoginState(int state) override { qd_LoginHelper::setLoginState(state); }

  bool ReConnectInvite() const override { return EtcHelper::ReConnectInvite(); }
  void restoreNavigationAndHud() override {
    NaviManager::INSTANCE().Restore(), HudManager::Restore();
    if (Step_Hometown* const town = Step_Hometown::running()) town->showMenu();
  }
  bool beginInvitedLogin() override {
    if (EtcHelper::InviteConnectLoginStep()) return qd_LoginHelper::FUNC_ON_CLOSED(nullptr), false;
    EtcHelper::setInviteConnectLoginStep(true);
    return true;
  }
  void InitNuv() override { NUVHelper::InitNuv(); }
  void RequestNUVLoginCheck_C2QAVWEB() override { NUVHelper::RequestNUVLoginCheck_C2QAVWEB(nullptr); }
  void LoginToServer() override {
    qd_LoginHelper::LoginToServer(qd_LoginHelper::FUNC_ON_CONNECTED, qd_LoginHelper::FUNC_ON_CLOSED);
  }

  bool TryRestoreDisconnect() override { return reconnectPlayer(); }
  bool DoingRestoreDisconnecting() const override { return Overlay::DoingRestoreDisconnecting(); }

  int PopupOpenCnt() const override { return PopupHelper::PopupOpenCnt(); }

  // The back key ends the game too: without a connection nobody can play on.
  void openExitPopup(const std::string& message) override {
    PopupHelper::whenRead([message] {
      if (kv_NetworkUtil::PhysicalSocket().Connected()) return;
      WebViewHelper::CloseWebView();
      if (!kv_UIMgr::_existApplicationExit()) loginDeadEnd(message);
    });
  }

  void openModalPopup(const std::string& message, const std::string& button) override {
    kv_DialogCloser::tell("", message, button);
  }
};

struct State {
  kv_Ref<Answers> answers;
  kv_Ref<Session> session;
};
State& state = *new State;

}  // namespace

void init() {
  state.answers = kv_Make<Answers>();
  state.session = kv_Make<Session>();
}

void reset() {
  state = {};
  qd_LoginHelper::resetServerLogin();
  Overlay::reset();
  Step_Prologue::reset();
}

}  // namespace LoginFlow

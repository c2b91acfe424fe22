/*
 * Leads the player into the social service by the login the game already has, or first asks a
 * guest for an account. A portal login is checked for its link and may be asked a question, while
 * an operator login goes through without one. The steps hand onEntered along and keep no state of
 * their own: what the requests learn is read from qd_DunnetHelper::session() when they answer.
 * Neither way ends the loading overlay after a login that succeeds, so onEntered has to do it. A
 * failure ends the overlay, tells the player and returns to the town.
 */
#include "game/social/dunnet/service_login.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "engine/core_config.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/social/dunnet/dunnet_helper.h"
#include "game/social/dunnet/dunnet_link.h"
#include "game/social/dunnet/operator_login.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace ServiceLogin {

namespace {

constexpr std::uint32_t TID_SIGN_IN = 7120222, TID_KEEP = 7120239, TID_OK = 7110038, TID_BACK = 7120067,
                        TID_LINKED_ONCE = 7120232, TID_NO_CONNECTION = 7120733;

void goBack() { NaviHandler::INSTANCE().OnUI_Root(); }

void fail() { tellFailure(goBack); }

void ask(const std::string& question, kv_Call<> onYes) {
  kv_DialogCloser::ask(question, localText(TID_OK), std::move(onYes), localText(TID_BACK), goBack);
}

// --- By the channel ---

void enterByPortal(const kv_Call<>& onEntered) {
  // The overlay is started again here, because checkPortalLink() ended it to let the question be
  // seen.
  qd_LoadingBarHelper::StartSemiLoading();
  qd_DunnetHelper::RequestCertificateWithPyxSessionKey({onEntered, fail, fail});
}

void checkPortalLink(const kv_Call<>& onEntered) {
  const auto onChecked = [onEntered] {
    // The overlay has to go before anything is asked. The session is read only now, since the
    // check has just filled it.
    qd_LoadingBarHelper::EndSemiLoading();
    const auto& session = qd_DunnetHelper::session();
    if (session.IsMaintenance) return fail();
    if (session.IsConnected) onEntered();
    if (session.pyxKey.empty()) return fail();
    ask(localText(TID_LINKED_ONCE), [onEntered] { enterByPortal(onEntered); });
  };
  qd_LoadingBarHelper::StartSemiLoading();
  qd_DunnetHelper::RequestCheckConnectedWithPYX(onChecked, fail, fail);
}

void enterByOperator(const kv_Call<>& onEntered) {
  qd_LoadingBarHelper::StartSemiLoading();
  const auto logIn = [onEntered] { NUVHelper::RequestNUVToDunnetLogin(onEntered, fail, fail); };
  const auto& session = qd_DunnetHelper::session();
  // A key that is still prepared in a logged-in session is used at once; otherwise Prepare()
  // fetches fresh keys and goes on to the same logIn.
  if (!session.preparedKey.empty() && session.IsLoggedIn) return logIn();
  qd_DunnetHelper::Prepare({logIn, fail, fail, false});
}

void logIn(const kv_Call<>& onEntered) {
  // The PC and the smart device states of a channel share one way. A state that belongs to neither
  // channel ends in the failure message, not in silence.
  switch (qd_LoginHelper::LoginState()) {
    case LOGINSTATE_PYX_PC:
    case LOGINSTATE_PYX_SMARTDEVICE:
      return checkPortalLink(onEntered);
    case LOGINSTATE_NUV_PC:
    case LOGINSTATE_NUV_SMARTDEVICE:
      return enterByOperator(onEntered);
    default:
      fail();
  }
}

// --- Guests ---

// The linking tells of its end by itself. Its login comes before that, when the service would still refuse the player:
// the next visit logs in.
void askForOperatorId() {
  if (qd_LoginHelper::LoginState() != LOGINSTATE_NUV_SMARTDEVICE) return;
  const auto link = [] {
    // The town comes back first, so the linking runs above it and the player is already there when
    // it ends.
    goBack();
    NUVHelper::Nuv_Id_LinkFlow();
  };
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::BIG_WINDOW_FORM_POPUP,
                                            {.data = {localText(kv_ConstTIDs::ID_LINK_FLOW_ASK)},
                                             .handlers = {closer.closing(goBack), closer.closing(link)},
                                             .refusal = closer.closing(goBack)}));
}

// A guest's login names no channel, so the edition decides.
void askGuest() {
  const std::string question = localText(TID_SIGN_IN) + localText(TID_KEEP);
  // The state is rewritten before the next test reads it, and askForOperatorId() tests it once
  // more after the player's consent. Without this a guest of that edition would get no operator
  // question.
  if (qd_LoginHelper::LoginState() == LOGINSTATE_NUV_IDLINK_FLOW || NUVHelper::IsNUV())
    qd_LoginHelper::setLoginState(LOGINSTATE_NUV_SMARTDEVICE);
  if (qd_LoginHelper::LoginState() == LOGINSTATE_NUV_SMARTDEVICE) return ask(question, askForOperatorId);
  if (qd_LoginHelper::IsUsePyxLogin() || kv_CoreConfig::INST->use_pyx_login())
    return ask(question, [] {
      goBack();
      kv_UIMgr::INST->ckey_active(UIFileCID::PrepareLogin);
    });
  goBack();
}

}  // namespace

void tellFailure(kv_Call<> onTold) {
  // The overlay ends before either message. For maintenance onTold runs at once, with the dialog
  // still open; for a lost connection it is handed to the dialog.
  qd_LoadingBarHelper::EndSemiLoading();
  if (qd_DunnetHelper::session().IsMaintenance) {
    qd_DunnetHelper::ShowDunnetMaintenanceDialog();
    onTold();
  } else {
    kv_DialogCloser::tell("", localText(TID_NO_CONNECTION), localText(TID_OK), std::move(onTold));
  }
}

void begin(kv_Call<> onEntered) { qd_LoginHelper::IsGuestLogin() ? askGuest() : logIn(onEntered); }

}  // namespace ServiceLogin

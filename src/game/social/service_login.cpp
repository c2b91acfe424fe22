/*
 * Leads the player into the social service by the way that fits the login, and calls onEntered on
 * success. Guests are first asked to sign in, others go straight to logIn, which picks the portal
 * or the operator by the login state. A guest who links an operator id comes back to logIn through
 * LinkedGuest, once the kit reports success. Failures and refusals lead back to the root screen.
 */
#include "game/social/service_login.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/scenes/navigation/navi_handler.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/social/dunnet_helper.h"
#include "game/social/dunnet_link.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

namespace ServiceLogin {

namespace {

constexpr std::uint32_t TID_SIGN_IN = 7120222, TID_KEEP = 7120239, TID_OK = 7110038, TID_BACK = 7120067,
                        TID_LINKED_ONCE = 7120232, TID_NO_CONNECTION = 7120733;

const std::string& text(std::uint32_t id) { return kv_TextL10N::INST().Get(id); }

void goBack() { NaviHandler::INSTANCE().OnUI_Root(); }

// Takes away the loading display that enterByPortal or enterByOperator started, then tells of the
// failure. The player goes back only through the dialog's button.
void tellFailure() {
  qd_LoadingBarHelper::EndSemiLoading();
  kv_DialogCloser::tell("", text(TID_NO_CONNECTION), text(TID_OK), goBack);
}

// The service's maintenance has a dialog of its own.
void onDropped() {
  // A dropped connection counts as a plain failure unless the session is marked as under
  // maintenance.
  if (!qd_DunnetHelper::session().IsMaintenance) return tellFailure();
  qd_DunnetHelper::ShowDunnetMaintenanceDialog();
  goBack();
}

// Only a yes goes on to onYes. The other button leads back to the root screen, so callers need no
// handler for a refusal.
void ask(const std::string& question, kv_Call<> onYes) {
  kv_DialogCloser::ask(question, text(TID_OK), std::move(onYes), text(TID_BACK), goBack);
}

// --- By the channel ---

void enterByPortal(const kv_Call<>& onEntered) {
  qd_LoadingBarHelper::StartSemiLoading();
  qd_DunnetHelper::RequestCertificateWithPyxSessionKey({onEntered, tellFailure, onDropped});
}

void checkPortalLink(const kv_Call<>& onEntered) {
  const auto onChecked = [onEntered] {
    const auto& session = qd_DunnetHelper::session();
    if (session.IsMaintenance) return onDropped();
    if (session.IsConnected) onEntered();
    if (session.pyxKey.empty()) return tellFailure();
    ask(text(TID_LINKED_ONCE), [onEntered] { enterByPortal(onEntered); });
  };
  qd_DunnetHelper::session().IsMaintenance = false;  // the answer tells anew
  qd_DunnetHelper::RequestCheckConnectedWithPYX(onChecked, tellFailure, onDropped);
}

void enterByOperator(const kv_Call<>& onEntered) {
  qd_LoadingBarHelper::StartSemiLoading();
  const auto logIn = [onEntered] { NUVHelper::RequestNUVToDunnetLogin(onEntered, tellFailure, onDropped); };
  const auto& session = qd_DunnetHelper::session();
  // The preparation is skipped only when a key is at hand and the session is logged in. With a key
  // but no login it runs again, and logIn follows when it succeeds.
  if (!session.preparedKey.empty() && session.IsLoggedIn) return logIn();
  qd_DunnetHelper::Prepare({logIn, tellFailure, onDropped, false});
}

void logIn(const kv_Call<>& onEntered) {
  // The state is read at the time of the call, so a guest who comes here after linking is sent by
  // the new state, not by the one the guest began with.
  switch (qd_LoginHelper::LoginState()) {
    case LOGINSTATE_PYX_PC:
    case LOGINSTATE_PYX_SMARTDEVICE:
      return checkPortalLink(onEntered);
    case LOGINSTATE_NUV_PC:
    case LOGINSTATE_NUV_SMARTDEVICE:
      return enterByOperator(onEntered);
    default:
      tellFailure();
  }
}

// --- Guests ---

// Hears how the operator's kit ends, once.
class LinkedGuest final : public kv_IBase {
 public:
  // At most one guest waits. A newer call stops the listener before it, so one event can't call
  // two onEntered. The dispatcher is given a bare pointer, and the static reference keeps the
  // object alive until the next call.
  static void await(const kv_Call<>& onEntered) {
    static kv_Ref<LinkedGuest>& waiting = *new kv_Ref<LinkedGuest>;
    if (waiting) waiting->stop();
    waiting = kv_Make<LinkedGuest>();
    waiting->m_onEntered = onEntered;
    NUVHelper::Dispatcher().add<&LinkedGuest::onSuccess>(NUVHelper::EVENT_LOGIN_SUCCESS, waiting.get());
    NUVHelper::Dispatcher().add<&LinkedGuest::onFail>(NUVHelper::EVENT_LOGIN_FAIL, waiting.get());
  }
  // Listening ends before the login starts or the failure is told, so a login event raised on the
  // way doesn't come back here.
  void onSuccess() { stop(), logIn(m_onEntered); }
  void onFail() { stop(), tellFailure(); }

 private:
  // Also runs from await for an object that has already ended, so the same listeners may be
  // removed twice.
  void stop() {
    NUVHelper::Dispatcher().remove<&LinkedGuest::onSuccess>(NUVHelper::EVENT_LOGIN_SUCCESS, this);
    NUVHelper::Dispatcher().remove<&LinkedGuest::onFail>(NUVHelper::EVENT_LOGIN_FAIL, this);
  }

  kv_Call<> m_onEntered;
};

void askForOperatorId(const kv_Call<>& onEntered) {
  // The answer to the question comes some time after it was asked, so the state is checked again.
  // If it has changed, nothing more happens.
  if (qd_LoginHelper::LoginState() != LOGINSTATE_NUV_SMARTDEVICE) return;
  const auto link = [onEntered] {
    goBack();
    // Listening starts before the kit does, or an early result would be missed.
    LinkedGuest::await(onEntered);
    NUVHelper::Nuv_Id_LinkFlow();
  };
  kv_DialogCloser closer;
  closer.watch(kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::BIG_WINDOW_FORM_POPUP, "",
                                            UILayerGroup::TOP, {text(kv_ConstTIDs::ID_LINK_FLOW_ASK)},
                                            {closer.closing(goBack), closer.closing(link)}));
}

// A guest's login names no channel, so the edition decides.
void askGuest(const kv_Call<>& onEntered) {
  const std::string question = text(TID_SIGN_IN) + text(TID_KEEP);
  // Brings both cases to the one state that the next test, askForOperatorId and logIn look for.
  // LOGINSTATE_NUV_IDLINK_FLOW, for example, becomes LOGINSTATE_NUV_SMARTDEVICE, so the guest is
  // offered the operator's link.
  if (qd_LoginHelper::LoginState() == LOGINSTATE_NUV_IDLINK_FLOW || NUVHelper::IsNUV())
    qd_LoginHelper::setLoginState(LOGINSTATE_NUV_SMARTDEVICE);
  if (qd_LoginHelper::LoginState() == LOGINSTATE_NUV_SMARTDEVICE)
    return ask(question, [onEntered] { askForOperatorId(onEntered); });
  // A yes only opens the login screen. onEntered isn't handed on, so this way doesn't lead on into
  // the service by itself.
  if (qd_LoginHelper::IsUsePyxLogin() || kv_CoreConfig::INST->use_pyx_login())
    return ask(question, [] { kv_UIMgr::INST->ckey_active(UIFileCID::PrepareLogin); });
  goBack();
}

}  // namespace

void begin(kv_Call<> onEntered) { qd_LoginHelper::IsGuestLogin() ? askGuest(onEntered) : logIn(onEntered); }

}  // namespace ServiceLogin

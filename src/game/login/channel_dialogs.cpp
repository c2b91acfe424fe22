/*
 * Opens the popups in which a player picks or changes the way of signing in, and starts the login
 * that follows. An opener hands its popup a list of handlers, which close it around the next step.
 * A start sets the login state before it calls the login service. A guest's channel is left as it
 * is while an account is being linked, so the guest account stays known until then.
 */
#include <memory>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "engine/core_config.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/web_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "ui/popups/popup_manager.h"
#include "ui/ui_mgr.h"

namespace qd_LoginHelper {
namespace {

constexpr std::string_view CHANNEL_CHOICE = "media/UI/bin/popup/channeling_select_pop.ui.xml",
                           LINK_QUESTION = "media/ui/bin/popup/big_window_popup.ui.xml";

// A dialog whose buttons are in its content. Copies mean the same one, so its handlers can close it.
class Dialog {
 public:
  kv_Ref<kv_PopupWindow> open(std::string_view content, std::vector<kv_UIValue> data,
                              std::vector<kv_UIHandler> handlers) const {
    const auto window = kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01, content,
                                                     {.data = std::move(data), .handlers = std::move(handlers)});
    *m_window = window.get();
    return window;
  }

  // A handler that closes it, between two other things.
  kv_UIHandler closing(kv_Call<> before = nullptr, kv_Call<> after = nullptr) const {
    // The cell is captured, not the Dialog, which is a local of the opener and gone by the time of
    // a click. Both calls run unchecked, so an empty kv_Call must be harmless to call.
    return [=, window = m_window] {
      before();
      kv_PopupManager::INST->Close(*window);
      after();
    };
  }

 private:
  std::shared_ptr<kv_Weak<kv_PopupWindow>> m_window = std::make_shared<kv_Weak<kv_PopupWindow>>();
};

void linkToOperator() {
  endPortalLogin();
  setLoginState(LOGINSTATE_NUV_IDLINK_FLOW);
  NUVHelper::InitNuv();
}

void linkGuest() {
  kv_UIMgr::INST->ckey_deActive(UIFileCID::PrepareLogin);
  // A state that already names PYX needs no question.
  if (IsUsePyxLogin()) return RequestLoginPYX();
  // A guest's state names no channel, so the edition decides.
  if (!NUVHelper::IsNUV()) return kv_CoreConfig::INST->use_pyx_login() ? RequestLoginPYX() : void();
  const Dialog dialog;
  dialog.open(LINK_QUESTION, {kv_TextL10N::INST().Get(kv_ConstTIDs::ID_LINK_FLOW_ASK)},
              {dialog.closing(), dialog.closing(nullptr, linkToOperator)});
}

}  // namespace

kv_Ref<kv_PopupWindow> PopupSelectChannelingDialog(kv_Call<> onSelectPyx, kv_Call<> onSelectNuv) {
  const Dialog dialog;
  // The first two handlers go in as they are: closing the popup after a choice is up to the
  // caller, who gets it returned.
  return dialog.open(CHANNEL_CHOICE, {}, {onSelectPyx, onSelectNuv, dialog.closing()});
}

void ProcessLoginSequence_MobileNuv() {
  // A guest takes the linking path, which neither sets a channel nor starts the loading overlay.
  if (hasGuestAccount()) return linkToOperator();
  endPortalLogin();
  setChannelType(kv_LoginChannelType::NUV);
  setLoginState(LOGINSTATE_NUV_SMARTDEVICE);
  qd_LoadingBarHelper::StartSemiLoading();
  NUVHelper::InitNuv();
}

void ProcessLoginSequence_MobilePyx() {
  if (!hasGuestAccount()) setChannelType(kv_LoginChannelType::PYX);
  setLoginState(LOGINSTATE_PYX_SMARTDEVICE);
  RequestLoginPYX();
}

bool OpenSuggestLogin(kv_Call<> onContinue, kv_Call<> onLogin) {
  // False means that no popup was opened and neither call will run, so the caller goes on by
  // itself. After true, the first handler only closes, the second runs `onContinue`, and the third
  // runs `onLogin`, closes and then links the guest.
  if (!IsGuestLogin()) return false;
  const Dialog dialog;
  dialog.open(kv_ConstVars::BILLINGSTORE_RES_SUGGESTLOGIN,
              {kv_TextL10N::INST().Get(kv_ConstTIDs::LOGINHELPER_SUGGESTLOGIN_DESC)},
              {dialog.closing(), dialog.closing(std::move(onContinue)), dialog.closing(std::move(onLogin), linkGuest)});
  return true;
}

}  // namespace qd_LoginHelper

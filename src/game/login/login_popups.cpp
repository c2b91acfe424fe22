/*
 * Decides what happens when a login cannot go on. The short forms of loginDeadEnd fill in a text
 * or a button and end in the one with a title. That one first offers the failure to the reconnect
 * overlay, then to the way back from an invitation, and shows a popup only when both decline.
 */
#include "game/login/login_popups.h"

#include "base/stage_helper.h"
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/login/invitation.h"
#include "game/login/login_helper.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "protocol/network_util.h"
#include "protocol/web_answer.h"
#include "ui/popups/popup_manager.h"
#include "ui/ui_mgr.h"

void awaitLogin() {
  // One developer login comes here twice, from connect and from SendLoginReq; the overlay is
  // started once.
  if (!qd_LoadingBarHelper::NowLoading()) qd_LoadingBarHelper::StartSemiLoading();
}

// For the player that is a lost connection like any other, and the server before the host's may still answer. True when
// the overlay has taken over.
static bool comesBackFromInvitation() {
  if (!EtcHelper::ReConnectInvite()) return false;
  // Cleared before the attempt, so that a further dead end is not taken for the same invitation
  // again.
  EtcHelper::setReConnectInvite(false);
  EtcHelper::setInviteConnectLoginStep(false);
  kv_NetworkUtil::Set_LoadingMask(ELOAD_STATE::LOGIN);  // which tells that the player was in the game
  const auto session = kv_LoginSession();
  return session && session->TryRestoreDisconnect();
}

void loginDeadEnd(std::string_view text, kv_Call<> beforeExit) {
  loginDeadEnd("", text, kv_TextL10N::INST().Get(kv_ConstTIDs::BTN_OK_02), std::move(beforeExit));
}

void loginDeadEnd(const kv_WebAnswer& answer) {
  const std::string& text = kv_TextL10N::INST().Get(kv_ConstTIDs::LOGINHELPER_INVOKEPC_ARGUMENTS_ERROR);
  // A code is added only if there is one and it tells of a failure: "013" gives a second line
  // "Error Code : #013".
  loginDeadEnd(answer.code().empty() || answer.succeeded() ? text : text + "\nError Code : #" + answer.code());
}

bool refusesAccount(std::string_view code) {
  constexpr std::uint32_t TID_LOCKED = 7120802, TID_DELETED = 7120803;
  // "006" shows the text for locked, "007" the one for deleted. After any other code the caller
  // goes on.
  if (code != "006" && code != "007") return false;
  loginDeadEnd(kv_TextL10N::INST().Get(code == "006" ? TID_LOCKED : TID_DELETED));
  return true;
}

void loginDeadEnd(std::string_view title, std::string_view text, std::string_view button, kv_Call<> beforeExit) {
  // The order matters: while the reconnect overlay takes the failure, the invitation's flags stay
  // untouched.
  if (Step_RestoreDisconnecting::failAttempt() || comesBackFromInvitation()) return;
  endLoadingOverlays();
  if (!kv_PopupManager::INST) return;
  // Here `button` and `beforeExit` are dropped, since the application does not end.
  if (qd_LoginHelper::LoginState() == LOGINSTATE_NUV_IDLINK_FLOW)
    return PopupHelper::OpenPopupStype1InputString(title, text);
  const kv_Call<> exit = [beforeExit = std::move(beforeExit)] {
    beforeExit();
    qd_Helper::exit();
  };
  markAsLastPopup(kv_PopupManager::INST->PopupCommonDialog_Style_1(title, text, std::string(button), exit).get());
}

void markAsLastPopup(kv_PopupWindow* popup) {
  // With no popup there is nothing to click, so the application ends at once.
  if (!popup) return qd_Helper::exit();
  kv_UIMgr::setExistApplicationExit(popup);
}

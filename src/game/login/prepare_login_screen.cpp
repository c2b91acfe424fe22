/*
 * Wires a screen whose two form entries sign a player in as a guest or open a dialog of two
 * account channels. A chosen channel starts the semi loading, then the login, and after that
 * closes the dialog and the screen. The back key asks whether to exit, and the achievements button
 * is enabled if the document has one.
 */
#include "game/login/prepare_login_screen.h"

#include <memory>

#include "data/enums/screen_ids.h"
#include "game/login/ane_helper.h"
#include "game/login/web_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "sound/bgm_player.h"
#include "ui/documents/data_forms.h"
#include "ui/popups/popup_manager.h"
#include "ui/ui_mgr.h"

namespace {

void chooseChannel() {
  // Both choices are built before the dialog exists, so they share this slot, which is filled once
  // the popup has been made.
  const auto dialog = std::make_shared<kv_Weak<kv_PopupWindow>>();
  const auto choice = [dialog](void (*signIn)()) {
    return [dialog, signIn] {
      qd_LoadingBarHelper::StartSemiLoading();
      signIn();
      kv_PopupManager::INST->Close(std::exchange(*dialog, {}));
      kv_UIMgr::INST->ckey_deActive(UIFileCID::PrepareLogin);
    };
  };
  using namespace qd_LoginHelper;
  *dialog =
      PopupSelectChannelingDialog(choice(ProcessLoginSequence_MobilePyx), choice(ProcessLoginSequence_MobileNuv)).get();
}

}  // namespace

void PrepareLogin_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  outlivesPages = true;
  DataFormContainer().setEventFormSource({{this, [this] { playAsGuest(); }}, [] { chooseChannel(); }});
  if (kv_CoreControl* const achievements = FindCustomId("image_gpg")) {
    onClick("image_gpg", [] { ANEHelper::ShowAchievement(); });
    qd_UIDataSettingHelper::SetEnableUI(achievements, true);
  }
  SetBackKey(BackKeyHelper::BackKeyBreakFunction([] { PopupHelper::askToExit("Exit?"); }));
}

void PrepareLogin_UI::ActivedCall() { kv_PlayerUIBgm::INST().IsChangedToSceneBgm = false; }

void PrepareLogin_UI::playAsGuest() {
  // Read first, so that nothing of this object is needed after the login call.
  const std::uint32_t id = GetID();
  qd_LoginHelper::GuestLogin();
  kv_UIMgr::INST->DeActive(id);
}

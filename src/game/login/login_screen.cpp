#include "game/login/login_screen.h"

#include "files/local_storage.h"
#include "game/fillers/panel.h"
#include "game/login/login_helper.h"
#include "game/scenes/ane_helper.h"
#include "ui/text/font_mgr.h"

namespace {

bool signsInByChannel() {
  const int state = qd_LoginHelper::LoginState();
  return state >= LOGINSTATE_PYX_PC && state <= LOGINSTATE_NUV_SMARTDEVICE;
}

}  // namespace

Login_UI::Login_UI() : m_fontSwitchBefore(std::exchange(kv_FontMgr::ForceUsingDefaultFont, true)) {}

// One that was never shown has not closed either.
void Login_UI::dispose() {
  restoreFont();
  kv_CoreLayerUI::dispose();
}

void Login_UI::restoreFont() {
  if (const auto before = std::exchange(m_fontSwitchBefore, std::nullopt)) kv_FontMgr::ForceUsingDefaultFont = *before;
}

void Login_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  if (const auto account = kv_LocalStorage::INST().GetText(kv_StorageType::E_STORAGE_TYPE_DEV_CASH_ID))
    Set_UILabelText("input_id", *account);
  Set_UILabelText("label_version", "");
  if (kv_CoreControl* const achievements = FindCustomId("image_gpg")) {
    onClick("image_gpg", [] { ANEHelper::ShowAchievement(); });
    qd_UIDataSettingHelper::SetEnableUI(achievements, true);
  }
  showFields(!signsInByChannel());
  SetFullScreen(true);
  SetBackKey(BackKeyHelper::BackKeyContinueNone());  // the scene below asks whether to end
}

void Login_UI::showFields(bool shown) {
  for (const char* frame : {"slice_id", "slice_pw"}) Set_UIControlVisible(frame, shown);
  for (const char* field : {"input_id", "input_pw"}) Set_UIControlVisible(field, shown), Set_UIEnable(field, shown);
}

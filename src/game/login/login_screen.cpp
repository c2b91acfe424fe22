/*
 * Runs the start screen and the developer login. A click or Enter passes the click lock and
 * Change_LoginState, and then tryLogin remembers the fields. Over an open connection it sends the
 * login directly; otherwise it connects and sends the version, whose answer leads to SendLoginReq.
 * The switch for the default font is global, so the screen saves the old value when it is made and
 * puts it back when it closes or is disposed of.
 */
#include "game/login/login_screen.h"

#include "data/constants/const_tids.h"
#include "engine/core_config.h"
#include "engine/keyboard.h"
#include "engine/vars.h"
#include "files/local_storage.h"
#include "game/login/ane_helper.h"
#include "game/login/login_helper.h"
#include "game/login/login_popups.h"
#include "game/login/server_attempt.h"
#include "game/login/server_login.h"
#include "game/login/web_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "platform/system/secrets.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/caret_manager.h"
#include "ui/text/font_mgr.h"
#include "ui/text/text_input.h"

using qd_UIDataSettingHelper::localText;

namespace {

constexpr int CLICK_LOCK_MS = 2000;
constexpr std::uint32_t TID_FILL_IN = 7690021;
constexpr const char* PASSWORD_SECRET = "developer_password";

void rememberPassword(const std::string& password) {
  // Stored in the secrets first, and only then is the plain copy freed.
  platform::secrets().put(PASSWORD_SECRET, password);
  kv_LocalStorage::INST().Free(kv_StorageType::E_STORAGE_TYPE_DEV_CASH_PW, 0);
}

// Earlier versions have left it in the local storage.
std::string rememberedPassword() {
  // A plain copy is moved at the first reading; later readings find none and go straight to the
  // secrets.
  if (const auto plain = kv_LocalStorage::INST().GetText(kv_StorageType::E_STORAGE_TYPE_DEV_CASH_PW))
    rememberPassword(*plain);
  return platform::secrets().get(PASSWORD_SECRET).value_or("");
}

void tell(std::uint32_t text) { kv_DialogCloser::tell("", localText(text), localText(kv_ConstTIDs::BTN_OK_02)); }

// The fields are still there: it may be tried again.
void tellUnreachable() {
  // The overlay from awaitLogin must go, or the player could not try again.
  qd_LoadingBarHelper::EndSemiLoading();
  tell(kv_ConnectionLostTid());
}

bool signsInByChannel() {
  const int state = qd_LoginHelper::LoginState();
  // Compares by order, so the enumerators between these two must all be logins by channel.
  return state >= LOGINSTATE_PYX_PC && state <= LOGINSTATE_NUV_SMARTDEVICE;
}

}  // namespace

// Saves the old value and switches the default font on in one step.
Login_UI::Login_UI() : m_fontSwitchBefore(std::exchange(kv_FontMgr::ForceUsingDefaultFont, true)) {}

// Defined here because the header only declares ServerAttempt and kv_TextInput, whose full types
// are known in this file.
Login_UI::~Login_UI() = default;

// One that was never shown has not closed either.
void Login_UI::dispose() {
  restoreFont();
  m_attempt = nullptr;
  kv_CoreLayerUI::dispose();
}

void Login_UI::restoreFont() {
  // The exchange empties the saved value, so the font is put back once: a dispose after the close
  // changes nothing, even if another screen has set the switch since.
  if (const auto before = std::exchange(m_fontSwitchBefore, std::nullopt)) kv_FontMgr::ForceUsingDefaultFont = *before;
}

void Login_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("input_id", m_inputID);
  bind("input_pw", m_inputPW);
  bind("btn_ok", m_btnOK);
  onClick("btn_ok", [this] { onStart(); });
  // The password is looked up only when an account was remembered.
  if (const auto account = kv_LocalStorage::INST().GetText(kv_StorageType::E_STORAGE_TYPE_DEV_CASH_ID)) {
    m_inputID->setText(*account);
    m_inputPW->setText(rememberedPassword());
  }
  Set_UILabelText("label_version", "");
  // The layout may lack this control.
  if (kv_CoreControl* const achievements = FindCustomId("image_gpg")) {
    onClick("image_gpg", [] { ANEHelper::ShowAchievement(); });
    qd_UIDataSettingHelper::SetEnableUI(achievements, true);
  }
  // For a login by channel only the start button is of use, so the fields are hidden.
  showFields(!signsInByChannel());
  SetFullScreen(true);
  SetBackKey(BackKeyHelper::BackKeyContinueNone());  // the scene below asks whether to end
}

void Login_UI::showFields(bool shown) {
  for (const char* frame : {"slice_id", "slice_pw"}) Set_UIControlVisible(frame, shown);
  // Hidden fields are disabled as well.
  for (const char* field : {"input_id", "input_pw"}) Set_UIControlVisible(field, shown), Set_UIEnable(field, shown);
}

void Login_UI::ActivedCall() {
  // Starts with the remembered account and without a click, past the click lock and
  // Change_LoginState. If a field is empty, nothing happens.
  if (kv_Vars::Skip_Login) tryLogin();
}

void Login_UI::PrintSystemMessage(const std::optional<std::string>& text, const std::vector<std::string>& values) {
  if (!text) return;
  // "Error" with the values "5" and "7" becomes "Error 5 7".
  std::string message = *text;
  for (const std::string& value : values) message += ' ' + value;
  // The labels sit two levels below the button, and each of them gets the text. m_btnOK is bound
  // in InitializedCall, so that must have run.
  for (const auto& look : m_btnOK->Children())
    for (const auto& child : look->Children())
      if (auto* caption = dynamic_cast<kv_TextLabel*>(child.get())) caption->setText(message);
}

int Login_UI::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  constexpr int ENTER = 13;
  // Enter counts only while a field is being edited. The event goes on to the base class in any
  // case.
  if (keyboard.IsKeyUpOnce(ENTER) && kv_CaretManager::IsEditing()) {
    kv_CaretManager::EndEdit();
    onStart();
  }
  return kv_CoreLayerUI::OnKeyboardEventProc(keyboard, device);
}

void Login_UI::onStart() {
  if (m_clickLocker.isLock()) return;
  // A second click after 1500 ms is dropped, one after 2500 ms counts.
  m_clickLocker.lock(CLICK_LOCK_MS);
  // The developer login is handed over as a call, so the fields are read when it runs and not at
  // the click.
  qd_LoginHelper::Change_LoginState({this, [this] { isFilledIn() ? tryLogin() : tell(TID_FILL_IN); }});
}

// --- The developer login ---

bool Login_UI::isFilledIn() const { return !m_inputID->text().empty() && !m_inputPW->text().empty(); }

void Login_UI::tryLogin() {
  if (!isFilledIn()) return;
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_DEV_CASH_ID, 0, m_inputID->text());
  rememberPassword(m_inputPW->text());
  // On an open connection the version is not sent again.
  if (kv_NetworkUtil::PhysicalSocket().Connected()) SendLoginReq();
  else connect();
}

// The version's answer leads to SendLoginReq.
void Login_UI::connect() {
  const kv_CoreConfig& config = *kv_CoreConfig::INST;
  // An attempt still running is not replaced. Both checks come before awaitLogin, so that no
  // overlay stays up when nothing is begun.
  if ((m_attempt && !m_attempt->IsGone()) || config.server_address().empty()) return;
  awaitLogin();
  // Neither callback captures the screen, so they do not depend on its still being there.
  m_attempt = kv_Make<ServerAttempt>(
      config.server_address(), config.server_port(), [] { qd_LoginHelper::sendVersion(false); },
      [](const platform::IoError*) { tellUnreachable(); });
}

void Login_UI::SendLoginReq() {
  // Checked again, because the fields can change between the connecting and the version's answer.
  if (!isFilledIn()) return;
  awaitLogin();
  qd_LoginHelper::sendLogin(m_inputID->text(), m_inputPW->text());
  // Kept for EtcHelper::ReConnenctLogin, which signs in with them again.
  kv_NetworkUtil::m_strID = m_inputID->text();
  kv_NetworkUtil::m_strPass = m_inputPW->text();
}

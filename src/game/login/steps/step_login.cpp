/*
 * Ties the login screen to the life of a scene: the constructor creates it, entering activates it,
 * leaving deactivates it and disposing destroys it. The other methods reach it through screen(),
 * as it can vanish earlier than the scene.
 */
#include "game/login/steps/step_login.h"

#include "data/constants/const_vars.h"
#include "engine/keyboard.h"
#include "game/fillers/buffs/expire_coupon_popup.h"
#include "game/login/login_screen.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "objects/result.h"
#include "ui/ui_mgr.h"

Step_Login::Step_Login()
    : m_uidLogin(kv_UIMgr::INST->CreateUI_Immediately<Login_UI>(kv_ConstVars::LOGIN_UI_RES, UILayerGroup::NORMAL)) {
  ExpireCouponBuffPopupHelper::InitFlagOn();
}

Step_Login::~Step_Login() = default;

void Step_Login::dispose() {
  if (screen()) kv_UIMgr::INST->Destroy(m_uidLogin.get());
  Step_CoreRunning::dispose();
}

// A reference that is set does not prove that the screen lives, since it still holds one that has
// been destroyed. Use this instead of m_uidLogin.
Login_UI* Step_Login::screen() const { return m_uidLogin && !m_uidLogin->IsGone() ? m_uidLogin.get() : nullptr; }

void Step_Login::SendLoginReq() {
  if (screen()) screen()->SendLoginReq();
}

std::optional<Step_Login::URLRequest> Step_Login::CreateURLRequest(std::string url, std::string contentType,
                                                                   std::string method, platform::HttpFields header,
                                                                   platform::HttpFields variables) {
  if (url.empty()) return std::nullopt;
  return URLRequest{std::move(url), std::move(contentType), std::move(method), std::move(header), std::move(variables)};
}

bool Step_Login::OnEntering() {
  if (!Step_CoreRunning::OnEntering()) return false;
  // Entering still succeeds without a screen, and the loading display is ended in both cases.
  if (!screen()) endForLostContent();  // its document is missing
  else if (!kv_UIMgr::INST->IsExistActivated(m_uidLogin->GetID())) kv_UIMgr::INST->Active(m_uidLogin->GetID());
  qd_LoadingBarHelper::EndLoading();
  return true;
}

void Step_Login::OnLeaving() {
  if (screen() && kv_UIMgr::INST->IsExistActivated(m_uidLogin->GetID())) kv_UIMgr::INST->DeActive(m_uidLogin->GetID());
  Step_CoreRunning::OnLeaving();
}

int Step_Login::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  const int result = Step_CoreRunning::OnKeyboardEventProc(keyboard, device);
  // The base class goes first. The question comes only if it lets the event pass on and the back
  // key has just been released; otherwise its result is returned unchanged.
  if (result != kv_ReturnCodeType::S_OK_CONTINUE || !keyboard.IsKeyUpOnce(kv_BackKey::KEY)) return result;
  PopupConfirmExit();
  return kv_ReturnCodeType::S_OK_BREAK;
}

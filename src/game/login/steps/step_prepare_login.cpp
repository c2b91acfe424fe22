/*
 * Hands itself on entering to the login code, which calls back for the choice screen or for the
 * login in the browser. The screen is destroyed on leaving, and again on disposal in case one is
 * left.
 */
#include "game/login/steps/step_prepare_login.h"

#include "data/constants/const_vars.h"
#include "game/login/prepare_login_screen.h"
#include "game/login/web_login.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "ui/screens/owned_screen.h"

Step_Prepare_Login::Step_Prepare_Login() = default;
Step_Prepare_Login::~Step_Prepare_Login() = default;

void Step_Prepare_Login::dispose() {
  kv_DestroyOwned(m_PrepareLoginUI);
  Step_CoreRunning::dispose();
}

bool Step_Prepare_Login::OnEntering() {
  const bool hasEntered = Step_CoreRunning::OnEntering();
  qd_LoadingBarHelper::EndLoading();
  qd_LoginHelper::SetStepPrepareLoginSelectUI(*this);
  return hasEntered;
}

void Step_Prepare_Login::OnLeaving() {
  kv_DestroyOwned(m_PrepareLoginUI);
  Step_CoreRunning::OnLeaving();
}

void Step_Prepare_Login::PrepareLoginUI() {
  // The first call finds no screen here; a later one must remove the old screen before its
  // reference is overwritten.
  kv_DestroyOwned(m_PrepareLoginUI);
  m_PrepareLoginUI =
      kv_UIMgr::INST->CreateUI_Immediately<PrepareLogin_UI>(kv_ConstVars::PREPARE_LOGIN_UI_RES, UILayerGroup::NORMAL);
  if (!kv_UIMgr::INST->Active(m_PrepareLoginUI->GetID())) endForLostContent();  // its document is missing
}

void Step_Prepare_Login::PYXLogin() { qd_LoginHelper::RequestLoginPYX(); }

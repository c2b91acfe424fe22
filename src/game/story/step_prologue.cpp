/*
 * Puts the login scene in place, unless it already runs, and turns its screen into a notice with
 * the start button disabled.
 */
#include "game/story/step_prologue.h"

#include "engine/core_engine.h"
#include "game/login/login_popups.h"
#include "game/login/login_screen.h"
#include "game/scenes/session/step_login.h"

void Step_Prologue::StartUpPrologue(int) {
  if (!kv_EngineINST->FindFromClass<Step_Login>()) {
    kv_EngineINST->LeaveRunning();
    kv_EngineINST->EnterRunning(kv_Make<Step_Login>());
  }
  // Looked up again, as the scene may have been entered just now.
  const auto* scene = kv_EngineINST->FindFromClass<Step_Login>();
  if (Login_UI* const screen = scene ? scene->screen() : nullptr) {
    screen->PrintSystemMessage("No character yet");
    screen->FindCustomId_Safety("btn_ok").SetInputEnable(false);
  }
  endLoadingOverlays();
}

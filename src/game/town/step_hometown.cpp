#include "game/town/step_hometown.h"

#include "engine/core_engine.h"
#include "game/login/login_screen.h"
#include "game/scenes/session/step_login.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"

void Step_Hometown::SwitchStepToHometown(kv_Call<> onComplete) {
  if (!kv_EngineINST->FindFromClass<Step_Login>()) {
    kv_EngineINST->LeaveRunning();
    kv_EngineINST->EnterRunning(kv_Make<Step_Login>());
  }
  const auto* scene = kv_EngineINST->FindFromClass<Step_Login>();
  if (Login_UI* const screen = scene ? scene->screen() : nullptr) {
    const std::string& name = kv_UserDB::UserStatusModel().UserName();
    screen->PrintSystemMessage(name.empty() ? "No character yet" : name);
    screen->FindCustomId_Safety("btn_ok").SetInputEnable(false);
  }
  qd_LoadingBarHelper::EndLoading();
  qd_LoadingBarHelper::EndSemiLoading();
  onComplete();
}

#include "game/login/web_login.h"

#include "game/login/maintenance_helper.h"
#include "ui/popups/popup_window.h"

// So far there is only the developer login.
namespace qd_LoginHelper {

void Change_LoginState(const kv_Call<>& tryLoginFunction) { tryLoginFunction(); }
void SetStepPrepareLoginSelectUI(Step_Prepare_Login&) {}
void GuestLogin() {}
void RequestLoginSkip(kv_Call<const kv_WebAnswer&>, kv_Call<const platform::IoError&> onError) { onError({}); }
void storeSkippedLogin(const kv_WebAnswer&) {}
void RequestLoginPYX() {}
kv_Ref<kv_PopupWindow> PopupSelectChannelingDialog(kv_Call<>, kv_Call<>) { return nullptr; }
void ProcessLoginSequence_MobileNuv() {}
void ProcessLoginSequence_MobilePyx() {}

}  // namespace qd_LoginHelper

void qd_MaintenanceHelper::_EndMaintenanceEndFunctionCall() {}

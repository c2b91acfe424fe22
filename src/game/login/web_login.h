#pragma once

#include <string>

#include "objects/call.h"
#include "platform/io_error.h"

class kv_PopupWindow;
class kv_WebAnswer;
class Step_Prepare_Login;

// From the start button to a game session key: as a guest, by the saved key, or through the portal. Each success goes
// on to the gates (maintenance_helper.h), each failure to a popup (login_popups.h).
namespace qd_LoginHelper {

// The start button. It may dispose of the running scene; without an account channel it calls the developer's login.
void Change_LoginState(const kv_Call<>& tryLoginFunction);
void SetStepPrepareLoginSelectUI(Step_Prepare_Login& scene);

// A guest's key is the whole account. So for one who has it GuestLogin does nothing, and choosing a channel links it.
bool hasGuestAccount();
void GuestLogin();
void RequestGuestLogin(kv_Call<std::string&> onComplete, kv_Call<const platform::IoError&> onError);

void LoginSkip();
// One of the two is called. A failure deletes the saved key, unless it is a guest's. An answer that is no JSON, or says
// "000" without both keys, is an error with the id 0.
void RequestLoginSkip(kv_Call<const kv_WebAnswer&> onComplete, kv_Call<const platform::IoError&> onError);
void storeSkippedLogin(const kv_WebAnswer& answer);  // the keys, channel and id of such a "000"

// --- The portal (portal_login.cpp) ---

// A phone opens the portal's page in the browser, and takes the first successful return; a guest's account is linked by
// it. A PC takes the session from the arguments with which that page has started it.
void RequestLoginPYX();
bool isFirstLogIn();    // the last return on a phone was no guest's link
void endPortalLogin();  // a return that still comes is ignored

// --- The choice of the channel (channel_dialogs.cpp) ---

// Null when it cannot be built. Whoever opens it closes it after a choice.
kv_Ref<kv_PopupWindow> PopupSelectChannelingDialog(kv_Call<> onSelectPyx, kv_Call<> onSelectNuv);
void ProcessLoginSequence_MobileNuv();
void ProcessLoginSequence_MobilePyx();

// Asks a guest, before a purchase, to link an account. False for anybody else.
bool OpenSuggestLogin(kv_Call<> onContinue = nullptr, kv_Call<> onLogin = nullptr);

}  // namespace qd_LoginHelper

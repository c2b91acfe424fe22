/*
 * Hands short messages to the ticker screen, if there is one, and keeps a flag for a disconnection
 * that was told. The loading screen splits the two kinds: a plain message is lost under it, while
 * an emergency one goes to the loading bar as a callback.
 */
#include "game/scenes/ticker/system_messages.h"

#include "data/enums/screen_ids.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/ticker/system_message_screen.h"
#include "objects/client_state.h"
#include "ui/ui_mgr.h"

namespace EtcHelper {
namespace {

bool& hasToldDisconnection = kv_ClientState<bool>();

void showNormal(std::string_view msg) {
  if (SystemMsg_UI* const ticker = SystemMsg_UI::find()) ticker->ShowNormalText(msg);
}

}  // namespace

void PrintSystemMessage(std::string_view msg) {
  // A dropped message leaves the flag as it was, since nothing has taken the place of the
  // disconnection.
  if (!SystemMsg_UI::find() || qd_LoadingBarHelper::NowLoading()) return;
  showNormal(msg);
  hasToldDisconnection = false;
}

void PrintEmergencyNoticeMsg(std::string_view msg) {
  SystemMsg_UI* const ticker = SystemMsg_UI::find();
  if (!ticker) return;
  if (!qd_LoadingBarHelper::NowLoading()) return ticker->ShowEmergencyText(msg);
  // The callback holds its own copy of the text, as the view may be dead by then, and it looks the
  // ticker up anew.
  qd_LoadingBarHelper::StartLoading(nullptr, [text = std::string(msg)] { showNormal(text); });
}

void _PrintSystemMessageDeactive(bool view) {
  SystemMsg_UI* const ticker = SystemMsg_UI::find();
  if (!ticker) return;
  if (!view) ticker->AllRemoveMsg();
  else if (!ticker->IsActivated()) kv_UIMgr::INST->ckey_active(UIFileCID::SystemMessage);
}

bool IsDISSMSG() { return hasToldDisconnection; }
void setDISSMSG(bool told) { hasToldDisconnection = told; }

}  // namespace EtcHelper

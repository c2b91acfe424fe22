#include "game/friends/add_friend_window.h"

#include <optional>

#include "base/text/string_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "game/friends/code_fields.h"
#include "game/friends/friend_card.h"
#include "game/friends/friend_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"

namespace AddFriendWindow {
namespace {

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;

struct State {
  kv_DialogCloser popup;
  int step = STEP_INPUT_CODE;
  std::string searched;  // the last code that the server was asked for
  std::optional<COtherUserData> found;
  CodeFields fields;
};
State& state = *new State;

kv_CoreLayerUI& content() { return state.popup.dialog()->content(); }

void showStep(int step) {
  state.step = step;
  kv_CoreLayerUI& layer = content();
  for (const char* id : {"ID_group_mycode", "ID_group_input"})
    SetEnableUI(layer.FindCustomId(id), step == STEP_INPUT_CODE);
  for (const char* id : {"ID_group_friendinfo", "ID_group_confirm_msg"})
    SetEnableUI(layer.FindCustomId(id), step == STEP_ADD_FRIEND);
  layer.Set_UIButtonText("ID_btn_ok", 0,
                         localText(step == STEP_INPUT_CODE ? kv_ConstTIDs::FRIEND_SWITCH_ADDSTEP_01
                                                           : kv_ConstTIDs::FRIEND_SWITCH_ADDSTEP_02));
}

void search() {
  const auto* const shown = content().FindCustomId<kv_TextLabel>("ID_mycode");
  if (!shown || !state.fields.isComplete()) return;
  const std::string code = state.fields.code();
  if (code == qd_StringHelper::ReplaceAll(shown->text(), "-", ""))
    PopupHelper::OpenErrorMsgPopup(FriendHelper::OWN_CODE);
  else if (kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_CODE_SEARCH_REQ{code})) state.searched = code;
}

void confirm() {
  if (!isOpen()) return;
  if (state.step == STEP_INPUT_CODE) search();
  else if (state.found)
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_FRIEND_CONTACT_REQ{state.found->m_wstrOtherUserName});
}

void show(const COtherUserData& user) {
  kv_CoreLayerUI& layer = content();
  FriendCard::show(layer, user, "ID_friend_icon", "ID_UserDragonIcon");
  layer.Set_UILabelText("ID_UserClassLv", FriendCard::levelText(user.m_sClassLevel));
  layer.Set_UILabelText("ID_UserDragonLv", FriendCard::levelText(user.m_sDragonLv));
}

}  // namespace

bool isOpen() { return state.popup.isOpen(); }

void OpenAddWindow(const std::string& ownCode) {
  if (isOpen()) return;
  const auto popup = kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::FRIEND_RES_ADDFRIEND,
      {.data = {true, true, false, false}, .handlers = {confirm, CloseAddWindow}, .refusal = CloseAddWindow});
  if (!popup) return;
  state.popup.watch(popup);
  state.searched.clear();
  state.found.reset();
  kv_CoreLayerUI& layer = popup->content();
  layer.Set_UILabelText("ID_mycode", ownCode);
  CodeFields::Inputs inputs;
  for (std::size_t place = 0; place < inputs.size(); ++place)
    layer.bind("ID_input_" + std::to_string(place), inputs[place]);
  state.fields.bind(std::move(inputs));
  state.fields.takePastes();
  showStep(STEP_INPUT_CODE);
}

void CloseAddWindow() {
  state.fields.releasePastes();
  state.popup.close();
}

bool Recv_FRIEND_CODE_SEARCH_REQ(const CPacket_FRIEND_CODE_SEARCH_RES& answer) {
  if (state.searched.empty()) return false;  // the window that asked has been left for another
  const COtherUserData& user = answer.m_SearchUserData;
  if (answer.m_sErrorCode != 0) {
    // Whoever was not found has no name, only the code.
    const std::string& name = user.m_wstrOtherUserName;
    FriendHelper::PopupError(answer.m_sErrorCode, name.empty() ? state.searched : name);
    return false;
  }
  if (!isOpen()) return false;
  show(user);
  state.found = user;
  showStep(STEP_ADD_FRIEND);
  return true;
}

bool Recv_FRIEND_CONTACT_RES(const CPacket_FRIEND_CONTACT_RES& answer) {
  if (answer.m_sErrorCode != 0) {
    FriendHelper::PopupError(answer.m_sErrorCode, answer.m_wstrUserName);
    return false;
  }
  kv_DialogCloser::tell(
      localText(kv_ConstTIDs::FRIEND_CONTACTRES_TITLE),
      kv_TextL10N::INST().GetFormat(kv_ConstTIDs::FRIEND_CONTACTRES_MSG, kv_TextMarkup::plain(answer.m_wstrUserName)),
      localText(kv_ConstTIDs::BTN_CLOSE));
  CloseAddWindow();
  return true;
}

}  // namespace AddFriendWindow

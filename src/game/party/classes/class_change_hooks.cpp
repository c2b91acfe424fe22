/*
 * Connects the request and answer of a class change with the class screen. The request makes the
 * open screen wait; an accepted answer files the old class in the history, takes over the new user
 * data, dresses the figure and lets the screen start its cut-in.
 */
#include "game/party/classes/class_change_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/actors/entities/local_player.h"
#include "game/party/classes/class_change_helper.h"
#include "game/party/classes/class_change_screen.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_CLASS_CHANGE {
namespace {

void Send_PC_CLASS_CHANGE_REQ(CPacket_PC_CLASS_CHANGE_REQ&) {
  if (auto* const screen = kv_OpenScreen<ClassChange_UI>(UIFileCID::ClassChange)) screen->OnSendChange();
}

void Recv_PC_CLASS_CHANGE_RES(const CPacket_PC_CLASS_CHANGE_RES& answer) {
  // Ends the wait that OnSendChange began, also when the answer is a refusal.
  qd_LoadingBarHelper::EndSemiLoading();
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  // This line and the next read the old class from the model, so both must stay ahead of
  // InitUserData. After it, the history would get the new class instead of the one left.
  const int formerClass = kv_UserDB::UserStatusModel().ClassCID();
  UserClassChangeHelper::UpdateClassPrevInfoData();
  kv_UserDB::UserStatusModel().InitUserData(answer.m_LoginUserData);
  dressLocalPlayer();
  if (auto* const screen = kv_OpenScreen<ClassChange_UI>(UIFileCID::ClassChange)) screen->OnRecvChange(formerClass);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_PC_CLASS_CHANGE_REQ);
  packets.onAnswers(Recv_PC_CLASS_CHANGE_RES);
}

}  // namespace SOCKET_CLASS_CHANGE

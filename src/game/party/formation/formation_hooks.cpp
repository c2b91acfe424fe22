#include "game/party/formation/formation_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/party/formation/formation_screen.h"
#include "game/scenes/popup_helper.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_FORMATION {
namespace {

bool refused(int code) {
  if (!PopupHelper::refused(code)) return false;
  if (auto* const screen = kv_OpenScreen<Formation_UI>(UIFileCID::Formation)) screen->forgetSwap();
  return true;
}

void Recv_ADD_FELLOW_FORMATION_RES(const CPacket_ADD_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().AddFormationInfo(answer);
}

void Recv_REMOVE_FELLOW_FORMATION_RES(const CPacket_REMOVE_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().RemoveFormationInfo(answer);
}

void Recv_REPLACE_FELLOW_FORMATION_RES(const CPacket_REPLACE_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().ReplaceFormationInfo(answer);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_ADD_FELLOW_FORMATION_RES, Recv_REMOVE_FELLOW_FORMATION_RES, Recv_REPLACE_FELLOW_FORMATION_RES);
}

}  // namespace SOCKET_FORMATION

/*
 * Connects the server's answers about fellows to the player's model and to the screens that are
 * open. The handlers check refused() first, so an error leaves the model as it was; on success
 * they update it or send its event. registerHooks() hands them to the packet layer, together with
 * one hook that runs when a request for more room is sent.
 */
#include "game/party/fellow_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/party/fellow_info_screen.h"
#include "game/party/leaving_fellow.h"
#include "game/party/partner_screen.h"
#include "game/scenes/popup_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_FELLOW {
namespace {

using PopupHelper::refused;

void Recv_ADD_FELLOW_RES(const CPacket_ADD_FELLOW_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  kv_UserDB::FellowModel().AddFellowData(answer.m_FellowData);
  // Sent after the data is in the model, so that a listener which reads the model finds the new
  // fellow.
  kv_UserDB::FellowModel().DispatchEventNow(kv_EventType_Fellow::ADD_FELLOWDATA);
}

void Recv_DEL_FELLOW_RES(const CPacket_DEL_FELLOW_RES& answer) {
  if (!refused(answer.m_sErrorCode)) forgetFellow(answer.m_FellowUID);
}

// --- Room for more, which the gift box asks for too ---

void Send_UPGRADE_FELLOW_SLOT_REQ(CPacket_UPGRADE_FELLOW_SLOT_REQ& request) {
  // The request can come from elsewhere, so the screen may not be open; then there is nothing to
  // lock.
  if (auto* screen = kv_OpenScreen<FellowInfo_UI>(UIFileCID::FellowInfo)) screen->OnSendExtend(request);
}

void Recv_UPGRADE_FELLOW_SLOT_RES(const CPacket_UPGRADE_FELLOW_SLOT_RES& answer) {
  // An open screen reports the error itself after it has ended its lock. The other branch reports
  // it when there is no such screen, so the player is told once either way.
  if (auto* screen = kv_OpenScreen<FellowInfo_UI>(UIFileCID::FellowInfo)) screen->OnRecvExtend(answer);
  else refused(answer.m_sErrorCode);
}

// --- The partner of multiplayer missions ---

void Recv_SWITCH_PARTNER_INFO_RES(const CPacket_SWITCH_PARTNER_INFO_RES& answer) {
  if (refused(answer.m_sErrorCode)) return;
  kv_UserDB::FellowModel().DispatchEventNow(kv_EventType_Fellow::INIT_MULTI_SWITCH_FELLOW, answer.m_PartnerData);
  // The notice of an earlier choice may have been lost with its connection.
  const std::uint32_t player = kv_UserDB::UserStatusModel().UID();
  // Overwrites the stored entry in place, and only if the storage has one for this player.
  if (CPartnerData* const shown = kv_SwitchingFellowStatStorage::INST().GetPartnerData(player, true))
    *shown = answer.m_PartnerData;
}

// The page shows the choice already.
void Recv_SELECT_PARTNER_RES(const CPacket_SELECT_PARTNER_RES& answer) {
  auto* const screen = kv_OpenScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching);
  // refused() stands first in the condition so that it also runs when the screen is closed. Only a
  // refusal needs the screen, to take back the choice it has shown early.
  if (refused(answer.m_sErrorCode) && screen) screen->showKnownFellow();
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_UPGRADE_FELLOW_SLOT_REQ);
  packets.onAnswers(Recv_ADD_FELLOW_RES, Recv_DEL_FELLOW_RES, Recv_UPGRADE_FELLOW_SLOT_RES,
                    Recv_SWITCH_PARTNER_INFO_RES, Recv_SELECT_PARTNER_RES);
}

}  // namespace SOCKET_FELLOW

/*
 * Passes the server's partner packets to the party of the running mission, and drops a notice when
 * no mission of several players runs; a refused request to show the partner goes back to the
 * player.
 */
#include "game/battle/mission/partner_hooks.h"

#include "game/actors/players/net_player.h"
#include "game/battle/step_mission_play.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"

namespace SOCKET_PARTNER {
namespace {

// Null without a running mission and also outside multi mode, so the notices below test this one
// result before they touch the party.
MissionParty* partyOfSeveral() {
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  return mission && mission->GetMultiMode() ? &mission->party() : nullptr;
}

void Recv_PARTNER_NOTIFY(const CPacket_PARTNER_NOTIFY& notice) {
  if (MissionParty* const party = partyOfSeveral()) party->setPartner(notice.m_PartnerData);
}

void Recv_SWITCH_PARTNER_HIDE_NOTIFY(const CPacket_SWITCH_PARTNER_HIDE_NOTIFY& notice) {
  if (MissionParty* const party = partyOfSeveral()) party->setTurn(notice.m_ActorUID, false);
}

void Recv_SWITCH_PARTNER_SHOW_NOTIFY(const CPacket_SWITCH_PARTNER_SHOW_NOTIFY& notice) {
  if (MissionParty* const party = partyOfSeveral()) party->setTurn(notice.m_ActorUID, true);
}

void Recv_SWITCH_PARTNER_SHOW_RES(const CPacket_SWITCH_PARTNER_SHOW_RES& answer) {
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  const kv_Ref<Net_Player> player = mission ? mission->player() : nullptr;
  // The refusal test stands first, so it gets the error code even when there is no player to tell.
  if (PopupHelper::refused(answer.m_sErrorCode) && player) player->onTagRefused();
}

void Recv_SWITCH_PARTNER_HIDE_RES(const CPacket_SWITCH_PARTNER_HIDE_RES& answer) {
  PopupHelper::refused(answer.m_sErrorCode);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_PARTNER_NOTIFY, Recv_SWITCH_PARTNER_HIDE_NOTIFY, Recv_SWITCH_PARTNER_SHOW_NOTIFY,
                    Recv_SWITCH_PARTNER_SHOW_RES, Recv_SWITCH_PARTNER_HIDE_RES);
}

}  // namespace SOCKET_PARTNER

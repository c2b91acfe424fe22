#include "game/battle/mission/partner_hooks.h"

#include "game/actors/players/net_player.h"
#include "game/battle/step_mission_play.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"

namespace SOCKET_PARTNER {
namespace {

kv_Ref<Net_User> memberOf(std::uint32_t uid) {
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  return mission && mission->GetMultiMode() ? dynamic_cast<Net_User*>(Net_CoreEntity::GetInRunning(uid)) : nullptr;
}

void Recv_PARTNER_NOTIFY(const CPacket_PARTNER_NOTIFY& notice) {
  if (Step_MissionPlay* const mission = Step_MissionPlay::running()) mission->party().setPartner(notice.m_PartnerData);
}

// --- The hand-over: one leaves the field, then the other comes in. The player's own has left it already when it has
// asked for that, but not when it has fallen. ---

void Recv_SWITCH_PARTNER_HIDE_NOTIFY(const CPacket_SWITCH_PARTNER_HIDE_NOTIFY& notice) {
  const auto user = memberOf(notice.m_ActorUID);
  if (!user || !user->IsMyTurn()) return;
  user->Net_User::RequestTag();  // which asks nobody
  if (auto* const own = dynamic_cast<Net_Player*>(user.get())) own->SetVisibleSkillGroup(false);
}

void Recv_SWITCH_PARTNER_SHOW_NOTIFY(const CPacket_SWITCH_PARTNER_SHOW_NOTIFY& notice) {
  const auto user = memberOf(notice.m_ActorUID);
  if (user && user->IsMyTurn()) user->AcceptTag();
}

void Recv_SWITCH_PARTNER_SHOW_RES(const CPacket_SWITCH_PARTNER_SHOW_RES& answer) {
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  const kv_Ref<Net_Player> player = mission ? mission->player() : nullptr;
  if (!PopupHelper::refused(answer.m_sErrorCode) || !player) return;
  const kv_Ref partner = dynamic_cast<Net_Player*>(player->GetPartnerAsNetUser());
  player->onTagRefused();
  if (partner) partner->onTagRefused();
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

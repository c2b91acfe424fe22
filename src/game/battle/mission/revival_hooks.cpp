/*
 * Hands the server's resurrection packets to the revival object of the running mission; without
 * one the notices are dropped, and the two answers to the player's own requests serve to report a
 * refusal.
 */
#include "game/battle/mission/revival_hooks.h"

#include "game/battle/step_mission_play.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"

namespace SOCKET_RESURRECTION {
namespace {

void Recv_RESURRECTION_SIGN_RES(const CPacket_RESURRECTION_SIGN_RES& answer) {
  PopupHelper::refused(answer.m_sErrorCode);
}

void Recv_RESURRECTION_CAST_RES(const CPacket_RESURRECTION_CAST_RES& answer) {
  auto* const mission = Step_MissionPlay::running();
  // When help is no longer wanted, the condition stops before the error code is looked at, so a
  // cast that came too late is passed over in silence. Without a running mission the answer is
  // dropped as well.
  if (mission && mission->revival().isHelpWanted()) PopupHelper::refused(answer.m_sErrorCode);
}

void Recv_RESURRECTION_SIGN_NOTIFY(const CPacket_RESURRECTION_SIGN_NOTIFY& notice) {
  if (auto* const mission = Step_MissionPlay::running())
    mission->revival().ViewReviveSkill(notice.m_UserUID, notice.m_sStatus);
}

void Recv_RESURRECTION_CAST_NOTIFY(const CPacket_RESURRECTION_CAST_NOTIFY& notice) {
  if (auto* const mission = Step_MissionPlay::running())
    mission->revival().NotifyResurrectionStatus(notice.m_UserUID, notice.m_TargetUID, notice.m_sStatus);
}

void Recv_RESURRECTION_NOTIFY(const CPacket_RESURRECTION_NOTIFY& notice) {
  if (auto* const mission = Step_MissionPlay::running())
    mission->revival().ReviveComplete(notice.m_UserUID, notice.m_nHp);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_RESURRECTION_SIGN_RES, Recv_RESURRECTION_CAST_RES, Recv_RESURRECTION_SIGN_NOTIFY,
                    Recv_RESURRECTION_CAST_NOTIFY, Recv_RESURRECTION_NOTIFY);
}

}  // namespace SOCKET_RESURRECTION

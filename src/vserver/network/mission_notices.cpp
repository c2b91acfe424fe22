/*
 * Queues the notices about the mission's course and the texts that players read. The chat and
 * system templates in notices.h join their parts into one text and end up here.
 */
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/mission_messages.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/notices.h"
#include "vserver/network/sending.h"

namespace qdvs_NetworkHelper {

bool BroadCastMissionStateInfo(int missionCid, int stateType) {
  return vs_Notify(CPacket_MISSION_STATE_NOTIFY{missionCid, stateType});
}

// The state is read from the stage at the call, so a change of state must come before the event
// that reports it.
bool BroadCastMissionEventNotify(const vs_MissionStage& stage, int notifyType, int param1, int param2) {
  return vs_Notify(CPacket_MISSION_EVENT_NOTIFY{notifyType, stage.GetState(), param1, param2});
}

bool sendChat(std::uint32_t uid, std::string_view nickName, std::string_view text) {
  // The packet is reused, so all three fields are written anew for each line.
  auto& line = vs_Cached<CPacket_CHAT_MESSAGE_RES>();
  line.m_UserUID = uid;
  line.m_wstrNickName = nickName;
  line.m_wstrMessage = text;
  return vs_Notify(line);
}

bool sendSystemMessage(std::string_view text) {
  auto& notice = vs_Cached<CPacket_SYSTEM_MESSAGE_NOTIFY>();
  notice.m_wstrMessage = text;
  return vs_Notify(notice);
}

}  // namespace qdvs_NetworkHelper

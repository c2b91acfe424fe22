/*
 * Gathers the loading time, the dragon count and the kill list from the player's mission model and
 * sends them through the physical socket, with the caller's reason and mission id.
 */
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/sockets/physical_socket.h"
#include "vserver/network/notices.h"
#include "vserver/virtual_server.h"

// The cast wraps a negative reason: -1 travels as 4294967295.
bool qdvs_NetworkHelper::Send_PS_RetireReq(int reason, int missionCid) {
  const kv_MissionModel& mission = kv_UserDB::MissionModel();
  return vs_VirtualServer::PhysicalSocket().Send(
      CPacket_MISSION_RETIRE_REQ{.m_usReason = std::uint32_t(reason),
                                 .m_sCorrectTimeSec = mission.ElapsedLoading(),
                                 .m_sTransDragonCount = mission.GetDragonTransformCount(false),
                                 .m_MonsterListVec = mission.killList(),
                                 .m_Mission = missionCid});
}

#include "data/enums/character_types.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/sockets/physical_socket.h"
#include "vserver/network/notices.h"
#include "vserver/virtual_server.h"

bool qdvs_NetworkHelper::Send_PS_RetireReq(int reason, int missionCid) {
  const kv_MissionModel& mission = kv_UserDB::MissionModel();
  CPacket_MISSION_RETIRE_REQ request{.m_usReason = std::uint32_t(reason),
                                     .m_sCorrectTimeSec = mission.ElapsedLoading(),
                                     .m_sTransDragonCount = mission.GetDragonTransformCount(false),
                                     .m_Mission = missionCid};
  for (const int grade : {MonsterSpawnGradeType::Normal, MonsterSpawnGradeType::Boss}) {
    std::map<int, int> kills;
    mission.UpdatedMobClear(kills, grade);
    for (const auto& [monster, count] : kills)
      if (count != 0) request.m_MonsterListVec.push_back({monster, count, grade == MonsterSpawnGradeType::Boss});
  }
  return vs_VirtualServer::PhysicalSocket().Send(request);
}

/*
 * Hands the portal and retirement requests of the sender to the current mission stage. A portal
 * request without a sender is refused with BAD_PORTAL; otherwise these handlers return true and
 * leave any further word to the portals.
 */
#include "protocol/messages/mission_messages.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/network/handlers.h"
#include "vserver/network/sending.h"
#include "vserver/results.h"
#include "vserver/virtual_server.h"

namespace VSOCKET_MISSION {

bool Recv_MISSION_PORTAL_REQ(const CPacket_MISSION_PORTAL_EX_REQ& request) {
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  if (!server.sender()) return vs_Answer(CPacket_MISSION_PORTAL_EX_RES{.m_sErrorCode = vs_Result::BAD_PORTAL});
  server.MissionStage()->portals().teleport(server.sender()->ID(), request);
  return true;
}

bool Recv_VS_MISSION_PORTAL_PREPARE_REQ(const CPacket_MISSION_PORTAL_PREPARE_REQ& request) {
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  if (!server.sender()) return vs_Answer(CPacket_MISSION_PORTAL_PREPARE_RES{.m_sErrorCode = vs_Result::BAD_PORTAL});
  vs_Portals& portals = server.MissionStage()->portals();
  // Stepping on and off must name the same pair of sector and destination, since the pair is all
  // that identifies the link.
  const vs_Portals::Link link{request.m_sZoneSectorIdx, request.m_sDestinationIdx};
  if (request.m_bbOnStayed) portals.stepOn(server.sender()->ID(), link);
  else portals.stepOff(server.sender()->ID(), link);
  return true;
}

bool Recv_VS_MISSION_RETIRE_REQ(const CPacket_VS_MISSION_RETIRE_REQ&) {
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  // A mission that is already over keeps its outcome, so retiring after a win does not turn it
  // into a failure. The answer goes out in either case.
  if (server.sender() && !server.MissionStage()->isOver()) server.MissionStage()->SetState(MissionStateType::Fail);
  return vs_Answer(CPacket_VS_MISSION_RETIRE_RES{});
}

}  // namespace VSOCKET_MISSION

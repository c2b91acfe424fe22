#include "vserver/network/handlers.h"

namespace VSOCKET_MISSION {
bool Recv_MISSION_PORTAL_REQ(const CPacket_MISSION_PORTAL_EX_REQ&) { return false; }
bool Recv_VS_MISSION_PORTAL_PREPARE_REQ(const CPacket_MISSION_PORTAL_PREPARE_REQ&) { return false; }
bool Recv_VS_MISSION_RETIRE_REQ(const CPacket_VS_MISSION_RETIRE_REQ&) { return false; }
}  // namespace VSOCKET_MISSION

#include "vserver/network/handlers.h"

namespace VSOCKET_ENTITY {
bool Recv_MOVE_REQ(const CPacket_MOVE_REQ&) { return false; }
bool Recv_MOVE_FOR_READER_REQ(const CPacket_MOVE_FOR_READER_REQ&) { return false; }
bool Recv_ATTACK_BEGIN_REQ(const CPacket_ATTACK_BEGIN_REQ&) { return false; }
bool Recv_ATTACK_FOR_READER_REQ(const CPacket_ATTACK_FOR_READER_REQ&) { return false; }
bool Recv_INSTANCE_ITEM_REQ(const CPacket_INSTANCE_ITEM_REQ&) { return false; }
}  // namespace VSOCKET_ENTITY

#include "vserver/network/handlers.h"

namespace VSOCKET_SKILL {
bool Recv_SKILL_BEGIN_REQ(const CPacket_SKILL_BEGIN_REQ&) { return false; }
bool Recv_FELLOW_SKILL_BEGIN_REQ(const CPacket_FELLOW_SKILL_BEGIN_REQ&) { return false; }
bool Recv_FRIEND_SKILL_BEGIN_REQ(const CPacket_FRIEND_SKILL_BEGIN_REQ&) { return false; }
bool Recv_SKILL_CANCEL_REQ(const CPacket_SKILL_CANCEL_REQ&) { return false; }
bool Recv_DRAGON_FORM_REQ(const CPacket_DRAGON_FORM_REQ&) { return false; }
}  // namespace VSOCKET_SKILL

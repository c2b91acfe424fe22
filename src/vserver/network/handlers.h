#pragma once

#include "protocol/net_packet.h"

// What the server does for each request. Nobody reads the results. A handler acts for the root's sender(), which may
// order only itself and its fellows (actorOfSender), and answers through network/sending.h.

struct CPacket_ATTACK_BEGIN_REQ;
struct CPacket_ATTACK_FOR_READER_REQ;
struct CPacket_BUILDER_COMMAND_REQ;
struct CPacket_CHAT_MESSAGE_REQ;
struct CPacket_DRAGON_FORM_REQ;
struct CPacket_FELLOW_SKILL_BEGIN_REQ;
struct CPacket_FRIEND_SKILL_BEGIN_REQ;
struct CPacket_INSTANCE_ITEM_REQ;
struct CPacket_LOGIN_REQ;
struct CPacket_MISSION_PORTAL_EX_REQ;
struct CPacket_MISSION_PORTAL_PREPARE_REQ;
struct CPacket_MOVE_FOR_READER_REQ;
struct CPacket_MOVE_REQ;
struct CPacket_SKILL_BEGIN_REQ;
struct CPacket_SKILL_CANCEL_REQ;
struct CPacket_USER_INFO_REQ;
struct CPacket_VS_MISSION_RETIRE_REQ;

namespace VSOCKET_ERROR {
inline bool Recv_NOT_DEFINED(kv_MessageView) { return false; }  // for what only a real server answers
}  // namespace VSOCKET_ERROR

namespace VSOCKET_LOGIN {
bool Recv_LOGIN_REQ(const CPacket_LOGIN_REQ& request);
bool Recv_USER_INFO_REQ(const CPacket_USER_INFO_REQ& request);
}  // namespace VSOCKET_LOGIN

namespace VSOCKET_MESSAGE {
bool Recv_CHAT_MESSAGE_REQ(const CPacket_CHAT_MESSAGE_REQ& request);
bool Recv_BUILDER_COMMAND_REQ(const CPacket_BUILDER_COMMAND_REQ& request);
}  // namespace VSOCKET_MESSAGE

namespace VSOCKET_ENTITY {
bool Recv_MOVE_REQ(const CPacket_MOVE_REQ& request);
bool Recv_MOVE_FOR_READER_REQ(const CPacket_MOVE_FOR_READER_REQ& request);
bool Recv_ATTACK_BEGIN_REQ(const CPacket_ATTACK_BEGIN_REQ& request);
bool Recv_ATTACK_FOR_READER_REQ(const CPacket_ATTACK_FOR_READER_REQ& request);
bool Recv_INSTANCE_ITEM_REQ(const CPacket_INSTANCE_ITEM_REQ& request);
}  // namespace VSOCKET_ENTITY

namespace VSOCKET_SKILL {
bool Recv_SKILL_BEGIN_REQ(const CPacket_SKILL_BEGIN_REQ& request);
bool Recv_FELLOW_SKILL_BEGIN_REQ(const CPacket_FELLOW_SKILL_BEGIN_REQ& request);
bool Recv_FRIEND_SKILL_BEGIN_REQ(const CPacket_FRIEND_SKILL_BEGIN_REQ& request);
bool Recv_SKILL_CANCEL_REQ(const CPacket_SKILL_CANCEL_REQ& request);
bool Recv_DRAGON_FORM_REQ(const CPacket_DRAGON_FORM_REQ& request);
}  // namespace VSOCKET_SKILL

namespace VSOCKET_MISSION {
bool Recv_MISSION_PORTAL_REQ(const CPacket_MISSION_PORTAL_EX_REQ& request);
bool Recv_VS_MISSION_PORTAL_PREPARE_REQ(const CPacket_MISSION_PORTAL_PREPARE_REQ& request);
bool Recv_VS_MISSION_RETIRE_REQ(const CPacket_VS_MISSION_RETIRE_REQ& request);
}  // namespace VSOCKET_MISSION

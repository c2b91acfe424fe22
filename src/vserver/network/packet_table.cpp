/*
 * Fills two tables of message types: one for the requests that the server takes, each with its
 * handler, and one for the answers and notices that it sends, which have none. The constructor
 * registers everything, so INST() hands out an instance that is already complete. vs_Cached draws
 * its reusable packets from the second table. After dispose() the next INST() builds a new
 * instance with new tables, so a table reference taken earlier belongs to the old one.
 */
#include "vserver/network/packet_table.h"

#include "protocol/messages/chat_messages.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/messages/system_messages.h"
#include "vserver/network/handlers.h"

namespace {

// The request type is deduced from the handler's parameter, so a handler cannot be entered under
// another message than the one it reads.
template <class Request>
void serve(kv_CorePktTable& table, bool (*handler)(const Request&)) {
  table.Regist<Request>(handler);
}

void registerRequests(kv_CorePktTable& table) {
  // These two name their type outright, since they do not go through serve(), and both are given
  // Recv_NOT_DEFINED.
  table.Regist<CPacket_VERSION_REQ>(VSOCKET_ERROR::Recv_NOT_DEFINED);
  table.Regist<CPacket_HEARTBEAT_REQ>(VSOCKET_ERROR::Recv_NOT_DEFINED);
  serve(table, VSOCKET_LOGIN::Recv_LOGIN_REQ);
  serve(table, VSOCKET_LOGIN::Recv_USER_INFO_REQ);
  serve(table, VSOCKET_MESSAGE::Recv_CHAT_MESSAGE_REQ);
  serve(table, VSOCKET_MESSAGE::Recv_BUILDER_COMMAND_REQ);
  serve(table, VSOCKET_ENTITY::Recv_MOVE_REQ);
  serve(table, VSOCKET_ENTITY::Recv_MOVE_FOR_READER_REQ);
  serve(table, VSOCKET_ENTITY::Recv_ATTACK_BEGIN_REQ);
  serve(table, VSOCKET_ENTITY::Recv_ATTACK_FOR_READER_REQ);
  serve(table, VSOCKET_ENTITY::Recv_INSTANCE_ITEM_REQ);
  serve(table, VSOCKET_SKILL::Recv_SKILL_BEGIN_REQ);
  serve(table, VSOCKET_SKILL::Recv_FELLOW_SKILL_BEGIN_REQ);
  serve(table, VSOCKET_SKILL::Recv_FRIEND_SKILL_BEGIN_REQ);
  serve(table, VSOCKET_SKILL::Recv_SKILL_CANCEL_REQ);
  serve(table, VSOCKET_SKILL::Recv_DRAGON_FORM_REQ);
  serve(table, VSOCKET_MISSION::Recv_MISSION_PORTAL_REQ);
  serve(table, VSOCKET_MISSION::Recv_VS_MISSION_PORTAL_PREPARE_REQ);
  serve(table, VSOCKET_MISSION::Recv_VS_MISSION_RETIRE_REQ);
}

// The fold over the comma operator registers the types one by one, from left to right, none with a
// handler.
template <class... Messages>
void registerAll(kv_CorePktTable& table) {
  (table.Regist<Messages>(), ...);
}

void registerAnswersAndNotices(kv_CorePktTable& table) {
  registerAll<CPacket_VERSION_RES, CPacket_LOGIN_RES, CPacket_USER_INFO_RES, CPacket_SYSTEM_MESSAGE_NOTIFY,
              CPacket_CHAT_MESSAGE_RES, CPacket_DISPLAY_BUBBLETEXT__NOTIFY>(table);
  registerAll<CPacket_USER_NOTIFY, CPacket_FELLOW_NOTIFY, CPacket_MONSTER_NOTIFY, CPacket_TOTEM_NOTIFY,
              CPacket_DIE_NOTIFY, CPacket_RESURRECTION_NOTIFY, CPacket_DELETE_OBJECT_NOTIFY,
              CPacket_ALLIANCE_CHANGE_NOTIFY>(table);
  registerAll<CPacket_MOVE_RES, CPacket_MOVE_NOTIFY, CPacket_STOP_MOVE_NOTIFY, CPacket_ATTACK_BEGIN_RES,
              CPacket_ATTACK_BEGIN_NOTIFY, CPacket_ATTACK_END_NOTIFY, CPacket_ATTACK_CANCEL_NOTIFY>(table);
  registerAll<CPacket_UPDATE_STATUS, CPacket_UPDATE_STATUS_EX, CPacket_ACTOR_INDICATE_NOTIFY,
              CPacket_ACTOR_RECOVERY_NOTIFY, CPacket_ACTOR_IMMUNE_NOTIFY, CPacket_STATE_EFFECT>(table);
  registerAll<CPacket_REWARDBOX_NOTIFY, CPacket_INSTANCEITEMEX_NOTIFY, CPacket_INSTANCE_ITEM_RES>(table);
  registerAll<CPacket_SKILL_BEGIN_RES, CPacket_FELLOW_SKILL_BEGIN_RES, CPacket_FRIEND_SKILL_BEGIN_RES,
              CPacket_SKILL_BEGIN_NOTIFY, CPacket_SKILL_END_NOTIFY, CPacket_SKILL_CANCEL_NOTIFY,
              CPacket_SKILL_LAUNCH_NOTIFY, CPacket_SKILL_PUMP_NOTIFY, CPacket_SKILL_INACTIVATE_NOTIFY,
              CPacket_SKILL_CONNECT_NOTIFY, CPacket_SKILL_OVER_KILL_NOTIFY, CPacket_SKILL_STATUS_NOTIFY,
              CPacket_DRAGON_FORM_RES, CPacket_DRAGON_FORM_NOTIFY>(table);
  registerAll<CPacket_MISSION_STATE_NOTIFY, CPacket_MISSION_EVENT_NOTIFY, CPacket_MISSION_PORTAL_EX_RES,
              CPacket_MISSION_PORTAL_PREPARE_RES, CPacket_VS_MISSION_RETIRE_RES>(table);
}

// The handle is allocated and never deleted, so no destructor runs for it at exit and other
// statics may still reach it while they are torn down. It starts out empty, which INST() takes as
// a reason to build.
kv_Ref<vs_DefVServerPacket>& instance = *new kv_Ref<vs_DefVServerPacket>;

}  // namespace

vs_DefVServerPacket& vs_DefVServerPacket::INST() {
  if (!instance || instance->IsGone()) instance = kv_Make<vs_DefVServerPacket>();
  return *instance;
}

// Runs in the constructor's body, after the member initializers have made both tables, so neither
// handle is null here.
void vs_DefVServerPacket::RegisterProtocolAll() {
  registerRequests(*m_tableC2S);
  registerAnswersAndNotices(*m_tableS2C);
}

// The tables go before the base, while this object still holds them. INST() then sees IsGone() and
// makes a new one.
void vs_DefVServerPacket::dispose() {
  m_tableC2S->dispose();
  m_tableS2C->dispose();
  kv_IBase::dispose();
}

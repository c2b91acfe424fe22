/*
 * Resolves a uid to its receiver: a uid from MISSION_SECTOR_BEGIN up to, but not including,
 * MISSION_STAGE_BEGIN leads to the stage, as does the stage's own; others are looked up among the
 * entities.
 */
#include "vserver/entities/message_dispatcher.h"

#include "vserver/entities/entity_factory.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/virtual_server.h"
#include "world/entities/server_uid.h"

void vs_MessageDispatcher::dispose() {
  // A dispatcher made later has taken INST over, and must keep it.
  if (INST == this) INST = nullptr;
  kv_MessageDispatcher::dispose();
}

kv_IMessageReceiver* vs_MessageDispatcher::GetReceiver(std::uint32_t uid) {
  using namespace vs_UIDUtil;
  const vs_VirtualServer& server = vs_VirtualServer::INST();
  if (!server.EntityFactory()) return nullptr;
  const bool isSector = uid >= MISSION_SECTOR_BEGIN && uid < MISSION_STAGE_BEGIN;
  if (isSector || uid == MISSION_STAGE_UID) return server.MissionStage();
  return server.EntityFactory()->entity(uid);
}

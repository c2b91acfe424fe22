/*
 * Sets up the client's process-wide storage, database and features around a sample server, and
 * gives a message three routes: out through the physical socket, in from the server, or directly
 * into the handler found by its id.
 */
#include "support/stages/player_stage.h"

#include "app/features.h"
#include "files/local_storage.h"
#include "platform/files.h"
#include "protocol/client_packets.h"
#include "protocol/network_util.h"

PlayerStage::PlayerStage() {
  kv_LocalStorage::reset();
  platform::setStorageFolder(storage.path());
  // A database left by an earlier stage goes before the new one is made.
  kv_UserDB::reset();
  kv_Make<kv_UserDB>();
  registerFeatures();
  server.add("ann", "veteran");
}

PlayerStage::~PlayerStage() {
  kv_NetworkUtil::reset();
  kv_UserDB::reset();
  kv_LocalStorage::reset();
}

void PlayerStage::send(kv_MessageView request) {
  kv_NetPacket copy(request);
  kv_NetworkUtil::PhysicalSocket().Send(copy.ref());
  server.settle();
}

void PlayerStage::push(kv_MessageView message) {
  server.push("ann", message);
  server.settle();
}

void PlayerStage::deliver(kv_MessageView message) {
  kv_NetPacket copy(message);
  (*kv_DefClientPacket::INST().TableS2C().Processor(message.GetID()))(copy.ref(), 1);
}

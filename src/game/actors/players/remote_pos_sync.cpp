/*
 * Halts the scene's Net_CoreEntity actors and ends their following of remote positions.
 */
#include "game/actors/players/remote_pos_sync.h"

#include "engine/core_engine.h"
#include "game/actors/net_core_entity.h"
#include "world/entities/entity_factory.h"

namespace {

void stop(kv_IEntity* entity) {
  auto* const actor = dynamic_cast<Net_CoreEntity*>(entity);
  // Covers a missing player as well as entities of other types.
  if (!actor) return;
  actor->halt();
  actor->StopSynchToRemotePos();
}

}  // namespace

void EntityHelper::StopAllRemotePosSync() {
  if (!kv_RunningScene()) return;
  // If the player is registered too, the loop below stops it once more.
  stop(kv_RunningScene()->Player());
  if (kv_EntityFactory* const entities = kv_EntityFactory::Running())
    entities->ForEach_All([](kv_IEntity& entity) { return stop(&entity), true; });
}

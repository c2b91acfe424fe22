/*
 * Answers questions about the running scene through its entity registry and its player.
 */
#include "engine/core_engine.h"
#include "world/entities/core_entity.h"
#include "world/entities/entity_factory.h"
#include "world/entities/entity_helper.h"

namespace qd_EntityHelper {

kv_CoreEntity* PickingSimple(kv_Point screen) {
  kv_EntityFactory* registry = kv_EntityFactory::Running();
  if (!registry) return nullptr;
  const auto hit = registry->Picking(screen, &kv_CoreEntity::CanPicking);
  // No hit at all and a list left empty both give null.
  return hit && !hit->empty() ? hit->front().get() : nullptr;
}

kv_CoreEntity* SearchEntityWith(int entityType, int cid) {
  kv_EntityFactory* registry = kv_EntityFactory::Running();
  if (!registry) return nullptr;
  kv_CoreEntity* found = nullptr;
  registry->ForEach_All([&](kv_IEntity& entity) {
    // The visitor gets only the interface, so the registry is asked again for the full type.
    if (entity.EType() == entityType && entity.CID() == cid) found = registry->Find(entity.ID());
    // Stops at the first match, the earliest registered.
    return !found;
  });
  return found;
}

bool IsMainPlayer(std::uint32_t id) {
  const kv_IRunningScene* scene = kv_RunningScene();
  return scene && scene->Player() && scene->Player()->ID() == id;
}

}  // namespace qd_EntityHelper

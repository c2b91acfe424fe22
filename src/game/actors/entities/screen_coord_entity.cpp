/*
 * Maps the kept screen point back to a map position at each geometry update.
 */
#include "game/actors/entities/screen_coord_entity.h"

#include "data/enums/character_types.h"
#include "engine/core_engine.h"
#include "world/maps/map.h"

ScreenCoordEntity::ScreenCoordEntity(std::uint32_t id, double screenX, double screenY, double depth)
    : kv_CoreEntity(id, kv_CID_NIL, EntityType::PROP, AllianceType::None), m_vScreenPos{screenX, screenY, depth} {}

void ScreenCoordEntity::UpdateScreenGeometry(const kv_IGeometryWorld& world) {
  // The new position has to be in place before the base does its own update. Without a running
  // scene the last one stays.
  if (const kv_IRunningScene* scene = kv_RunningScene())
    ResetPos(world.ConvScreenToLogic(scene->ConvertMousePos({m_vScreenPos.x, m_vScreenPos.y})));
  kv_CoreEntity::UpdateScreenGeometry(world);
}

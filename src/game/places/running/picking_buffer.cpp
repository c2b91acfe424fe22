/*
 * Gathers the enabled entities that answer to a point, sorted as they come in, and holds them by
 * weak references, so readers must expect some to have gone.
 */
#include "game/places/running/picking_buffer.h"

#include <algorithm>

#include "world/entities/core_entity.h"
#include "world/entities/entity_factory.h"

void PickingBuffer::clear() {
  m_hits.clear();
  m_isBuilt = false;
}

void PickingBuffer::build(kv_EntityFactory& entities, const kv_IGeometryWorld& world, kv_Point point, int exceptType) {
  m_hits.clear();
  // Set even if nothing is hit, so an empty result is not built again.
  m_isBuilt = true;
  const auto pick = [&](kv_CoreEntity& entity) {
    if (entity.Enabled() && entity.CanPicking(point, world) && entity.EType() != exceptType) insert(entity);
    return true;
  };
  entities.forEachInView(std::cref(pick));
}

void PickingBuffer::insert(kv_CoreEntity& entity) {
  const int key = kv_ToInt(entity.CurPos().y + entity.CurPos().z);
  // The list runs downwards; equals keep their order of arrival. Into 9, 7, 3 another 7 goes just
  // before the 3.
  m_hits.insert(std::ranges::upper_bound(m_hits, key, std::greater(), &Hit::key), {key, &entity});
}

kv_CoreEntity* PickingBuffer::at(std::size_t index) const { return m_hits[index].entity.lock().get(); }

kv_CoreEntity* PickingBuffer::front() const {
  for (const Hit& hit : m_hits)
    if (const auto entity = hit.entity.lock()) return entity.get();
  return nullptr;
}

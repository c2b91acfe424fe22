/*
 * Loads a map's collision file and, once it has arrived, fills the grid and builds the road finder
 * from it.
 */
#include "world/maps/collision_mgr.h"

#include "objects/result.h"
#include "resource/resource_factory.h"

void kv_CollisionMgr::dispose() {
  kv_SafeDispose(std::exchange(m_resource, nullptr).get());
  kv_IBase::dispose();
}

bool kv_CollisionMgr::LoadFromFile(std::string path) {
  m_path = std::move(path);
  m_resource = kv_ResourceFactory::Create<kv_Resource_Collision>(m_path, kv_ResourceType::MAP_COLLISION);
  if (!m_resource) return false;
  kv_ResourceFactory::ReserveEvent({this, [this] { onLoaded(); }});
  return true;
}

void kv_CollisionMgr::onLoaded() {
  // After dispose() or a failed load the grid stays as it was.
  if (!m_resource || !m_resource->core() || !m_resource->core()->IsTag(kv_VitalType::READY)) return;
  m_grid.read(m_resource->Raws(), m_path);
  // The searcher must be built after the grid is read.
  m_searcher.Create(m_grid);
}

/*
 * Reads a map file and then the entity layers and the collision grid that it names. Everything is
 * read into local objects and moved into the members at the end, so a failed load leaves the world
 * as it was.
 */
#include "vserver/mission/world.h"

#include "base/debugger.h"
#include "files/pack_factory.h"

bool vs_World::Load(std::string_view path) {
  if (!kv_PackFactory::IsValidResource(path)) return false;  // any request may name an unused sector
  kv_PackFactory& files = kv_PackFactory::INST();
  kv_MapFile file;
  kv_MapEntityLayerPack layers;
  const bool hasLayers = file.read(files.OpenFile(path)) && file.size.isValid() &&
                         layers.Deserialize(files.OpenFile(file.entityLayerPath), file.entityLayerPath);
  // The grid needs the size from the map file; if that wasn't read, it gets an empty one and the
  // next test fails.
  kv_CollisionGrid grid(hasLayers ? file.size : kv_MapSize{});
  if (!hasLayers || !grid.read(files.OpenFile(file.collisionPath), file.collisionPath)) {
    kv_Debugger::FatalAssert(false, "the server cannot read the map " + std::string(path));
    return false;
  }
  m_layers = std::move(layers);
  m_grid = std::move(grid);
  // Built from the member, since the local grid has been moved from.
  m_roadFinder.Create(m_grid);
  return true;
}

#pragma once

#include <string_view>

#include "world/maps/entity_layers.h"
#include "world/paths/dijk_searcher.h"

// A sector's map as the server needs it: where one can walk, and what stands there. It shares nothing with a scene.
class vs_World {
 public:
  // At once. False and unchanged for no path, and when one of its files cannot be read, which is reported.
  bool Load(std::string_view path);

  std::uint32_t Width() const { return m_grid.Width(); }
  std::uint32_t Height() const { return m_grid.Height(); }
  const kv_CollisionGrid& Grid() const { return m_grid; }
  std::uint32_t CheckCollision(const kv_Vector3D& point) const { return m_grid.Check(point.x, point.y); }  // 0: free
  kv_DijkSearcher& RoadFinder() { return m_roadFinder; }

  const kv_MapEntityLayerPack& EntityLayers() const { return m_layers; }
  std::optional<kv_Vector3D> FindDestinationPosition(std::uint32_t index, bool random) const {
    return m_layers.FindDestinationPosition(index, random);
  }

 private:
  kv_CollisionGrid m_grid;
  kv_MapEntityLayerPack m_layers;
  kv_DijkSearcher m_roadFinder;
};

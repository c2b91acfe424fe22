#pragma once

#include "resource/collision.h"
#include "world/paths/dijk_searcher.h"

// The grid of a loaded world and the road finder on it. Until the file has arrived, the map's inside is free and the
// road finder answers nothing; it arrives before any call that is reserved behind LoadFromFile.
class kv_CollisionMgr final : public kv_IBase {
 public:
  explicit kv_CollisionMgr(kv_MapSize size) : m_grid(size) {}
  void dispose() override;

  bool LoadFromFile(std::string path);  // false when there is no such file
  const std::string& Path() const { return m_path; }
  kv_Resource_Collision* Resource() const { return m_resource.get(); }

  std::uint32_t Check(double x, double y) const { return m_grid.Check(x, y); }
  const kv_CollisionGrid& Grid() const { return m_grid; }
  kv_DijkSearcher& Dijk() { return m_searcher; }

 private:
  void onLoaded();

  std::string m_path;
  kv_Ref<kv_Resource_Collision> m_resource;
  kv_CollisionGrid m_grid;
  kv_DijkSearcher m_searcher;
};

#pragma once

#include <string_view>
#include <vector>

#include "world/maps/map_file.h"
#include "world/maps/map_layer.h"

class kv_Resource_Texture;

// The pictures above the entities, such as cloud shadows or rain: entries of kv_ForeGroundTable, in the order in which
// they were added. They come from the environment; the map file has no record of them.
class kv_ForegroundLayer final : public kv_IBase, public kv_IMapLayer {
 public:
  explicit kv_ForegroundLayer(kv_MapSize size) : m_size(size) {}
  void dispose() override;

  void Clear();
  void Add(std::string_view key);  // an unknown key adds nothing

  int LayerType() const override { return kv_MapLayerType::FOREGROUND; }
  int Width() const override { return int(m_size.width); }
  int Height() const override { return int(m_size.height); }
  void Update(double elapsed) override { m_seconds += elapsed; }
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 private:
  struct Entry {
    int type;  // a kv_ForegroundType
    kv_Ref<kv_Resource_Texture> texture;
    double alpha;
    int blendMode;
    kv_Point drift;  // pixels a second, y upward
    double factor;   // of the camera's way
  };

  kv_Rectangle placeOf(const Entry& entry, const kv_MapRendererArgs& map) const;

  kv_MapSize m_size;
  std::vector<Entry> m_entries;
  double m_seconds = 0;
};

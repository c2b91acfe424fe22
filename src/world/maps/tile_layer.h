#pragma once

#include "world/maps/map_file.h"
#include "world/maps/map_layer.h"

class kv_Resource_Texture;

// The ground of a map: one texture at double size, repeated in whole tiles, each of which may be mirrored. It draws
// nothing until the texture has loaded.
class kv_OneTileLayer final : public kv_IBase, public kv_IMapLayer {
 public:
  static constexpr int Scaler = 2;

  explicit kv_OneTileLayer(kv_MapSize size, kv_TileLayerRecord record = {});
  void dispose() override;

  const kv_TileLayerRecord& record() const { return m_record; }

  int LayerType() const override { return kv_MapLayerType::ONETILE; }
  int Width() const override { return int(m_size.width); }
  int Height() const override { return int(m_size.height); }
  void Update(double) override {}
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 private:
  void drawTile(kv_IRenderer& renderer, std::size_t number, const kv_Rectangle& onScreen) const;

  kv_MapSize m_size;
  kv_TileLayerRecord m_record;
  kv_Ref<kv_Resource_Texture> m_resource;
};

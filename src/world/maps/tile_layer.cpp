/*
 * Covers the map with one repeated texture, drawing just the tiles near the camera's view. Render
 * derives the tile size from the loaded texture, finds the rows and columns in reach and hands
 * each tile's number and screen rectangle to drawTile, which looks up the mirroring.
 */
#include "world/maps/tile_layer.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "objects/result.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/texture.h"

namespace {

constexpr double MARGIN = 32;  // what a shaking screen may show beyond the view

// The first and the last of so many tiles that lie within the margin of a stretch.
std::pair<int, int> tilesNear(double begin, double length, double tile, int count) {
  // With begin 100, length 800, tiles of 128 and a count of 10 this gives 0 to 7. A count of 0
  // gives 0 and -1, so the caller's loop does not run.
  return {std::max(0, kv_ToInt(std::ceil((begin - MARGIN) / tile)) - 1),
          std::min(count - 1, kv_ToInt(std::floor((begin + length + MARGIN) / tile)))};
}

}  // namespace

kv_OneTileLayer::kv_OneTileLayer(kv_MapSize size, kv_TileLayerRecord record)
    : m_size(size), m_record(std::move(record)) {
  if (!m_record.resource.empty())
    m_resource = kv_ResourceFactory::Create<kv_Resource_Texture>(m_record.resource, kv_ResourceType::TEXTURE);
}

void kv_OneTileLayer::dispose() {
  kv_SafeDispose(std::exchange(m_resource, nullptr).get());
  m_record.tiles.clear();
  kv_IBase::dispose();
}

void kv_OneTileLayer::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const auto* map = dynamic_cast<const kv_MapRendererArgs*>(args);
  if (!map || !m_resource) return;
  const kv_Point tile = qd_PointHelper::ScaleTo(m_resource->DrawnSize(), Scaler, Scaler);
  // Guards the divisions below against a size of zero.
  if (!(tile.x > 0 && tile.y > 0)) return;

  const kv_Vector3D& camera = map->m_vCurPos;
  const kv_Rectangle& view = map->m_sceneViewPort;
  const int columns = kv_ToInt(m_size.width / tile.x), rows = kv_ToInt(m_size.height / tile.y);
  const auto [left, right] = tilesNear(camera.x, view.width, tile.x, columns);
  const auto [bottom, top] = tilesNear(camera.y, view.height, tile.y, rows);
  // Rows count upwards but the screen's y runs downwards: with the camera at 0 and a view 600
  // high, row 0 of 128 pixels starts at 472. Tiles are numbered by the columns of the whole map,
  // not of the view.
  for (int row = bottom; row <= top; ++row)
    for (int column = left; column <= right; ++column)
      drawTile(renderer, std::size_t(row) * std::size_t(columns) + std::size_t(column),
               {column * tile.x - camera.x, camera.y + view.height - (row + 1) * tile.y, tile.x, tile.y});
}

void kv_OneTileLayer::drawTile(kv_IRenderer& renderer, std::size_t number, const kv_Rectangle& onScreen) const {
  const kv_OneTileInfo tile = number < m_record.tiles.size() ? m_record.tiles[number] : kv_OneTileInfo{};
  const kv_Pushed pushed;
  kv_Matrix3D& matrix = kv_MatrixStack::Current();
  // A mirrored tile starts at its far edge and the negative scale draws it back: from 228 to 100
  // for one at 100 that is 128 wide.
  matrix.prependTranslation(tile.m_flipH ? onScreen.right() : onScreen.x,
                            tile.m_flipV ? onScreen.bottom() : onScreen.y);
  matrix.prependScale(tile.m_flipH ? -Scaler : Scaler, tile.m_flipV ? -Scaler : Scaler);
  m_resource->RenderUV(renderer, 0, 0, 1, 1);
}

/*
 * Draws pictures over the view, each tiled until it covers all of it. Add() turns a table row into
 * an entry with its texture, Update() only counts seconds, and Render() works out each place anew
 * from the camera and those seconds, then lets repeat() fill the view. Entries own their textures,
 * which Clear() disposes.
 */
#include "world/maps/foreground_layer.h"

#include <algorithm>

#include "data/tables/world/foreground_table.h"
#include "render/render_stacks.h"
#include "resource/resource_factory.h"
#include "resource/texture.h"

namespace {

int blendModeOf(std::string_view name) {
  // An unknown or absent mode is drawn as Normal.
  const int mode = int(kv_BlendMode::toUint(name));
  return mode > kv_BlendMode::NIL ? mode : int(kv_BlendMode::Normal);
}

// Where the copy begins that covers 0, when one begins at `begin`.
double firstCopy(double begin, double size) { return begin - std::ceil(begin / size) * size; }

// Covers the view with copies of the picture, one of which lies in `place`.
void repeat(kv_IRenderer& renderer, const kv_Resource_Texture& texture, const kv_Rectangle& place,
            const kv_Rectangle& view) {
  const kv_Point drawn = texture.DrawnSize();
  // Written as a negated test so that not-a-number is turned away too. A step of at least one
  // pixel keeps the loops below moving and their number of copies bounded.
  if (!(drawn.x > 0 && drawn.y > 0 && place.width >= 1 && place.height >= 1)) return;
  // With a size of 100, a copy at 130 gives a first one at -70, and one at -250 gives -50: always
  // the last start at or before 0.
  const double left = firstCopy(place.x, place.width), top = firstCopy(place.y, place.height);
  if (!(std::abs(left) <= place.width && std::abs(top) <= place.height)) return;  // a drift beyond all numbers
  for (double y = top; y < view.height; y += place.height)
    for (double x = left; x < view.width; x += place.width) {
      // Pushed anew for each copy, or the shifts and scales would add up from one to the next.
      const kv_Pushed pushed;
      kv_MatrixStack::Current().prependTranslation(x, y);
      // The texture draws at its own size, so this brings it to that of the place: 512 drawn
      // pixels in a place of 256 need 0.5.
      kv_MatrixStack::Current().prependScale(place.width / drawn.x, place.height / drawn.y);
      texture.RenderUV(renderer, 0, 0, 1, 1);
    }
}

}  // namespace

void kv_ForegroundLayer::dispose() {
  Clear();
  kv_IBase::dispose();
}

void kv_ForegroundLayer::Clear() {
  // The list is emptied first, so it never holds a disposed texture.
  for (const Entry& entry : std::exchange(m_entries, {})) entry.texture->dispose();
}

void kv_ForegroundLayer::Add(std::string_view key) {
  const kv_ForeGround_Core* row = kv_ForeGroundTable::INST().Find(key);
  if (!row) return;
  auto texture = kv_ResourceFactory::Create<kv_Resource_Texture>(row->m_Texture, kv_ResourceType::TEXTURE);
  if (!texture) return;
  // Only floating rows carry a factor; the others get 1 and move fully with the camera.
  const auto* floating = dynamic_cast<const kv_ForeGround_OnMapFloating*>(row);
  m_entries.push_back({.type = row->m_Type,
                       .texture = std::move(texture),
                       .alpha = row->m_fAlpha,
                       .blendMode = blendModeOf(row->m_BlendMode),
                       .drift = {row->m_fDriftX, row->m_fDriftY},
                       .factor = floating ? floating->m_fFactor : 1});
}

void kv_ForegroundLayer::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const auto* map = dynamic_cast<const kv_MapRendererArgs*>(args);
  if (!map) return;
  for (const Entry& entry : m_entries) {
    // A texture that is still loading is passed over and appears in a later frame.
    if (!entry.texture->IsReady()) continue;
    kv_Rectangle place = placeOf(entry, *map);
    place.x += entry.drift.x * m_seconds;
    // Drift counts upward and the screen downward, hence the minus: 10 a second lifts the picture
    // by 30 after 3 seconds. Clear() does not reset the seconds, so an entry added late starts
    // already drifted.
    place.y -= entry.drift.y * m_seconds;
    const kv_Pushed pushed;
    const kv_PushedBlend blend(entry.blendMode);
    kv_ColorStack::Current().concatAlpha(entry.alpha);
    repeat(renderer, *entry.texture, place, map->m_sceneViewPort);
  }
}

// On the screen, before it drifts.
kv_Rectangle kv_ForegroundLayer::placeOf(const Entry& entry, const kv_MapRendererArgs& map) const {
  const kv_Rectangle& view = map.m_sceneViewPort;
  const double width = entry.texture->Core()->ImageWidth(), height = entry.texture->Core()->ImageHeight();
  if (entry.type == kv_ForegroundType::OnScreen) return {0, 0, view.width, view.height};
  if (entry.type == kv_ForegroundType::OnScreenFit) {
    // The larger scale covers the view and lets the rest stick out: a 400 by 400 picture in a view
    // of 800 by 600 gets 2, becomes 800 by 800 and starts at y -100.
    const double scale = std::max(view.width / width, view.height / height);
    return {(view.width - width * scale) / 2, (view.height - height * scale) / 2, width * scale, height * scale};
  }
  // At factor 1 this is the map's bottom-left corner on the screen: a camera at (100, 50) and a
  // view 600 high give (-100, 650). At 0.5 it is (-50, 625), so the picture follows at half speed.
  return {-map.m_vCurPos.x * entry.factor, view.height + map.m_vCurPos.y * entry.factor, width, height};
}

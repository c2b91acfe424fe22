/*
 * Lays a control over a spot of the world map and draws that spot through it. fitSpot takes the
 * size from the spot's box and placeSpot centres the control with that size, so a new size needs a
 * new placing. The spot and the map are locked for each use, since either may be gone.
 */
#include "game/worldmap/spot_button.h"

#include "game/fillers/figures/worldmap_spot.h"
#include "game/worldmap/worldmap_screen.h"
#include "render/render_stacks.h"

SpotButton::SpotButton(UI_WorldmapSpot& spot, Worldmap_UI& map) : m_SpotRef(&spot), m_WorldMapRef(&map) {
  setWidth(0), setHeight(0);
}

void SpotButton::fitSpot() {
  const auto spot = m_SpotRef.lock();
  const kv_Rectangle* const box = spot ? spot->ViewAABB() : nullptr;
  // Without a spot or a box the size falls to zero.
  setWidth(box ? kv_ToInt(box->width) : 0), setHeight(box ? kv_ToInt(box->height) : 0);
}

void SpotButton::placeSpot() {
  const auto spot = m_SpotRef.lock();
  const auto map = m_WorldMapRef.lock();
  if (!spot || !map) return;
  const kv_Point place = map->view().WorldPosToScreenPos({spot->CurPos().x, spot->CurPos().y});
  // A control 40 wide over a spot at screen x 100 starts at 80.
  const int x = kv_ToInt(place.x - width() / 2.0), y = kv_ToInt(place.y - height() / 2.0);
  if (x != local_x() || y != local_y()) MoveTo(x, y);
}

void SpotButton::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  const auto spot = m_SpotRef.lock();
  const auto map = m_WorldMapRef.lock();
  if (IsGone() || !spot || !map) return;
  {
    const kv_Pushed aside;
    renderEffects(renderer, DepthType::back);
    // The spot is drawn in the map's coordinates, hence the view's matrix.
    const kv_Pushed pushed(map->view().ViewMat(), LocalColor());
    // The chosen one keeps its own colours, whatever shades the map.
    if (map->SelectedSpot() == spot.get() && map->LocalState() == LS_NORMAL) {
      // Joining the current colours with their inverse cancels them.
      kv_ColorMatrix inverse = kv_ColorStack::Current();
      inverse.Invert();
      kv_ColorStack::Current().concat(inverse);
    }
    spot->Render(renderer, args);
  }
  if (!hasEffects(DepthType::front)) return;
  // The front effects use the control's own place and unshaded colours.
  const kv_Pushed pushed(LocalMatrix(), kv_ColorMatrix::IDENTITY);
  renderEffects(renderer, DepthType::front);
}

/*
 * Shows the small scrolling map with its arrow, and the sector's title picture. When the player
 * has been placed, the map is scrolled to keep them near the middle and the arrow is turned by the
 * angle that qd_MiniMapHelper works out. Drawing takes two passes, the second clipped to the map's
 * window. The title listens for a change of sector while it is active, plays its animation for it
 * and closes when that is over.
 */
#include "game/places/minimap/minimap_screen.h"

#include <algorithm>
#include <cmath>

#include "base/events/event_helper.h"
#include "base/maths/numbers.h"
#include "data/constants/const_vars.h"
#include "data/tables/world/zone_tables.h"
#include "data/text_l10n.h"
#include "game/menu/navi_handler.h"
#include "game/places/minimap/minimap_helper.h"
#include "player/user_db.h"
#include "render/render_stacks.h"
#include "render/scissor.h"
#include "ui/animation/animator.h"

using V = kv_ConstVars;

// --- The small map ---

MiniMap_UI::MiniMap_UI() : MapView_UI(V::MINIMAP_SCALE_OBJECT, "set_target_full") { belongToPlace(); }

void MiniMap_UI::InitializedCall() {
  MapView_UI::InitializedCall();
  bind("group_wrapper", m_window);
  bind("img_guide", m_arrow);
  m_window->SetInputEnable(false);
  // Render dereferences this rectangle, so it must be set by now; one that was given earlier is
  // kept.
  if (!scissorClipping)
    scissorClipping = kv_Rectangle{m_window->localpos().x, m_window->localpos().y, double(m_window->width()),
                                   double(m_window->height())};
  m_arrow->LocalColor().concatAlpha(V::MINIMAP_ALPHA_GUIDARROW);
  onClick("btn_map", [] { NaviHandler::INSTANCE().OnUI_Map(); });
}

// The icon's corner goes to the middle, as far as the picture reaches.
void MiniMap_UI::onPlayerPlaced() {
  const auto scrolled = [](int window, int player, int picture) {
    // The offset centres the player but stays between window - picture and 0, so that no edge of
    // the picture comes into the window. With a window of 200 and a picture of 500, a player at
    // 150 gives 100 - 150 = -50, one at 30 gives 0 instead of 70, and one at 480 gives -300
    // instead of -380.
    return std::max(window - picture, std::min(0, window / 2 - player));
  };
  const int x = scrolled(m_window->width(), m_player->local_x(), m_picture->width());
  const int y = scrolled(m_window->height(), m_player->local_y(), m_picture->height());
  m_picture->MoveTo(x, y);
  m_objects->MoveTo(x, y);
  m_arrow->SetVisible_NoAnim(qd_MiniMapHelper::GuideTarget() != nullptr);
  if (m_arrow->visible()) turnArrow();
}

void MiniMap_UI::turnArrow() {
  const double angle = qd_MiniMapHelper::GuideTargetDirection();
  if (std::isnan(angle)) return;  // on the target: it stays as it was
  // Built afresh at each call, so turns do not add up. Scale and rotation work around the origin;
  // the shift to the window's middle must come last, or the arrow would swing around the corner.
  kv_Matrix3D matrix;
  matrix.appendScale(V::MINIMAP_SCALE_GUIDARROW, V::MINIMAP_SCALE_GUIDARROW);
  matrix.appendRotation(angle, {0, 0, 1});
  matrix.appendTranslation(m_window->width() / 2.0, m_window->height() / 2.0);
  m_arrow->setLocalMatrix(matrix);
}

// First all but the map; then, clipped to its window, the map and what of the frame lies over it.
void MiniMap_UI::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (IsGone()) return;
  // A reference of its own keeps the object alive through both passes.
  const kv_Ref held(this);
  m_window->SetVisible_NoAnim(false);
  MapView_UI::Render(renderer, args);
  m_window->SetVisible_NoAnim(true);

  // The layer's matrix is on the stack just while the clip is set up, because the rectangle is in
  // the layer's coordinates. The clip itself lasts until the function ends.
  kv_MatrixStack::Push(LocalMatrix());
  const kv_PushedScissor clip(renderer, *scissorClipping);
  kv_MatrixStack::Pop();
  if (!clip.isEmpty()) MapView_UI::Render(renderer, args);
}

// --- The title ---

void MapTitle_UI::InitializedCall() {
  belongToPlace();
  kv_CoreLayerUI::InitializedCall();
  bind("img_title", m_title);
}

void MapTitle_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  kv_UserDB::AddEventListener<&MapTitle_UI::show>(kv_EventType_MiniMap::UPDATE_MINIMAP_DATA, this);
  GetAnimator().addEventListener<&MapTitle_UI::onOver>(kv_AnimationEvent::OVER, this);
  // The sector may have been set before this layer began to listen, so it is shown without waiting
  // for an event.
  show();
}

void MapTitle_UI::DeActivatingCall() {
  kv_CoreLayerUI::DeActivatingCall();
  kv_UserDB::RemoveEventListener<&MapTitle_UI::show>(kv_EventType_MiniMap::UPDATE_MINIMAP_DATA, this);
  GetAnimator().removeEventListener<&MapTitle_UI::onOver>(kv_AnimationEvent::OVER, this);
}

void MapTitle_UI::show() {
  constexpr double DELAY_MS = 500;
  const kv_ZoneSectorExType* const sector = qd_MiniMapHelper::SectorData();
  // With no sector, or when the animation cannot be started, no end of it would be reported, so
  // the layer has to be closed from here.
  if (!sector) return closeLater();
  m_title->setImage(qd_LocalizeHelper::FindImageFontURL(sector->m_TitleResource));
  if (!GetAnimator().GoToFramePlay(0, DELAY_MS)) closeLater();
}

// Nothing closes while it is being opened.
void MapTitle_UI::closeLater() {
  qd_EventHelper::DispatchEvent(0, {this, [this] { close(); }});
}

// Another sector may have come since.
void MapTitle_UI::onOver() {
  if (!GetAnimator().IsPlayedAnimation()) close();
}

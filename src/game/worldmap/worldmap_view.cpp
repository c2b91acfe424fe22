/*
 * Keeps a middle point and a scale for the world map, with the matrices and the tile list that
 * follow from them. SetWorldMapPos changes these together, so a glide goes through it as well.
 * SetCameraEvent only notes both ends of the glide; moveCamera then has to be called step by step
 * until it returns true.
 */
#include "game/worldmap/worldmap_view.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "base/time/transitions.h"
#include "data/constants/const_vars.h"

using V = kv_ConstVars;

namespace {

constexpr double MIN_SCALE = 0.1, MAX_SCALE = 5;
constexpr double STEP_SECONDS = 1.0 / 60, MOVE_SECONDS = 0.5;
constexpr kv_Point FOCUS_OFFSET{230, 30};  // screen points

kv_Rectangle tileArea() {
  const double size = V::WORLDMAP_DEF_TILESIZE;
  return {0, 0, size * V::WORLDMAP_NUM_COLUMN, size * V::WORLDMAP_NUM_ROW};
}

// Within the map; the left and the top edge win over a map that is smaller than the view.
double clamped(double middle, double start, double end, double mapEnd) {
  // Half the visible length puts the view's edge on the map's: seen from -100 to 900 gives 500.
  // With a map end of 4000, seen from 3500 to 4500 gives 3500.
  if (start < 0) return (end - start) / 2;
  return end > mapEnd ? mapEnd - (end - start) / 2 : middle;
}

double eased(double part, double from, double to) { return Lerp::easeOutCubic(part, from, to - from, 1); }
int easedWhole(double part, double from, double to) { return kv_ToInt(eased(part, kv_ToInt(from), kv_ToInt(to))); }

}  // namespace

WorldmapView::WorldmapView(kv_Rectangle screen)
    : m_rcScreen{0, 0, screen.width, screen.height},
      m_rcTileArea(tileArea()),
      m_ptTileMid{m_rcTileArea.width / 2, m_rcTileArea.height / 2} {}

// --- The view ---

kv_Point WorldmapView::through(const kv_Matrix3D& matrix, kv_Point point) {
  const kv_Vector3D moved = matrix.transformVector({point.x, point.y});
  return {moved.x, moved.y};
}

WorldmapView::Frame WorldmapView::CalcViewMatrix(double x, double y, double scale) const {
  Frame frame;
  // The order matters: the point goes to the origin, is scaled there, then moves to the screen's
  // middle. With x 1000, scale 2 and width 800, map x 1100 becomes 100, 200, then 600.
  frame.view.appendTranslation(-x, -y);
  frame.view.appendScale(scale, scale);
  frame.view.appendTranslation(m_rcScreen.width / 2, m_rcScreen.height / 2);
  frame.inverse = frame.view;
  frame.inverse.invert();
  frame.visible = qd_RectangleHelper::Transform3D(frame.inverse, m_rcScreen);
  return frame;
}

void WorldmapView::SetWorldMapPos(int x, int y, double scale) {
  m_fScale = std::clamp(scale > 0 ? scale : m_fScale, MIN_SCALE, MAX_SCALE);
  const kv_Point asked{double(x), double(y)};
  Frame frame = CalcViewMatrix(asked.x, asked.y, m_fScale);
  const kv_Rectangle& seen = frame.visible;
  m_ptMap = {clamped(asked.x, seen.left(), seen.right(), m_rcTileArea.right()),
             clamped(asked.y, seen.top(), seen.bottom(), m_rcTileArea.bottom())};
  // The first matrices still show the asked point, so a clamped one needs its own.
  if (m_ptMap != asked) frame = CalcViewMatrix(m_ptMap.x, m_ptMap.y, m_fScale);
  m_mView = frame.view, m_mViewInvert = frame.inverse;
  cullTiles();
}

kv_Point WorldmapView::tileCorner(int tile) {
  // At least 1, so the division holds. With 5 columns, tile 7 lies at (1024, 512).
  const int columns = std::max(V::WORLDMAP_NUM_COLUMN, 1);
  return {double(tile % columns * TILE_PITCH), double(tile / columns * TILE_PITCH)};
}

void WorldmapView::cullTiles() {
  m_visibleTiles.clear();
  for (int tile = 0; tile < V::WORLDMAP_NUM_TILE; ++tile) {
    const kv_Point corner = tileCorner(tile);
    const kv_Rectangle shown =
        qd_RectangleHelper::Transform3D(m_mView, {corner.x, corner.y, double(TILE_PITCH), double(TILE_PITCH)});
    if (qd_RectangleHelper::IsInRectPart(shown, m_rcScreen)) m_visibleTiles.push_back(tile);
  }
}

kv_Point WorldmapView::CalcSpotFocusPos(int x, int y, double zoom) {
  // Divided by the zoom to stay the same on screen: at zoom 2, 230 screen points are 115 map
  // units. The zoom must not be 0.
  return {double(x + kv_ToInt(FOCUS_OFFSET.x / zoom)), double(y + kv_ToInt(FOCUS_OFFSET.y / zoom))};
}

// --- The camera ---

void WorldmapView::SetCameraEvent(kv_Point target, double zoom) {
  m_bCameraEvent = true;
  m_ptEventPos0 = m_ptMap, m_ptEventPos1 = target;
  m_fEventZoom0 = m_fScale, m_fEventZoom1 = zoom;
  m_tmMove = 0;
}

bool WorldmapView::moveCamera() {
  if (!m_bCameraEvent) return false;
  m_tmMove += STEP_SECONDS;
  // Capped at 1 so that the last step lands on the target; 0.5 seconds in steps of 1/60 take about
  // 30 calls.
  const double part = std::min(m_tmMove / MOVE_SECONDS, 1.0);
  SetWorldMapPos(easedWhole(part, m_ptEventPos0.x, m_ptEventPos1.x), easedWhole(part, m_ptEventPos0.y, m_ptEventPos1.y),
                 eased(part, m_fEventZoom0, m_fEventZoom1));
  if (part < 1) return false;
  m_bCameraEvent = false, m_tmMove = 0;
  return true;
}

#pragma once

#include <vector>

#include "base/maths/matrix3d.h"

// Where the world map looks, how near, and how it glides from one place to another. Its picture lies on a grid of
// tiles; map units are the points of their images. Screen points count from the screen's corner.
class WorldmapView {
 public:
  explicit WorldmapView(kv_Rectangle screen);

  // Shows that point in the middle, or as near to it as the map's edges allow. A scale of 0 or less keeps the zoom.
  void SetWorldMapPos(int x, int y, double scale);

  void SetCameraEvent(kv_Point target, double zoom);  // starts to glide there, from wherever the view is
  void stopCamera() { m_bCameraEvent = false; }
  bool isCameraMoving() const { return m_bCameraEvent; }
  bool moveCamera();  // one step, whatever the time; true when it is the last one

  // What to look at for the map point to appear left of the middle, beside a list.
  static kv_Point CalcSpotFocusPos(int x, int y, double zoom);

  kv_Point WorldPosToScreenPos(kv_Point point) const { return through(m_mView, point); }
  kv_Point ScreenPosToWorldPos(kv_Point point) const { return through(m_mViewInvert, point); }

  const kv_Matrix3D& ViewMat() const { return m_mView; }
  kv_Point mapPoint() const { return m_ptMap; }        // in the middle of the screen
  double scale() const { return m_fScale; }            // screen points a map unit
  double targetZoom() const { return m_fEventZoom1; }  // of the last glide
  kv_Point middle() const { return m_ptTileMid; }      // of the map
  const kv_Rectangle& screen() const { return m_rcScreen; }

  static constexpr int TILE_PITCH = 512;
  static kv_Point tileCorner(int tile);                                    // in map units
  const std::vector<int>& visibleTiles() const { return m_visibleTiles; }  // in their order

 private:
  struct Frame {
    kv_Matrix3D view, inverse;
    kv_Rectangle visible;  // of the map
  };
  Frame CalcViewMatrix(double x, double y, double scale) const;
  void cullTiles();
  static kv_Point through(const kv_Matrix3D& matrix, kv_Point point);

  const kv_Rectangle m_rcScreen, m_rcTileArea;
  const kv_Point m_ptTileMid;

  kv_Point m_ptMap;
  double m_fScale = 1;
  kv_Matrix3D m_mView, m_mViewInvert;
  std::vector<int> m_visibleTiles;

  bool m_bCameraEvent = false;
  kv_Point m_ptEventPos0, m_ptEventPos1;
  double m_fEventZoom0 = 1, m_fEventZoom1 = 1;
  double m_tmMove = 0;  // seconds
};

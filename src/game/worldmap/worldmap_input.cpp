/*
 * Turns the pointer, the wheel and two fingers into moves of the map's view. A press notes where
 * the pointer is, a move shifts the map by the way since the last one, and the release ends the
 * drag. Wheel and pinch both end in zoomBy(), which starts a camera glide. While the map is not
 * the root of the navigation, or something overlaps it, drags and the wheel have no effect on it.
 */
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "engine/core_engine.h"
#include "engine/input_device.h"
#include "engine/mouse.h"
#include "engine/touch.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/menu/navi_handler.h"
#include "game/worldmap/worldmap_screen.h"
#include "ui/ui_mgr.h"

// How the player drags and zooms the world map. Taps on spots come to their buttons.

using V = kv_ConstVars;
using Code = kv_ReturnCodeType;

static bool takesInput() { return NaviHandler::INSTANCE().IsRoot() && !NaviHandler::INSTANCE().IsOverlaped(); }

int Worldmap_UI::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreLayerUI::OnMouseDown(point, mouse);
  if (takesInput()) m_ptMouseCur = mouse.CurPos(), m_bDragStart = true;
  return answer;
}

int Worldmap_UI::OnMouseMove(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreLayerUI::OnMouseMove(point, mouse);
  const int button = kv_MouseType::LBUTTON;
  if (!m_bDragStart || !mouse.IsKeyDown(button) || !mouse.IsDrag(button) || m_view.isCameraMoving()) return answer;
  if (!takesInput() || kv_UIMgr::INST->ckey_isActivated(UIFileCID::WorldmapMissionList)) return answer;
  // The map's point moves against the pointer: 10 to the right pass -10 for x, so the picture
  // follows the finger. The old position is replaced at once, so that the next move counts from
  // here.
  const kv_Point now = mouse.CurPos(), before = std::exchange(m_ptMouseCur, now), at = m_view.mapPoint();
  SetWorldMapPos_Move(kv_ToInt(at.x), kv_ToInt(at.y), -kv_ToInt(now.x - before.x), -kv_ToInt(now.y - before.y),
                      V::WORLDMAP_ZOOM_NOCHANGE);
  return answer;
}

int Worldmap_UI::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreLayerUI::OnMouseUp(point, mouse);
  if (!takesInput()) return answer;
  m_ptMouseCur = mouse.CurPos();
  m_bDragStart = false;
  // A mission list waits for this glide to arrive; stopping it here would break that off.
  if (!m_bReservedActiveMission) m_view.stopCamera();
  if (!mouse.IsDragOnce(kv_MouseType::LBUTTON)) OnMouseInteractSpot(m_ptMouseCur);
  return answer;
}

// The spot that is tapped. All others come to rest.
UI_WorldmapSpot* Worldmap_UI::OnMouseInteractSpot(kv_Point point) {
  const kv_Point at = m_view.ScreenPosToWorldPos(point);
  UI_WorldmapSpot* tapped = nullptr;
  for (const auto& spot : m_vSpotModel) {
    const kv_Rectangle* const box = spot->ViewAABB();
    if (!spot->Enabled()) continue;
    // The box is relative to its spot: a tap at 120, 80 on a spot at 100, 50 is tested as 20, 30.
    // Where boxes overlap, the last spot wins.
    if (box && qd_RectangleHelper::IsInPoint(*box, {at.x - spot->CurPos().x, at.y - spot->CurPos().y}))
      tapped = spot.get();
    else spot->SetSpotState(UI_WorldmapSpot::STATE_IDLE);
  }
  return tapped;
}

// Steps add up while the map still glides, and each is limited only where it leads.
void Worldmap_UI::zoomBy(double step) {
  // A new target would replace the glide that brings the waiting list to its spot.
  if (m_bReservedActiveMission) return;
  double zoom = m_view.targetZoom() + step;
  if (step > 0) zoom = std::min(zoom, V::WORLDMAP_ZOOM_DEFAULT);
  if (step < 0) zoom = std::max(zoom, V::WORLDMAP_ZOOM_FULL);
  SetCameraEvent(m_view.mapPoint(), zoom);
}

int Worldmap_UI::OnMouseWheeling(kv_Point point, kv_Mouse& mouse) {
  if (!takesInput()) return kv_CoreLayerUI::OnMouseWheeling(point, mouse);
  constexpr double ZOOM_PER_UNIT = 0.02;
  if (const int turned = mouse.Wheeling()) zoomBy(turned * ZOOM_PER_UNIT);
  return Code::S_OK_BREAK;
}

int Worldmap_UI::OnPinchZoom(kv_Touch& touch) {
  constexpr double ZOOM_PER_VIEW = 2, LEAST_STEP = 1e-8;
  if (touch.GetHowManyTouch() != 2) return Code::E_FAILED_CONTINUE;
  // Measured against the view's height: a pinch value of -90 on a height of 900 gives a step of
  // 0.2.
  const double step = -touch.GetPinchMoved() / m_view.screen().height * ZOOM_PER_VIEW;
  if (std::abs(step) <= LEAST_STEP) return Code::E_FAILED_CONTINUE;
  m_ptMouseCur = kv_EngineINST->InputDevice()->Mouse().CurPos();  // the finger that stays drags from here
  zoomBy(step);
  return Code::S_OK_BREAK;
}

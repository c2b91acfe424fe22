/*
 * Looks five times a second at where the guide target lies from the player and keeps one repeating
 * screen effect in the matching corner. The corner is worked out afresh at each look, and the
 * effect is touched only when it differs from the last one.
 */
#include "game/places/minimap/map_guide_indicator.h"

#include <cmath>

#include "base/align_type.h"
#include "data/constants/const_vars.h"
#include "effect/effect_mgr.h"
#include "game/places/minimap/minimap_helper.h"
#include "game/places/step_core_running.h"
#include "ui/ui_mgr.h"
#include "world/entities/core_entity.h"
#include "world/maps/map_entity_info.h"

using V = kv_ConstVars;
using Align = kv_EAlignType;

namespace {

constexpr double LOOK_SECONDS = 0.2;

// The one towards the guide target; 0 when there is none, or when it is near, and under what lies over the place: the
// effect is drawn above all windows.
int cornerToTarget() {
  if (kv_UIMgr::INST->isPageOpen() || kv_UIMgr::INST->isAnswerWanted()) return 0;
  const Step_CoreRunning* const place = Step_CoreRunning::running();
  const kv_CoreEntity* const player = place ? place->Player() : nullptr;
  const kv_MapEntityInfo* const target = qd_MiniMapHelper::GuideTarget();
  if (!player || !target) return 0;
  const double dx = target->m_PosX - player->CurPos().x, dy = target->m_PosY - player->CurPos().y;
  if (std::hypot(dx, dy) <= V::MAPGUIDE_DIST_GUIDEEND) return 0;
  // The map's y grows upwards. With the player at (30, 20) and a target at (10, 50), dx is -20 and
  // dy is 30, which gives LEFT and TOP. A difference of 0 counts as right or bottom, so a far
  // target has a corner in any case.
  return (dx < 0 ? Align::LEFT : Align::RIGHT) | (dy > 0 ? Align::TOP : Align::BOTTOM);
}

const std::string& effectIn(int corner) {
  if (corner & Align::TOP) return corner & Align::LEFT ? V::MAPGUIDE_EFF_LEFTTOP : V::MAPGUIDE_EFF_RIGHTTOP;
  return corner & Align::LEFT ? V::MAPGUIDE_EFF_LEFTBOTTOM : V::MAPGUIDE_EFF_RIGHTBOTTOM;
}

}  // namespace

MapGuideIndicator::MapGuideIndicator()
    : m_looks(kv_EventScheduleMgr::INST->RegistInterval(LOOK_SECONDS, {this, [this] { look(); }})) {}

void MapGuideIndicator::dispose() {
  // The interval's callback holds this object, so it must go before the object does. Either
  // manager may already be gone.
  if (kv_EventScheduleMgr::INST) kv_EventScheduleMgr::INST->Remove(std::exchange(m_looks, nullptr));
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(m_effect);
  kv_IBase::dispose();
}

void MapGuideIndicator::look() {
  const int corner = cornerToTarget();
  // An unchanged corner leaves the effect running; restarting it at each look would make it begin
  // anew every 0.2 seconds.
  if (std::exchange(m_corner, corner) == corner) return;
  kv_EffectMgr::INST->Stop(std::exchange(m_effect, 0));
  const std::string path = corner ? effectIn(corner) : std::string();
  // No corner, or a corner whose path is empty, leaves m_effect at 0 with nothing playing.
  if (!path.empty()) m_effect = kv_EffectMgr::INST->PlayScreenFromPath(path, DepthType::top, corner, {.repeat = true});
}

/*
 * Handles the pointer and the zoom of a running scene. For a mouse event, touch is looked at
 * first; then the entities under the pointer are collected anew and the mouse worker works out the
 * button's state. ProcessEntityMove later reads both, together with the permission that the place
 * has set on the worker, and makes a move of them. Zooming goes through SetSceneScaling, which
 * keeps the scale within its limits and resizes the view port.
 */
#include <algorithm>

#include "data/constants/const_vars.h"
#include "data/tables/world/mission_tables.h"
#include "engine/core_engine.h"
#include "engine/mouse.h"
#include "engine/touch.h"
#include "game/actors/players/moving_indicator.h"
#include "game/actors/players/player.h"
#include "game/places/step_core_running.h"
#include "rules/relations.h"
#include "world/actors/actor_entity.h"
#include "world/entities/entity_factory.h"
#include "world/maps/world.h"

// A running scene's pointer and zoom.

namespace {

using Result = kv_ReturnCodeType;

std::int64_t lastDragMoveTick = 0;  // of the game clock; it carries over from scene to scene

// A held button sends its target only now and then.
bool takeTurnToSend() {
  const std::int64_t now = qd_TimeHelper::GetTickCount();
  // A stamp that lies ahead of the clock does not block: the first test lets the turn be taken and
  // the stamp be set anew.
  if (now >= lastDragMoveTick && now - lastDragMoveTick < kv_ConstVars::CORERUNNING_DRAG_INTERVAL) return false;
  lastDragMoveTick = now;
  return true;
}

void setMultipliers(kv_ActorEntity& actor, const kv_Vector3D& rgb) {
  // Works on a copy and sets it back whole, so the colour's other parts stay as they are.
  kv_ColorMatrix color = actor.LocalColor();
  color.setMR(rgb.x), color.setMG(rgb.y), color.setMB(rgb.z);
  actor.setLocalColor(color);
}

}  // namespace

int Step_CoreRunning::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) {
  if (!commandedPlayer()) return Result::S_OK_BREAK;
  // A gesture of several fingers ends the event here, so neither the picked entities nor the
  // button's state change during a pinch.
  if (const int result = OnTouchEventProc(mouse, touch, device); !Result::CONTINUE(result)) return result;
  const kv_Point point = ConvertMousePos(mouse.CurPos());
  // Get_SortedPickingEntity builds the list just when there is none, so without this it would
  // return the one for the previous point.
  Clear_PickingEntity();
  Get_SortedPickingEntity(point);
  m_mouseWorker.OnMouseProcessed(point, mouse);
  return Result::S_OK_CONTINUE;
}

int Step_CoreRunning::OnTouchEventProc(kv_Mouse&, kv_Touch& touch, kv_InputDevice&) {
  if (!touch.IsMultiTouch()) return Result::S_OK_CONTINUE;
  // The pinch is taken relative to the screen's height and doubled: 40 on a height of 800 gives a
  // step of -0.1.
  const double step = -touch.GetPinchMoved() / kv_EngineINST->GetViewPort().height * 2;
  if (touch.GetHowManyTouch() == 2 && std::abs(step) > 1e-8) ZoomSceneScaling(step);
  return Result::S_OK_BREAK;
}

const PickingBuffer& Step_CoreRunning::Get_SortedPickingEntity(kv_Point point) {
  // In the home town, decorations are left out of the list.
  if (!m_picked.isBuilt() && m_world)
    m_picked.build(*m_entities, *m_world, point, IsHomeTown() ? EntityType::DECO_PROP : EntityType::None);
  return m_picked;
}

kv_ActorEntity* Step_CoreRunning::PickingEnemyFirst(bool, kv_Point) const {
  const kv_CoreEntity* const player = Player();
  if (!player) return nullptr;
  // The index is tested before it is lowered, so it runs from size - 1 to 0 without wrapping, and
  // an empty list is skipped. Entities that have gone come back as null and fail the cast.
  for (std::size_t index = m_picked.size(); index-- > 0;) {
    auto* const actor = dynamic_cast<kv_ActorEntity*>(m_picked.at(index));
    if (actor && actor->IsAlive() && qd_IEntityHelper::CanTargeting(*player, *actor, AllyRelationType::Hostile))
      return actor;
  }
  return nullptr;
}

void Step_CoreRunning::OnMouseOverFocus(bool leftStage) {
  if (m_entities) m_entities->SetMouseOver(leftStage ? nullptr : m_picked.front());
}

void Step_CoreRunning::onInformationOpened() {
  if (!m_entities) return;
  m_entities->SetMouseOver(nullptr);
  m_entities->setVisibleMouseOver(false);
}

void Step_CoreRunning::onInformationCompleted() {
  if (m_entities) m_entities->setVisibleMouseOver(true);
}

void Step_CoreRunning::OnSelectMouseOver(kv_ActorEntity* actor) {
  const kv_Ref<kv_ActorEntity> before = m_reddened.lock();
  if (before.get() == actor) return;
  // The former actor gets its multipliers back before those of the next one overwrite the single
  // saved set. If it has gone meanwhile, there is nothing to restore.
  if (before) setMultipliers(*before, m_multipliersBefore);
  m_reddened = actor;
  if (!actor) return;
  const kv_ColorMatrix& color = actor->LocalColor();
  m_multipliersBefore = {color.MR(), color.MG(), color.MB()};
  // Red alone is doubled, from the values just saved: (1, 1, 1) becomes (2, 1, 1).
  setMultipliers(*actor, {m_multipliersBefore.x * 2, m_multipliersBefore.y, m_multipliersBefore.z});
}

int Step_CoreRunning::ProcessEntityMove(kv_Point point) {
  const int state = m_mouseWorker.CurState();
  const bool isPress = state == ESceneMouseState::FIRST_DOWN;
  IPlayer* const player = commandedPlayer();
  if (!player || !m_world || !(isPress || ESceneMouseState::isHeld(state))) return Result::E_FAILED_CONTINUE;

  const kv_CoreEntity* const picked = m_picked.front();
  const bool isGoal = picked && (picked->EType() == EntityType::PORTAL || picked->EType() == EntityType::FELLOW);
  // A portal or fellow under the pointer draws the target to its own position; otherwise the point
  // itself is converted to the map's coordinates.
  kv_Vector3D target = isGoal ? picked->CurPos() : m_world->ConvScreenToLogic(point);
  // A press is sent at once and does not use up a turn; a held button has to wait for its turn.
  const bool sendsNow = isPress || takeTurnToSend();
  // WAIT_FOR_DRAG lies outside the mask (0x400 & 0x800 is 0), so this holds for a real drag in a
  // single-player mission alone.
  const bool leadsParty =
      (state & ESceneMouseState::DRAG_MASK) && m_missionInfo && m_missionInfo->m_eMultiPlay == MissionPlayType::Single;

  if (!player->IsAlive()) return Result::E_FAILED_CONTINUE;
  // The worker clears both flags at every event, so the place must have granted the move for this
  // one.
  if (!m_mouseWorker.IsCanMove()) {
    if (m_mouseWorker.IsStopMove()) player->StopMove();
    return Result::E_FAILED_CONTINUE;
  }
  // Between two turns the indicator still follows the pointer, though no move is reserved.
  if (sendsNow) player->Reserve_Move(target, leadsParty, true);
  else MovingIndicatorHelper::Play(target, leadsParty);
  return Result::S_OK_BREAK;
}

void Step_CoreRunning::stopDragMove(std::optional<kv_Vector3D> target) {
  if (target && commandedPlayer()) commandedPlayer()->Reserve_Move(*target, false, true);
  // Zero puts the last sending far back, so the next drag need not wait out the interval.
  lastDragMoveTick = 0;
}

void Step_CoreRunning::SetSceneScaling(double scaling) {
  // NaN is refused because it would slip through the comparisons of min and max.
  if (IsGone() || !kv_EngineINST || std::isnan(scaling)) return;
  const kv_Rectangle screen = kv_EngineINST->GetViewPort();
  double least = kv_ConstVars::CORERUNNING_ZOOM_MIN;
  // The view must not become larger than the map. On a screen of 1280 x 720 a map of 1600 x 1000
  // needs at least max(0.8, 0.72) = 0.8, which shows 1600 x 900. A map without a size is passed
  // over, as it would divide by zero.
  if (m_world && m_world->Width() && m_world->Height())
    least = std::max({least, screen.width / m_world->Width(), screen.height / m_world->Height()});
  // The lower limit is applied last, so it wins for a small map that needs more than the usual
  // maximum.
  m_previousScaling = std::exchange(m_scaling, std::max(least, std::min(scaling, kv_ConstVars::CORERUNNING_ZOOM_MAX)));

  const int width = kv_ToInt(screen.width / m_scaling), height = kv_ToInt(screen.height / m_scaling);
  // The differences need the old view port, so they are taken before it is replaced.
  m_zoomDx = kv_ToInt(m_viewPort.width - width);
  m_zoomDy = kv_ToInt(m_viewPort.height - height);
  m_viewPort = {0, 0, double(width), double(height)};
}

double Step_CoreRunning::ZoomSceneScaling(double step) {
  SetSceneScaling(m_scaling + step);
  // The scale now in force, which the limits may have kept from moving by the full step.
  return m_scaling;
}

void Step_CoreRunning::WorldMapMoveSet(double x, double y) {
  if (m_world) m_world->OnSetMove(x, y);
}

/*
 * Runs a mover's clock: advance() asks the kind for its step, adds it to the offset, drives the
 * tweens by the share of time gone and checks the colliders. When the time is up, TryToComplete()
 * ends the flight or prolongs it. Initialize() has to come before AddCollider(), which takes its
 * direction from the way.
 */
#include "world/movers/phys_mover.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "model/action_records.h"
#include "model/animation_clock.h"

bool kv_PhysMoverBase::IsValidType(int modelPhysicsType) {
  return modelPhysicsType == ModelPhysicsType::Trajectory || modelPhysicsType == ModelPhysicsType::Linear;
}

void kv_PhysMoverBase::dispose() {
  Clear();
  kv_EventDispatcher::dispose();
}

// Sets no total time, which is left to the kind. Colliders and completion callbacks stay, and a
// tween type that the pool does not know is skipped.
void kv_PhysMoverBase::Initialize(kv_AniTimeController*, const MoverDataBase& data, const kv_Vector3D& start,
                                  const kv_Vector3D& destination) {
  restart(start, destination);
  m_nAniBlockIndex = data.m_aniBlockIndex;
  m_vAccPos = {};
  m_physTweeners.clear();
  for (const MoverSubTweenData& record : data.vecSubData)
    if (auto tween = kv_PhysTweenBase::fromPool(record.eTweenType))
      m_physTweeners.emplace_back(std::move(tween))->InitTransformFrom(record);
}

// Unlike Initialize(), it keeps the offset gathered so far, and new steps add to it.
void kv_PhysMoverBase::Reset(const kv_Vector3D& start, const kv_Vector3D& destination, bool) {
  restart(start, destination);
  for (const auto& tween : m_physTweeners) tween->Reset();
}

// The completion callbacks are dropped without being called.
void kv_PhysMoverBase::Clear() {
  restart({}, {});
  m_totalTime = 0;
  m_nAniBlockIndex = kv_AniTimeController::NO_BLOCK;
  m_vAccPos = {};
  m_physTweeners.clear();
  m_colliders.clear();
  m_vecEvtComplete.clear();
}

void kv_PhysMoverBase::restart(const kv_Vector3D& start, const kv_Vector3D& destination) {
  m_vStartMetricPos = start;
  m_vDestMetricPos = destination;
  m_elapsedTime = 0;
  m_bCompleted = false;
  m_matCalc.identity();
}

bool kv_PhysMoverBase::AddCollider(std::uint32_t hostId, std::uint32_t targetId, int actionKey) {
  const auto isPair = [&](const auto& own) { return own.hostActor() == hostId && own.targetActor() == targetId; };
  if (std::ranges::any_of(m_colliders, isPair)) return false;
  kv_PhysCollider collider;
  if (!collider.InitCollider(hostId, targetId, actionKey, way().normalized(), true)) return false;
  // Checked at once, so a target that is touched from the start is reported without waiting for a
  // frame.
  watch(m_colliders.emplace_back(std::move(collider)));
  return true;
}

bool kv_PhysMoverBase::AddPhysTweener(const MoverSubTweenData& data) {
  auto tween = kv_PhysTweenBase::fromPool(data.eTweenType);
  if (!tween || !kv_Transitions::getTransition(data.transition)) return false;
  m_physTweeners.emplace_back(std::move(tween))->InitTransformFrom(data);
  return true;
}

void kv_PhysMoverBase::OnStartMover(const kv_Rectangle& viewBox) {
  for (const auto& tween : m_physTweeners) tween->InitialUpdate(viewBox, m_matCalc);
}

// Moves only while the clock is in the mover's own animation block. Otherwise the displayed
// position stays as it was.
bool kv_PhysMoverBase::Update(kv_AniTimeController* clock, double elapsed, const kv_Rectangle& viewBox,
                              kv_Vector3D& displayed) {
  if (!clock || m_nAniBlockIndex < 0 || clock->GetAniBlockIndex() != m_nAniBlockIndex) return false;
  return advance(elapsed, viewBox, displayed);
}

bool kv_PhysMoverBase::advance(double elapsed, const kv_Rectangle& viewBox, kv_Vector3D& displayed) {
  if (m_bCompleted) return false;
  const double before = m_elapsedTime;
  // Cut at the total time, so the last step is only what is left: at 1.9 of 2 seconds, a frame of
  // 0.2 counts as 0.1.
  m_elapsedTime = std::min(before + elapsed, m_totalTime);
  m_vAccPos = m_vAccPos + InTimeUpdate(m_elapsedTime - before);
  // Adds the whole offset and not just this step, so the caller must pass in a position that does
  // not yet contain it.
  displayed = displayed + m_vAccPos;
  if (m_totalTime > 0) InRatioUpdate(m_elapsedTime / m_totalTime, viewBox);
  PostUpdate();
  if (m_elapsedTime < m_totalTime) return true;
  // Has to come last, because the callbacks may end the mover's life and no member may be touched
  // after them.
  TryToComplete();
  return false;
}

void kv_PhysMoverBase::InRatioUpdate(double ratio, const kv_Rectangle& viewBox) {
  for (const auto& tween : m_physTweeners) {
    const double window = tween->timeEndRate() - tween->timeBeginRate();
    if (window == 0) continue;
    // Maps the tween's own window to 0 to 1. For a window from 0.25 to 0.75, a ratio of 0.5 gives
    // 0.5, and 0.9 is held at 1. An empty window is skipped above, as it would divide by 0.
    tween->Update(std::min(std::max(0.0, ratio - tween->timeBeginRate()), window) / window, viewBox, m_matCalc);
  }
}

void kv_PhysMoverBase::PostUpdate() {
  for (auto collider = m_colliders.rbegin(); collider != m_colliders.rend(); ++collider) watch(*collider);
}

void kv_PhysMoverBase::watch(kv_PhysCollider& collider) {
  // The next Update() turns BEGIN into DOING, so a lasting touch sends one event.
  if (collider.Update() != kv_PhysCollider::E_COLLIDE_BEGIN) return;
  dispatchEventWith(kv_EventType_PhysCollider::PHYS_COLLIDER_BEGIN, collider.hostActor(), collider.targetActor(),
                    collider.actionKey());
}

// It may be gone after any of the callbacks.
void kv_PhysMoverBase::OnCompleteMover() {
  // The flag is set first, so a callback that gets back here does not run the list twice. The list
  // is moved out of the mover and outlives it, and an exception skips the callbacks that remain.
  if (std::exchange(m_bCompleted, true)) return;
  try {
    for (const kv_Call<>& completed : std::exchange(m_vecEvtComplete, {})) completed();
  } catch (...) {
    qd_EventHelper::ReportCaught();
  }
}

// After completion the last transform is applied once more and then cleared.
void kv_PhysMoverBase::ApplyToTween(kv_Matrix3D& matrix) {
  matrix.append(m_matCalc);
  if (m_bCompleted) m_matCalc.identity();
}

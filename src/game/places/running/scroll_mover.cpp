/*
 * Decides which point the map is centred on: the middle of the player's figure or, while locked,
 * m_position. BeginScroll sets that point at once, while BeginScrollAni lets a tween drive it
 * along a straight line through setDistance; Update passes it to the map. The lock outlasts the
 * tween, so whoever began a scroll must call StopScroll to give the camera back.
 */
#include "game/places/running/scroll_mover.h"

#include "base/time/tween.h"
#include "data/constants/const_vars.h"
#include "objects/result.h"
#include "world/entities/fsm_entity.h"
#include "world/maps/map.h"

kv_ScrollMover::kv_ScrollMover() = default;
kv_ScrollMover::~kv_ScrollMover() = default;

void kv_ScrollMover::dispose() {
  StopScroll();
  kv_IBase::dispose();
}

void kv_ScrollMover::BeginScroll(double x, double y) {
  StopScroll();
  m_isLocked = true;
  m_start = std::exchange(m_position, {x, y, 0});
}

void kv_ScrollMover::BeginScrollAni(double startX, double startY, double targetX, double targetY, kv_Call<> onComplete,
                                    double rate) {
  StopScroll();
  m_isLocked = true;
  m_start = {startX, startY, 0};
  // From (0, 0) to (300, 400) the way is 500 long and the direction (0.6, 0.8), so at distance 250
  // the position is (150, 200).
  const kv_Vector3D way = kv_Vector3D{targetX, targetY, 0} - m_start;
  m_direction = way.normalized();
  setDistance(0);

  const double speed = kv_ConstVars::SCENE_SCROLLMOVER_VEL * rate;
  // A speed of 0 or less gives a duration of 0 instead of a division by zero.
  m_tween = kv_Tween::fromPool(speed > 0 ? way.length() / speed : 0);
  m_tween->animate<&kv_ScrollMover::distance, &kv_ScrollMover::setDistance>(this, way.length());
  m_tween->onComplete = {this, [this, onComplete = std::move(onComplete)] {
                           m_tween = nullptr;  // first, since the listener may begin the next scroll
                           onComplete();
                         }};
  kv_Juggler::INST->add(m_tween);
}

void kv_ScrollMover::StopScroll() {
  // The member is emptied first, so nothing that runs during the disposal finds the old tween in
  // it.
  kv_SafeDispose(std::exchange(m_tween, nullptr).get());
  m_isLocked = false;
}

void kv_ScrollMover::setDistance(double distance) {
  m_distance = distance;
  m_position = m_start + m_direction * distance;
}

void kv_ScrollMover::Update(const kv_CoreEntity* player, kv_IMap* world) const {
  if (!world) return;
  if (m_isLocked) return world->OnMoveToCenter(m_position);
  const auto* const figure = dynamic_cast<const kv_FsmEntity*>(player);
  // Without a figure or its box the camera stays where it is. A box 120 high moves the aim by 60
  // along y.
  if (const kv_Rectangle* box = figure ? figure->ViewAABB() : nullptr)
    world->OnMoveToCenter(figure->CurPos() + kv_Vector3D{0, box->height / 2, 0});
}

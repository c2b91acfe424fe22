/*
 * Turns a drag into a speed that fades. Each Update first weakens the old speed, then, while held,
 * replaces it with any movement since the last one.
 */
#include "game/town/editing/linear_reducer.h"

#include <algorithm>

void kv_LinearReducer::start(kv_Point point) {
  m_isHeld = true;
  m_point = m_pointBefore = point;
  m_speed = {};
}

void kv_LinearReducer::SetMovingPos(double x, double y) { m_point = {x, y}; }

void kv_LinearReducer::end(kv_Point point) {
  if (!m_isHeld) return;
  m_point = point;
  takeMovement();
  m_isHeld = false;
}

void kv_LinearReducer::Update() {
  m_speed = {m_speed.x * m_kept, m_speed.y * m_kept};
  // A friction of 10 keeps 0.9: 20 becomes 18, then 16.2, until both axes are below 1.
  if (std::abs(m_speed.x) < 1 && std::abs(m_speed.y) < 1) m_speed = {};
  if (m_isHeld) takeMovement();
}

void kv_LinearReducer::takeMovement() {
  if (m_point == m_pointBefore) return;
  m_speed = {std::clamp(m_pointBefore.x - m_point.x, -m_limit, m_limit),
             std::clamp(m_pointBefore.y - m_point.y, -m_limit, m_limit)};
  m_pointBefore = m_point;
}

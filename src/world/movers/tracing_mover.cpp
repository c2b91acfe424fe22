/*
 * Spends the elapsed time leg by leg: fly moves to the target or towards it and hands back the
 * time left, which Update gives to the next leg. The speed carries over from one leg to the next.
 */
#include "world/movers/tracing_mover.h"

#include <cmath>

void kv_TracingMover::Init(double speed, const kv_Vector3D& start, const kv_Vector3D& target) {
  m_position = start;
  m_speed = speed;
  m_leg = {target};
  m_next.clear();
  m_isFlying = true;
}

void kv_TracingMover::AddTargetPos(const kv_Vector3D& target, double acceleration) {
  m_next.push_back({target, acceleration});
}

void kv_TracingMover::Update(double elapsed) {
  while (m_isFlying && elapsed > 0) {
    elapsed = fly(elapsed);
    if (m_position != m_leg.target) return;
    if (m_next.empty()) {
      // Set before the call, so that the callback can start a new flight with Init.
      m_isFlying = false;
      return OnComplete();
    }
    m_leg = m_next.front();
    m_next.erase(m_next.begin());
  }
}

double kv_TracingMover::fly(double elapsed) {
  const kv_Vector3D way = m_leg.target - m_position;
  const double length = way.length(), step = (m_speed + m_leg.acceleration * elapsed / 2) * elapsed;
  // What would never arrive is there at once.
  const bool arrives = !(step > 0 && std::isfinite(length)) || step >= length;
  // By its share of the step: if 0.2 seconds would carry it 21 metres and 10.5 are left, it uses
  // 0.1.
  const double used = arrives && step > 0 && length < step ? elapsed * length / step : elapsed;
  m_position = arrives ? m_leg.target : m_position + way * (step / length);
  m_speed += m_leg.acceleration * used;
  return elapsed - used;
}

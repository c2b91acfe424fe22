/*
 * Turns the animation's progress into a displacement. Each mass contributes the distance of
 * uniformly accelerated motion, and the sum is worked out afresh at each call, so no error builds
 * up between frames.
 */
#include "world/actions/mass_coordinator.h"

#include <algorithm>

#include "model/action_records.h"
#include "model/animation_clock.h"
#include "world/entities/fsm_entity.h"

kv_Vector3D kv_MassCoordinator::Location() const {
  // A change of scene takes the model away unasked, and the container with it.
  const kv_AniTimeController* clock =
      m_container && m_owner.IsModelReady() ? m_owner.CharTimeLine().TimeController() : nullptr;
  if (!clock || clock->TotalTick() == 0) return {};

  const double now = m_totalTime * clock->AccTick() / clock->TotalTick();
  double share = 0, units = 0, height = 0;
  for (const kv_MassData& mass : m_container->records) {
    // The clamp makes a mass add nothing before its start and keep its full distance after its
    // end: with StartTime 1 and Duration 2, a now of 0.5 gives 0, 2 gives 1 and 5 gives 2.
    const double t = std::max(0.0, std::min(now - mass.StartTime, mass.Duration));
    const auto way = [t](double speed, double acceleration) { return (speed + acceleration * t / 2) * t; };
    share += way(mass.LengthVelRate_XY, mass.LengthAccRate_XY);
    units += way(mass.LengthVelAbs_XY, mass.LengthAccAbs_XY);
    height += way(mass.LengthVel_Z, mass.LengthAcc_Z);
  }
  const kv_Vector3D location = m_dir * (share * distToTarget + units) + kv_Vector3D{0, 0, height};
  return location.isFinite() ? location : kv_Vector3D();
}

#pragma once

#include "world/movers/phys_mover.h"

class kv_CoreEntity;
struct MoverTrajectoryData;

// A dash: straight and at an even speed. It never changes the height.
class kv_PhysMoverLinear final : public kv_PhysMoverBase {
 public:
  void Initialize(kv_AniTimeController* clock, const MoverDataBase& data, const kv_Vector3D& start,
                  const kv_Vector3D& destination) override;
  void Reset(const kv_Vector3D& start, const kv_Vector3D& destination, bool resetVelocity) override;

 private:
  kv_Vector3D InTimeUpdate(double seconds) override;
  void aim();

  double m_velocity = 0;
};

// A leap: an arc that comes down to the ground at the destination, and may bounce on beyond it. A bounce that loses
// nothing never ends.
class kv_PhysMoverTrajectory final : public kv_PhysMoverBase {
 public:
  void Initialize(kv_AniTimeController* clock, const MoverDataBase& data, const kv_Vector3D& start,
                  const kv_Vector3D& destination) override;
  void Reset(const kv_Vector3D&, const kv_Vector3D&, bool) override {}  // what is thrown flies on

 private:
  kv_Vector3D InTimeUpdate(double seconds) override;
  void TryToComplete() override;
  void launch(double angle);

  double m_gravity = 0, m_elastic = 0, m_friction = 0;
  double m_groundSpeed = 0, m_fallingSpeed = 0;
  kv_Vector3D m_direction;  // on the ground; 0 when there is no way
};

namespace qd_PhysMoverHelper {

kv_Ref<kv_PhysMoverBase> AllocateMover(int modelPhysicsType);  // none for a number that is no kind
void RestoreMover(kv_Ref<kv_PhysMoverBase> mover);

// Throws an entity that has no animation for it. Its owner calls advance() while it updates its physical effects, and
// the entity stays where it lands. Here the angle is the mover's own: negative is up.
kv_Ref<kv_PhysMoverBase> StartPhysMoverFromData(kv_CoreEntity& entity, const MoverTrajectoryData& arc,
                                                const kv_Vector3D& start, const kv_Vector3D& destination,
                                                kv_Call<> completed = nullptr);

}  // namespace qd_PhysMoverHelper

/*
 * Registers a model's signals for caching, and sets the mass coordinator's direction and distance
 * from the target and its total time from the present animation.
 */
#include "world/actions/action_setup.h"

#include "model/model.h"
#include "resource/resource_helper.h"
#include "world/actions/signals.h"
#include "world/entities/fsm_entity.h"

namespace qd_ResourceHelper {

void RegistCaching_Signals(kv_FsmEntity&, const kv_Resource_Model* model) {
  if (!IsValid(model)) return;
  model->Core()->ForEach_Signals([&](const kv_Signal& signal) {
    qd_SignalHelper::RegistCaching(signal);
    return true;
  });
}

void InitEntityMassData(kv_FsmEntity& entity, const kv_Vector3D& targetPos, double targetRadius) {
  const kv_MassAnitimeContainer* masses = entity.GetCurMassDataContainer();
  entity.MassCoordinator().ChangeMassDataContainer(masses);
  // The coordinator is told of the change even without masses; only aiming and timing are left out
  // then.
  if (!masses) return;
  InvalidateDist(entity.MassCoordinator(), entity.CurPos(), entity.CollisionRadius(), targetPos, targetRadius,
                 masses->IsTargetAsPos);
  CalculateTotalTick(entity);
}

void InvalidateDist(kv_MassCoordinator& coordinator, const kv_Vector3D& ownerPos, double ownerRadius,
                    const kv_Vector3D& targetPos, double targetRadius, bool isTargetAsPos) {
  constexpr double SHORTEST = 30;
  const kv_Vector3D way = targetPos - ownerPos;
  coordinator.SetDir(way.normalized());
  // With centres 200 apart and radii 40 and 50 this gives 110, or 200 for a position; at 100 apart
  // the 10 that is left becomes 30.
  coordinator.distToTarget = std::max(SHORTEST, way.length() - (isTargetAsPos ? 0 : ownerRadius + targetRadius));
}

void CalculateTotalTick(kv_FsmEntity& entity) {
  const kv_Resource_MeshANI* animation = entity.GetCurAnimation();
  // Ticks are handed over in thousands, so 1500 becomes 1.5.
  entity.MassCoordinator().SetTotalTime(animation ? animation->GetTotalTick() / 1000.0 : 0);
}

}  // namespace qd_ResourceHelper

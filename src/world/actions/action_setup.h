#pragma once

#include "base/maths/geometry.h"

class kv_FsmEntity;
class kv_MassCoordinator;
class kv_Resource_Model;

// What an entity needs before it acts.
namespace qd_ResourceHelper {

void RegistCaching_Signals(kv_FsmEntity& actor, const kv_Resource_Model* model);  // loads all that they will play

// Aims the masses of the entity's present animation at a target. The two that follow are its steps.
void InitEntityMassData(kv_FsmEntity& entity, const kv_Vector3D& targetPos, double targetRadius);
// The way ends where the two bodies touch, unless the target is a position; it is never shorter than 30.
void InvalidateDist(kv_MassCoordinator& coordinator, const kv_Vector3D& ownerPos, double ownerRadius,
                    const kv_Vector3D& targetPos, double targetRadius, bool isTargetAsPos);
void CalculateTotalTick(kv_FsmEntity& entity);

}  // namespace qd_ResourceHelper

/*
 * Works out how far a mover goes in each frame, evenly along a line or on an arc under gravity.
 * Initialize() lets the base take start and destination first, because the speeds and the total
 * time are derived from the way between them. The base then asks InTimeUpdate() for one step after
 * another until that time is up. A total time of 0 means no flight, and the way is covered in a
 * single step.
 */
#include "world/movers/mover_kinds.h"

#include "base/maths/numbers.h"
#include "model/action_records.h"
#include "world/entities/core_entity.h"

namespace {
constexpr double GRAVITY_UNIT = 130;  // units a square second
constexpr double AT_REST = 1e-8;
}  // namespace

// --- Linear ---

void kv_PhysMoverLinear::Initialize(kv_AniTimeController* clock, const MoverDataBase& data, const kv_Vector3D& start,
                                    const kv_Vector3D& destination) {
  // A record of the other kind leaves the mover untouched.
  const auto* linear = std::get_if<MoverLinearData>(&data.kind);
  if (!linear) return;
  kv_PhysMoverBase::Initialize(clock, data, start, destination);
  m_velocity = linear->velocity;
  aim();
}

// Its speed never changes, so there is none to reset.
void kv_PhysMoverLinear::Reset(const kv_Vector3D& start, const kv_Vector3D& destination, bool resetVelocity) {
  kv_PhysMoverBase::Reset(start, destination, resetVelocity);
  aim();
}

void kv_PhysMoverLinear::aim() {
  const double seconds = kv_MassCalculateHelper::CalcTime(way().length(), m_velocity, 0);
  m_totalTime = isFlightTime(seconds) ? seconds : 0;
}

// With 2 seconds for a way of 300, a frame of 0.5 seconds moves it by 75.
kv_Vector3D kv_PhysMoverLinear::InTimeUpdate(double seconds) {
  return kv_Vector3D{way().x, way().y} * (m_totalTime > 0 ? seconds / m_totalTime : 1);
}

// --- Trajectory ---

void kv_PhysMoverTrajectory::Initialize(kv_AniTimeController* clock, const MoverDataBase& data,
                                        const kv_Vector3D& start, const kv_Vector3D& destination) {
  const auto* arc = std::get_if<MoverTrajectoryData>(&data.kind);
  if (!arc) return;
  kv_PhysMoverBase::Initialize(clock, data, start, destination);
  m_gravity = arc->gravity * GRAVITY_UNIT;
  m_elastic = kv_FiniteOrZero(arc->elastic);
  m_friction = kv_FiniteOrZero(arc->friction);
  launch(-kv_FiniteOrZero(arc->angleRadian));
}

// With the power that brings it to the ground at the destination.
void kv_PhysMoverTrajectory::launch(double angle) {
  // Height is negative z, so an upward angle is negative and so is the drop, hence the abs. For
  // 260 units at 45 degrees upwards, from the ground and with a gravity of 130, the drop is -260
  // and the power about 183.8. That gives a ground speed of 130, a falling speed of -130 and 2
  // seconds.
  const kv_Vector3D ground{way().x, way().y};
  const double length = ground.length(), cosine = std::cos(angle);
  const double drop = 2 * cosine * cosine * (m_vStartMetricPos.z + length * std::tan(angle));
  const double power = drop == 0 ? 0 : std::sqrt(std::abs(m_gravity * length * length / drop));
  const double seconds = power == 0 ? 0 : length / (cosine * power);
  const bool flies = isFlightTime(seconds);
  m_direction = ground.normalized();
  m_groundSpeed = flies ? cosine * power : 0;
  m_fallingSpeed = flies ? std::sin(angle) * power : 0;
  m_totalTime = flies ? seconds : 0;
}

kv_Vector3D kv_PhysMoverTrajectory::InTimeUpdate(double seconds) {
  if (m_totalTime == 0) return m_direction == kv_Vector3D() ? kv_Vector3D() : way();
  // The mean of the speeds before and after is exact under constant gravity, so the arc does not
  // depend on the frame rate. From -130, half a second under 130 ends at -65 and climbs 48.75.
  const double before = m_fallingSpeed;
  m_fallingSpeed += m_gravity * seconds;
  kv_Vector3D step = m_direction * (m_groundSpeed * seconds);
  step.z = (before + m_fallingSpeed) / 2 * seconds;
  return step;
}

void kv_PhysMoverTrajectory::TryToComplete() {
  // Without gravity the falling speed is 0, so this also returns before the division below.
  if (std::abs(m_fallingSpeed) <= AT_REST) return OnCompleteMover();
  // The time to rise and fall again: landing at 130 with an elasticity of 0.5 and a gravity of 130
  // adds 1 second and starts upwards at -65.
  const double bounce = 2 * m_fallingSpeed * m_elastic / m_gravity;
  if (!isFlightTime(bounce)) return OnCompleteMover();
  m_groundSpeed *= 1 - m_friction;
  m_fallingSpeed *= -m_elastic;
  m_totalTime += bounce;
}

namespace qd_PhysMoverHelper {

kv_Ref<kv_PhysMoverBase> AllocateMover(int modelPhysicsType) {
  if (!kv_PhysMoverBase::IsValidType(modelPhysicsType)) return nullptr;
  if (modelPhysicsType == ModelPhysicsType::Linear) return kv_Make<kv_PhysMoverLinear>();
  return kv_Make<kv_PhysMoverTrajectory>();
}

void RestoreMover(kv_Ref<kv_PhysMoverBase> mover) {
  if (mover) mover->dispose();
}

kv_Ref<kv_PhysMoverBase> StartPhysMoverFromData(kv_CoreEntity& entity, const MoverTrajectoryData& arc,
                                                const kv_Vector3D& start, const kv_Vector3D& destination,
                                                kv_Call<> completed) {
  MoverTrajectoryData upwards = arc;
  // Initialize() turns the sign once more, so the angle reaches launch() as the caller gave it.
  upwards.angleRadian = -arc.angleRadian;
  const auto mover = kv_Make<kv_PhysMoverTrajectory>();
  mover->Initialize(nullptr, {.m_aniBlockIndex = 0, .kind = upwards}, start, destination);
  entity.ResetPos(start);
  // Leaves out z, which puts the entity on the ground. It is added ahead of the caller's own
  // callback.
  mover->AddCompleteEvt({&entity, [&entity] { entity.ResetPos({entity.CurPos().x, entity.CurPos().y}); }});
  if (completed) mover->AddCompleteEvt(std::move(completed));
  return mover;
}

}  // namespace qd_PhysMoverHelper

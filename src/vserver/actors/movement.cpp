/*
 * Moves an actor towards a target, along a straight line or over the legs of a path. An order sets
 * target and path through headFor(), Update_Moving() then covers at most one leg per call, and
 * OnStop() ends the walk early. The path is stored backwards, with the next leg at its back.
 * Whether the actor is moving isn't stored but follows from its position differing from the
 * target.
 */
#include "vserver/actors/movement.h"

#include "vserver/actors/actor_entity.h"
#include "vserver/mission/map_helper.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/states/move_state.h"
#include "world/entities/entity_helper.h"

using qdvs_Helper::isFree;

namespace {

constexpr std::size_t USUAL_PATH_LEGS = 16;
constexpr double CORNER_STRIDE = 2;

// Rounded, unless that would be in the next cell and a wall.
kv_Vector3D wholePlaceNear(const kv_Vector3D& place) {
  // If 7.6 rounds to 8 and that is a wall, the fraction is cut off instead and gives 7.
  const kv_Vector3D rounded = qd_Vector3DHelper::TrimINT(place);
  return isFree(rounded) ? rounded : kv_Vector3D{std::trunc(place.x), std::trunc(place.y)};
}

// No legs for a straight way, null for none. Good until the next call.
const kv_DijkPath* wayBetween(const kv_Vector3D& from, const kv_Vector3D& to) {
  // One buffer serves all searches and is kept for good, so a result must be used or copied before
  // the next search overwrites it.
  static kv_DijkPath& way = *new kv_DijkPath;
  if (!qdvs_Helper::findPath(from, to, way)) return nullptr;
  if (way.empty()) return &way;
  // The first leg was tried from the centre of the cell.
  const kv_DijkPathEdge first = way.back();
  // If the actor can't reach the first bend directly, it goes to the start of that leg first.
  // Pushing at the back makes this the next leg.
  if (!qdvs_Helper::Can_WalkBetween(from, first.m_vDestination) && !(from == first.m_vSource))
    way.push_back({from, first.m_vSource});
  return &way;
}

}  // namespace

vs_Movement::vs_Movement(vs_ActorEntity& owner) : m_owner(owner) { m_path.reserve(USUAL_PATH_LEGS); }

// An exact comparison, so a walk has to end on the very coordinates of its target.
bool vs_Movement::IsMoving() const { return !(m_owner.CurPos() == m_target); }

kv_Ref<vs_MoveSetInfo> vs_Movement::planWalk(const kv_Vector3D& target) const {
  const kv_Vector3D place = wholePlaceNear(target);
  const kv_DijkPath* const way = wayBetween(m_owner.CurPos(), place);
  return way ? kv_Make<vs_MoveSetInfo>(m_owner.CurPos(), place, *way) : nullptr;
}

int vs_Movement::DoMove(const kv_Vector3D& target) {
  if (!isFree(target) || !qdvs_Helper::Can_WalkBetween(m_owner.CurPos(), target)) return vs_Result::NOT_WALKABLE;
  m_owner.ResetPosFromVector3D(target);
  return 0;
}

void vs_Movement::OnStop(int errorCode) {
  m_path.clear();
  if (!IsMoving()) return;
  // The position is settled before it becomes the target. Only when both are equal does the actor
  // count as standing.
  m_owner.setCurPos(wholePlaceNear(m_owner.CurPos()));
  m_target = m_owner.CurPos();
  qdvs_NetworkHelper::BroadCastStopMove(m_owner, errorCode, 0);
}

bool vs_Movement::headFor(const kv_Vector3D& target) {
  const kv_DijkPath* const way = wayBetween(m_owner.CurPos(), target);
  if (way) headFor(target, *way);
  return way != nullptr;
}

// An empty path means that the straight line to the target is free.
void vs_Movement::headFor(const kv_Vector3D& target, std::span<const kv_DijkPathEdge> path) {
  m_target = target;
  m_path.assign(path.begin(), path.end());
}

double vs_Movement::Update_Moving(double elapsed, int& errorCode) {
  errorCode = 0;
  if (elapsed == 0 || !IsMoving()) return 0;
  const int speed = m_owner.GetCurSpeed();
  if (speed <= 0) {
    errorCode = vs_Result::CANNOT_MOVE;
    return 0;
  }

  const kv_Vector3D destination = IsMovingDijk() ? m_path.back().m_vDestination : m_target;
  const kv_Vector3D direction = (destination - m_owner.CurPos()).normalized();
  // Progress is compared in whole units below: with 9.2 to go in this step and 9.8 left, the actor
  // has arrived.
  const double distance = (destination - m_owner.CurPos()).length();
  // A line that counts as free may clip the corner of a wall, which is then passed in one step.
  for (double step = speed * elapsed; std::floor(step) < std::floor(distance); step += CORNER_STRIDE) {
    // If no free point is found before the destination, the loop runs out and the actor is set on
    // the destination.
    const kv_Vector3D next = m_owner.CurPos() + direction * step;
    if (!isFree(next)) continue;
    m_owner.setCurPos({next.x, next.y});
    m_owner.setDIR(qd_EntityHelper::ConvDirDef_FromDir(direction));
    return elapsed;
  }
  m_owner.setCurPos(destination);
  if (IsMovingDijk()) m_path.pop_back();
  // The caller can spend what is left on the next leg: at speed 100 with 30 units to go, 0.5
  // seconds yield 0.3.
  return std::min(elapsed, distance / speed);
}

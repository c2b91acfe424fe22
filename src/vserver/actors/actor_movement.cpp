// How an actor gets over the map.

#include "vserver/actors/actor_entity.h"
#include "vserver/mission/map_helper.h"
#include "vserver/network/notices.h"
#include "vserver/results.h"
#include "vserver/states/global_state.h"
#include "vserver/states/move_state.h"
#include "world/entities/entity_helper.h"

using qdvs_Helper::isFree;

namespace {

constexpr double CORNER_STRIDE = 2;

// Rounded, unless that would be in the next cell and a wall.
kv_Vector3D wholePlaceNear(const kv_Vector3D& place) {
  const kv_Vector3D rounded = qd_Vector3DHelper::TrimINT(place);
  return isFree(rounded) ? rounded : kv_Vector3D{std::floor(place.x), std::floor(place.y)};
}

// No legs for a straight way, null for none. Good until the next call.
const kv_DijkPath* wayBetween(const kv_Vector3D& from, const kv_Vector3D& to) {
  static kv_DijkPath& way = *new kv_DijkPath;
  if (!qdvs_Helper::findPath(from, to, way)) return nullptr;
  if (way.empty()) return &way;
  // The first leg was tried from the centre of the cell.
  const kv_DijkPathEdge first = way.back();
  if (!qdvs_Helper::Can_WalkBetween(from, first.m_vDestination) && !(from == first.m_vSource))
    way.push_back({from, first.m_vSource});
  return &way;
}

}  // namespace

int vs_ActorEntity::GetCurSpeed() const {
  return Stats().GetInt(IsInCombat() ? kv_EStatsBasic::COMBAT_MOVE_SPEED : kv_EStatsBasic::NORMAL_MOVE_SPEED);
}

void vs_ActorEntity::ResetPos(int x, int y) {
  vs_ServerEntity::ResetPos(x, y);
  m_targetPos = CurPos();
  m_path.clear();
}

int vs_ActorEntity::OnMove(const kv_Vector3D& target) {
  if (!IsAlive()) return vs_Result::NOT_ALIVE;
  if (GetCurSpeed() == 0 || !vs_State_Global::allows(*this, StateType::MOVE)) return vs_Result::CANNOT_MOVE;
  if (!isFree(target)) return vs_Result::NOT_WALKABLE;
  const kv_Vector3D place = wholePlaceNear(target);
  const kv_DijkPath* const way = wayBetween(CurPos(), place);
  if (!way) return vs_Result::NO_PATH;
  ChangeFSM(StateType::MOVE, kv_Make<vs_MoveSetInfo>(CurPos(), place, *way));
  return 0;
}

int vs_ActorEntity::DoMove(const kv_Vector3D& target) {
  if (!isFree(target) || !qdvs_Helper::Can_WalkBetween(CurPos(), target)) return vs_Result::NOT_WALKABLE;
  ResetPosFromVector3D(target);
  return 0;
}

void vs_ActorEntity::OnStop(int errorCode) {
  m_path.clear();
  if (!IsMoving()) return;
  setCurPos(wholePlaceNear(CurPos()));
  m_targetPos = CurPos();
  qdvs_NetworkHelper::BroadCastStopMove(*this, errorCode, 0);
}

void vs_ActorEntity::halt() {
  OnStop();
  const fsm_IState* const next = FSM()->Pending() ? FSM()->Pending() : FSM()->Current();
  // A move to nowhere takes the place of either. Asking for idle would also break a cast behind which they wait.
  if (next && (next->GetStateType() == StateType::MOVE || next->GetStateType() == StateType::CHASE))
    ChangeFSM(StateType::MOVE);
}

bool vs_ActorEntity::headFor(const kv_Vector3D& target) {
  const kv_DijkPath* const way = wayBetween(CurPos(), target);
  if (way) headFor(target, *way);
  return way != nullptr;
}

void vs_ActorEntity::headFor(const kv_Vector3D& target, std::span<const kv_DijkPathEdge> path) {
  m_targetPos = target;
  m_path.assign(path.begin(), path.end());
}

double vs_ActorEntity::Update_Moving(double elapsed, int& errorCode) {
  errorCode = 0;
  if (elapsed == 0 || !IsMoving()) return 0;
  const int speed = GetCurSpeed();
  if (speed <= 0) {
    errorCode = vs_Result::CANNOT_MOVE;
    return 0;
  }

  const kv_Vector3D destination = IsMovingDijk() ? m_path.back().m_vDestination : m_targetPos;
  const kv_Vector3D direction = (destination - CurPos()).normalized();
  const double distance = (destination - CurPos()).length();
  // A line that counts as free may clip the corner of a wall, which is then passed in one step.
  for (double step = speed * elapsed; std::floor(step) < std::floor(distance); step += CORNER_STRIDE) {
    const kv_Vector3D next = CurPos() + direction * step;
    if (!isFree(next)) continue;
    setCurPos({next.x, next.y});
    setDIR(qd_EntityHelper::ConvDirDef_FromDir(direction));
    return elapsed;
  }
  setCurPos(destination);
  if (IsMovingDijk()) m_path.pop_back();
  return std::min(elapsed, distance / speed);
}

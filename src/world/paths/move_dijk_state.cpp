/*
 * Walks an entity along the legs that the road finder gives. InitData stores the order, Enter
 * turns it into a path kept by the walker, and Execute moves the actor along one leg after
 * another, taking them from the end of the path. Leave empties the path again.
 */
#include "world/paths/move_dijk_state.h"

#include <algorithm>
#include <climits>

#include "world/entities/fsm_entity.h"
#include "world/maps/map.h"
#include "world/paths/dijk_searcher.h"

State_MoveDijk::State_MoveDijk()
    : fsm_Core_State(kv_FsmType::MOVE_PATH, kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 0)) {}

void State_MoveDijk::InitData(bool syncToRemote, const kv_Vector3D& target, std::uint32_t speed,
                              std::uint32_t uidLockOnTarget, std::optional<kv_Point> serverPos) {
  m_bSyncToRemote = syncToRemote;
  m_vTargetPos = target;
  m_nMoveSpeed = speed;
  m_uidLockOnTarget = uidLockOnTarget;
  m_serverPos = serverPos;
}

bool State_MoveDijk::Enter(fsm_IEntity& entity, kv_IBase* data) {
  fsm_Core_State::Enter(entity, data);
  auto* actor = dynamic_cast<kv_FsmEntity*>(&entity);
  auto* walker = dynamic_cast<kv_IPathWalker*>(&entity);
  kv_DijkSearcher* roadFinder = kv_RunningWorld() ? kv_RunningWorld()->RoadFinder() : nullptr;
  if (!actor || !walker || !roadFinder) return false;

  // An order with speed 0 becomes 1 pixel a second.
  m_nMoveSpeed = std::max(m_nMoveSpeed, 1u);
  walker->SetLockOnTarget(m_uidLockOnTarget);
  kv_DijkPath& path = walker->DijkPaths();
  // DoSearch appends, so legs of an earlier walk would otherwise stay in the path.
  path.clear();
  // DoSearch has appended nothing when it returns false. Either way the path now holds a leg, so
  // the call below finds one.
  if (!roadFinder->DoSearch(actor->CurPos(), m_vTargetPos, path)) path.push_back({actor->CurPos(), m_vTargetPos});
  return beginNextLeg(*actor);
}

bool State_MoveDijk::Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) {
  fsm_Core_State::Execute(entity, elapsed, remainder);
  auto& actor = static_cast<kv_FsmEntity&>(entity);  // Enter has seen to it
  while (!actor.IsMoving())                          // the leg before ended exactly with a frame
    if (!beginNextLeg(actor)) return STATE_COMPLETE;

  actor.loopAnimation(elapsed);
  const double used = actor.Update_Moving(elapsed);
  // With 0.04 of 0.1 seconds used and no leg left, the remainder is 0.06. If a leg follows, it
  // starts with the next frame.
  if (used >= elapsed || beginNextLeg(actor)) return STATE_CONTINUE;  // the time left at a corner is not walked
  if (remainder) remainder->value = elapsed - used;
  return STATE_COMPLETE;
}

void State_MoveDijk::Leave(fsm_IEntity& entity) {
  // Both casts are checked here, so this also works for an entity that Enter has refused.
  if (auto* actor = dynamic_cast<kv_FsmEntity*>(&entity)) actor->ResetPos(kv_Vector3D(actor->CurPos()));
  if (auto* walker = dynamic_cast<kv_IPathWalker*>(&entity)) walker->DijkPaths().clear();
  fsm_Core_State::Leave(entity);
}

int State_MoveDijk::Interrupt(fsm_IEntity& entity, int newStateType) {
  const int answer = fsm_Core_State::Interrupt(entity, newStateType);
  // Other answers of the base class pass unchanged; just an immediate change is put off.
  return answer == fsm_Interrupt::AT_ONCE && m_bSyncToRemote ? fsm_Interrupt::WHEN_FINISHED : answer;
}

bool State_MoveDijk::beginNextLeg(kv_MovingEntity& actor) const {
  kv_DijkPath& path = dynamic_cast<kv_IPathWalker&>(actor).DijkPaths();
  if (path.empty()) return false;
  // Copied before pop_back destroys the leg. Its source is not used: the actor sets out from where
  // it stands, not from the centre of its cell.
  const kv_Vector3D destination = path.back().m_vDestination;
  path.pop_back();
  // Without the limit, a speed above INT_MAX could turn negative in the cast.
  actor.Update_NextMoveData(destination, int(std::min<std::uint32_t>(m_nMoveSpeed, INT_MAX)));
  return true;
}

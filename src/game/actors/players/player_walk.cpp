/*
 * Walks the player by calling OnMove() directly, with no request to a server. A target in plain
 * reach is walked to straight; otherwise the grid is searched for the closest point that can be
 * reached. The move order ends as soon as the walk has begun, while the order with an action stays
 * until the walking states are left.
 */
#include "game/actors/players/player_walk.h"

#include "game/actors/states/idle_state.h"
#include "game/actors/states/move_state.h"
#include "world/actors/actor_entity.h"
#include "world/entities/entity_factory.h"
#include "world/maps/map.h"
#include "world/paths/move_dijk_state.h"
#include "world/paths/world_helper.h"

using qd_Vector3DHelper::DistSQ;

namespace {

constexpr int CELL = kv_CollisionGrid::CELL;

struct Cell {
  int column, row;
};

// Rounds down, as a plain cast would put -1 into cell 0 instead of cell -1.
Cell cellOf(const kv_Vector3D& point) { return {int(std::floor(point.x / CELL)), int(std::floor(point.y / CELL))}; }
kv_Vector3D centreOf(Cell cell) { return {(cell.column + 0.5) * CELL, (cell.row + 0.5) * CELL, 0}; }

// The target, or of all cells to which a way leads from there the centre of the one that lies nearest to it.
kv_Vector3D nearestReachable(const kv_CollisionGrid& grid, const kv_Vector3D& from, const kv_Vector3D& target) {
  const Cell goal = cellOf(target);
  std::vector<bool> isSeen(std::size_t(grid.columns()) * std::size_t(grid.rows()));
  std::vector<Cell> reached;
  const auto reach = [&](Cell cell) {
    if (grid.cell(cell.column, cell.row) != kv_CollisionGrid::FREE) return;
    // Row by row: with 10 columns, column 3 of row 2 is place 23.
    const auto place = std::size_t(cell.row * grid.columns() + cell.column);
    if (!isSeen[place]) reached.push_back(cell);
    isSeen[place] = true;
  };

  reach(cellOf(from));
  // Starting from the player's position means that it stays put when no cell lies nearer.
  kv_Vector3D nearest = from;
  for (std::size_t i = 0; i < reached.size(); ++i) {
    // A copy, because reach() may grow the vector and move its contents. The vector is also the
    // queue, so cells come in order of their steps from the start.
    const Cell cell = reached[i];
    if (cell.column == goal.column && cell.row == goal.row) return target;
    // On a tie the earlier cell stays, which takes no more steps to reach.
    if (DistSQ(centreOf(cell), target) < DistSQ(nearest, target)) nearest = centreOf(cell);
    // Four neighbours and no diagonals, so the search does not slip between two blocked cells that
    // touch at a corner.
    reach({cell.column - 1, cell.row});
    reach({cell.column + 1, cell.row});
    reach({cell.column, cell.row - 1});
    reach({cell.column, cell.row + 1});
  }
  return nearest;
}

// Whoever stands on blocked ground, where a house has been built, walks out of it straight.
void walk(kv_ActorEntity& player, const kv_Vector3D& target) {
  const kv_IMap* const world = kv_RunningWorld();
  if (!world || world->CheckCollision(player.CurPos())) return player.OnMove(target);
  // The straight line is tested first and spares the search over the grid.
  const bool isStraight =
      !world->CheckCollision(target) && qd_WorldHelper::Can_WalkBetween(world->Grid(), player.CurPos(), target);
  player.OnMove(isStraight ? target : nearestReachable(world->Grid(), player.CurPos(), target));
}

bool isWalking(const kv_ActorEntity& player) {
  const fsm_CoreFsmMgr* const states = player.FSM();
  return states && (states->IsInBoth(kv_FsmType::MOVE) || states->IsInBoth(kv_FsmType::MOVE_PATH));
}

// Before a house; where it touches somebody, on the player's side.
kv_Vector3D besideOf(const kv_CoreEntity& target, const kv_ActorEntity& player) {
  if (!dynamic_cast<const kv_ActorEntity*>(&target)) return target.CurPos() - kv_Vector3D{0, CELL, 0};
  const double reach = player.CollisionRadius() + target.CollisionRadius() + 1;
  const double distance = qd_Vector3DHelper::Dist2D(target.CurPos(), player.CurPos());
  // Already close enough. This also keeps a distance of 0 out of the division below, as the reach
  // is at least 1 with radii that are not negative.
  if (distance <= reach) return player.CurPos();
  return target.CurPos() + (player.CurPos() - target.CurPos()) * (reach / distance);
}

}  // namespace

HomeTown_PlayerFsmMgr::HomeTown_PlayerFsmMgr(kv_ActorEntity& owner)
    : fsm_CoreFsmMgr(owner, kv_Make<State_PlayerIdle>()) {}

bool HomeTown_PlayerFsmMgr::Init() {
  return _RegisterState(kv_Make<State_Move>()) && _RegisterState(kv_Make<State_MoveDijk>());
}

bool PlayerCmd_Local_Move::Execute(kv_ActorEntity& player) {
  // Starting the walk is the whole order; the player's states carry it on.
  walk(player, m_to);
  return false;
}

bool PlayerCmd_Local_MoveToAction::Execute(kv_ActorEntity& player) {
  const kv_CoreEntity* const target = kv_EntityFactory::GetInRunning(m_targetId);
  if (!target) return false;
  // The first frame starts the walk and always goes on, so the test for walking begins a frame
  // later.
  if (!std::exchange(m_isUnderWay, true)) return walk(player, besideOf(*target, player)), true;
  if (isWalking(player)) return true;
  // Runs wherever the walk has ended, without measuring the distance again.
  m_action();
  return false;
}

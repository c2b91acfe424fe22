#pragma once

#include <optional>

#include "base/maths/geometry.h"
#include "game/actors/players/player_commander.h"
#include "objects/call.h"

// The orders of a player whom a server moves. It walks when the server's notice comes.

// Asks the server to stop the actor where it stands.
void SendStopMove(const kv_ActorEntity& player);

// Waits while the last move is unanswered, then asks for the move from where the player is by then.
class PlayerCmd_Net_Move final : public PlayerCmd_Core {
 public:
  PlayerCmd_Net_Move(const kv_Vector3D& destination, bool forLeader)
      : PlayerCmd_Core(PlayerCmdType::Move), m_destination(destination), m_isForLeader(forLeader) {}
  bool Execute(kv_ActorEntity& player) override;

 private:
  const kv_Vector3D m_destination;
  const bool m_isForLeader;
};

// Follows the target until the gap between the two bodies is that distance, then runs the action once. Where the ground
// is blocked, the nearest free point will do. The action is dropped when the target is gone, or the server does not
// let the player get there.
class PlayerCmd_Net_ChaseAction final : public PlayerCmd_Core {
 public:
  PlayerCmd_Net_ChaseAction(std::uint32_t targetId, kv_Call<> action, double distance = 1);
  bool Execute(kv_ActorEntity& player) override;

 private:
  struct Walk {
    kv_Vector3D targetPos, destination;
    std::int64_t lastProgressTick;
  };
  bool arrive(kv_ActorEntity& player) const;

  const std::uint32_t m_targetId;
  const kv_Call<> m_action;
  const double m_distance;
  std::optional<Walk> m_walk;
};

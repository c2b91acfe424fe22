#pragma once

#include "base/maths/geometry.h"
#include "game/actors/players/player_commander.h"
#include "objects/call.h"
#include "world/states/core_fsm_mgr.h"

// How the player walks in its own town, where no server has a say.

class HomeTown_PlayerFsmMgr final : public fsm_CoreFsmMgr {
 public:
  explicit HomeTown_PlayerFsmMgr(kv_ActorEntity& owner);
  bool Init() override;
};

// To that point, round what stands in the way. One that cannot be reached is approached as far as possible.
class PlayerCmd_Local_Move final : public PlayerCmd_Core {
 public:
  explicit PlayerCmd_Local_Move(const kv_Vector3D& to) : PlayerCmd_Core(PlayerCmdType::Move), m_to(to) {}
  bool Execute(kv_ActorEntity& player) override;

 private:
  const kv_Vector3D m_to;
};

// Up to an entity, then the action runs once. It is dropped when the target goes.
class PlayerCmd_Local_MoveToAction final : public PlayerCmd_Core {
 public:
  PlayerCmd_Local_MoveToAction(std::uint32_t targetId, kv_Call<> action)
      : PlayerCmd_Core(PlayerCmdType::ChaseAction), m_targetId(targetId), m_action(std::move(action)) {}
  bool Execute(kv_ActorEntity& player) override;

 private:
  const std::uint32_t m_targetId;
  const kv_Call<> m_action;
  bool m_isUnderWay = false;
};

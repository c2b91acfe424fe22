#pragma once

#include <optional>

#include "world/paths/dijk_path.h"
#include "world/states/core_state.h"

class kv_MovingEntity;

// What a kv_FsmEntity must have to walk in State_MoveDijk.
class kv_IPathWalker {
 public:
  virtual kv_DijkPath& DijkPaths() = 0;  // the legs that are left; empty in any other state
  virtual void SetLockOnTarget(std::uint32_t id) = 0;

 protected:
  ~kv_IPathWalker() = default;
};

// MOVE_PATH: walks round the obstacles of the running world, to the centre of the target's cell. Where there is no way
// it stays; to or from a point outside the map, and before the grid has arrived, it walks straight.
//   state.InitData(false, target, speed);
//   fsm.TryChangeState(kv_FsmType::MOVE_PATH);
class State_MoveDijk : public fsm_Core_State {
 public:
  State_MoveDijk();

  // The order for the next Enter. A walk that the remote side was told of is finished before any other state.
  void InitData(bool syncToRemote, const kv_Vector3D& target, std::uint32_t speed, std::uint32_t uidLockOnTarget = 0,
                std::optional<kv_Point> serverPos = std::nullopt);
  const std::optional<kv_Point>& ServerPos() const { return m_serverPos; }

  bool Enter(fsm_IEntity& entity, kv_IBase* data) override;
  bool Execute(fsm_IEntity& entity, double elapsed, kv_rNumber* remainder) override;
  void Leave(fsm_IEntity& entity) override;
  int Interrupt(fsm_IEntity& entity, int newStateType) override;

 private:
  bool beginNextLeg(kv_MovingEntity& actor) const;

  bool m_bSyncToRemote = false;
  std::uint32_t m_nMoveSpeed = 0;  // pixels a second
  kv_Vector3D m_vTargetPos;
  std::uint32_t m_uidLockOnTarget = 0;
  std::optional<kv_Point> m_serverPos;
};

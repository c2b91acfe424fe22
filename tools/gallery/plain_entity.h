#pragma once

#include "world/entities/fsm_entity.h"
#include "world/paths/move_dijk_state.h"

// Hero, villager or house of the small scene: it idles, and walks where it is sent.
class PlainEntity : public kv_FsmEntity, public kv_IPathWalker {
 public:
  static constexpr int WALKING_SPEED = 160;

  PlainEntity(int entityType, int cid);  // with a new local id
  bool IsAlive() const override { return true; }

  void walkTo(const kv_Vector3D& target, int speed = WALKING_SPEED);
  bool isWalking() const;

  kv_DijkPath& DijkPaths() override { return m_path; }
  void SetLockOnTarget(std::uint32_t) override {}

 protected:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;

 private:
  kv_DijkPath m_path;
};

// For one whose machine has a State_MoveDijk.
void sendWalking(kv_FsmEntity& walker, const kv_Vector3D& target, int speed = PlainEntity::WALKING_SPEED);

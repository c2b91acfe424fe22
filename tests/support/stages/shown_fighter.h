#pragma once

#include <vector>

#include "world/action_events/action_key_gen.h"
#include "world/action_events/update_hp_data.h"
#include "world/actors/actor_entity.h"
#include "world/paths/move_dijk_state.h"

class kv_ActionEvent;

// The least actor: it idles, walks, plays an action, and loses hit points as the blows land. A monster shows a bar.
class ShownFighter final : public kv_ActorEntity, public kv_IPathWalker {
 public:
  static constexpr int FULL_HP = 120;

  explicit ShownFighter(int entityType);  // with a new local id

  int newKey() { return m_keys.MainGen(); }
  void act(std::uint32_t animationType, std::uint32_t targetId, int actionKey);

  // As a notice of the server tells it, at any time: once for an action.
  void takeDamage(std::uint32_t attackerId, int actionKey, int amount);
  double shownHp() const;
  void refill();

  kv_DijkPath& DijkPaths() override { return m_path; }
  void SetLockOnTarget(std::uint32_t id) override { kv_ActorEntity::SetLockOnTarget(id); }
  void RegistCaching() override;
  void RenderGUI(kv_IRenderer& renderer, const kv_IRenderableArgs* = nullptr) override;

 private:
  kv_Ref<fsm_CoreFsmMgr> CreateFsmManager() override;
  void showShare(int actionKey, double progress);
  void flinch(std::uint32_t attackerId);

  kv_DijkPath m_path;
  kv_ActionKey m_keys;
  std::vector<kv_UpdateHPData> m_pending;
  int m_announcedHp = FULL_HP;
  double m_settledHp = FULL_HP;
};

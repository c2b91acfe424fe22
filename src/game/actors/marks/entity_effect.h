#pragma once

#include <string>

#include "game/actors/players/looping_effect.h"
#include "world/entities/core_entity.h"

class kv_IEntityEffect {
 public:
  virtual void SetTarget(std::uint32_t targetId) = 0;
  // Behind the target for DepthType::back, else in front of it. `attachParts` anchors it at the model's effect node.
  virtual void Show(int depthType, const kv_Matrix3D* matrix, bool repeat, bool attachParts) = 0;
  virtual void Hide() = 0;
  virtual void setTeleport(bool teleport) = 0;  // meanwhile it outlives the sector

 protected:
  ~kv_IEntityEffect() = default;
};

// An effect file on another entity, without that one's scale and flashes. It is in the running scene's registry while
// it shows, and hides when its target leaves.
class EntityEffect final : public kv_CoreEntity, public kv_IEntityEffect {
 public:
  EntityEffect(std::uint32_t targetId, std::string path);
  void dispose() override;
  bool IsAlive() const override { return false; }

  void SetTarget(std::uint32_t targetId) override { m_targetId = targetId; }
  void Show(int depthType, const kv_Matrix3D* matrix, bool repeat, bool attachParts) override;
  void Hide() override;
  void setTeleport(bool teleport) override { m_isTeleporting = teleport; }
  bool isShown() const;

  int Depth() const override;
  void UpdateScreenGeometry(const kv_IGeometryWorld& world) override;
  kv_Matrix3D GetEffectOrigin() override;

 private:
  kv_CoreEntity* target() const;
  bool follow();  // false without a target

  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

  LoopingEffect m_effect;
  std::uint32_t m_targetId;
  int m_depthType = 0;
  bool m_attachParts = false, m_isTeleporting = false;
};

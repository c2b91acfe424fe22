#pragma once

#include "world/entities/core_entity.h"

// An unseen entity that stays under one point of the design screen, however the scene scrolls and zooms: what flies
// from the map to the HUD aims at it.
class ScreenCoordEntity final : public kv_CoreEntity {
 public:
  ScreenCoordEntity(std::uint32_t id, double screenX, double screenY, double depth);

  const kv_Vector3D& GetSceenPos() const { return m_vScreenPos; }
  void SetSceenPos(double x, double y, double depth) { m_vScreenPos = {x, y, depth}; }

  void UpdateScreenGeometry(const kv_IGeometryWorld& world) override;
  bool IsAlive() const override { return false; }

 private:
  kv_Vector3D m_vScreenPos;  // the depth is only kept
};

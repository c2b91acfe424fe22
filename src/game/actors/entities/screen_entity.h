#pragma once

#include "world/entities/core_entity.h"

// A figure that stands on the screen, not on a map. By itself it shows nothing: it only carries effects.
class UI_ScreenEntity : public kv_CoreEntity {
 public:
  using kv_CoreEntity::kv_CoreEntity;

  kv_Point ScreenPosition() const { return m_position; }  // of the design screen
  void setScreenPosition(kv_Point position) { m_position = position; }
  bool IsAlive() const override { return false; }

 protected:
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  kv_Point m_position;
};

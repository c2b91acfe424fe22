#pragma once

#include <string>

#include "world/entities/core_entity.h"

// A figure that stands on the screen, not on a map, with its effects. So far it has no picture of its own and only
// carries effects.
class UI_PortraitEntity : public kv_CoreEntity {
 public:
  UI_PortraitEntity(std::uint32_t id, int cid, int entityType, int alliance, std::string name)
      : kv_CoreEntity(id, cid, entityType, alliance), m_name(std::move(name)) {}
  bool Create() { return true; }

  const std::string& Name() const { return m_name; }
  kv_Point ScreenPosition() const { return m_position; }  // of the design screen
  void setScreenPosition(kv_Point position) { m_position = position; }
  bool IsAlive() const override { return false; }

 protected:
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  void EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;

 private:
  const std::string m_name;
  kv_Point m_position;
};

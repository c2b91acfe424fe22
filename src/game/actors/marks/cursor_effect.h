#pragma once

#include <array>
#include <cstdint>
#include <string>

#include "objects/ref.h"

class EntityEffect;
class kv_FsmEntity;

// Marks the selected target with an effect over it and one on the ground. The path "None" leaves an effect out.
class CursorEffect final : public kv_IBase {
 public:
  enum { UPPER, BOTTOM };

  CursorEffect(std::uint32_t targetId, std::string upperPath, std::string groundPath);
  void dispose() override;  // does nothing in teleport mode

  void ShowOnTarget(std::uint32_t targetId);  // an actor of a mission
  void ShowOnOnlyNpcEffect(kv_FsmEntity* entity);
  void Hide();

  bool teleport() const { return m_bTeleport; }  // its effects outlive the sector; showing it ends the mode
  void setTeleport(bool teleport);
  std::uint32_t targetID() const { return m_TargetUID; }
  void setTargetID(std::uint32_t id) { m_TargetUID = id; }  // moves nothing
  EntityEffect& effect(int index) const;

 private:
  void aimAt(std::uint32_t targetId);

  std::uint32_t m_TargetUID;
  std::array<kv_Ref<EntityEffect>, 2> m_listIndicatorEffect;
  bool m_bTeleport = false;
};

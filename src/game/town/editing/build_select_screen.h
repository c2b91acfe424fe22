#pragma once

#include "ui/screens/layer_ui.h"

class Home_CoreEntity;

// The placement buttons, which stand above what the player is placing or moving in the home town.
class Build_SelectUI final : public kv_CoreLayerUI {
 public:
  enum : int { E_STATE_NEW_BUILDING, E_STATE_NEW_DECO, E_STATE_SELECT_BUILDING, E_STATE_SELECT_DECO };

  void SetTargetInfo(Home_CoreEntity* target) { m_target = target; }
  void ClearTargetEntity() { m_target = {}; }
  void ChangeState(int state, const kv_Vector3D& /*decoration*/ = {}) { m_state = state; }
  int GetState() const { return m_state; }

 private:
  kv_Weak<Home_CoreEntity> m_target;
  int m_state = -1;
};

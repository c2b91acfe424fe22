#pragma once

#include "ui/popups/dialog_closer.h"
#include "ui/screens/layer_ui.h"

class Home_CoreEntity;

// The placement buttons, which stand above what the player is placing or moving in the home town. Each calls its edit
// scene, which then closes this screen. The state outlives that, the target does not.
class Build_SelectUI final : public kv_CoreLayerUI {
 public:
  enum : int { E_STATE_NEW_BUILDING, E_STATE_NEW_DECO, E_STATE_SELECT_BUILDING, E_STATE_SELECT_DECO };

  void SetTargetInfo(Home_CoreEntity* target);
  void ClearTargetEntity() { m_target = {}; }
  void ChangeState(int state, const kv_Vector3D& decoration = {});  // the position counts for a new decoration
  int GetState() const { return m_state; }

  void Update(double elapsed) override;
  int OnMouseUp(kv_Point point, kv_Mouse& mouse) override;  // the scene below hears it too

 private:
  void InitializedCall() override;
  void DeActivatingCall() override;
  void confirm();
  void cancel();
  void cancelAtBuilding();
  void remove();
  void askToBuild();

  kv_Weak<Home_CoreEntity> m_target;
  int m_state = -1;
  kv_Vector3D m_decoration;
  kv_DialogCloser m_question;
};

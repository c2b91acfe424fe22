#pragma once

#include "game/places/step_core_running.h"

class Net_Player;

// A place where the player walks among other actors: a mission or the metropolis. No key passes below it, and fingers
// do not zoom it.
class Step_CoreOnline : public Step_CoreRunning {
 public:
  Step_CoreOnline();
  void dispose() override;

  kv_CoreEntity* Player() const override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;

 protected:
  ~Step_CoreOnline() override;

  int OnTouchEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_CONTINUE; }
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override;
  bool CreatePlayer(const kv_Vector3D& position) override;  // as the player's data has it, at full health

  kv_Ref<Net_Player> m_player;
};

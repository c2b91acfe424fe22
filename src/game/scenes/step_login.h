#pragma once

#include "game/scenes/step_core_running.h"

class Login_UI;

// The first running scene. It has no world: it owns and shows the login screen, and asks at the back key whether to
// end.
class Step_Login final : public Step_CoreRunning {
 public:
  Step_Login();
  void dispose() override;

  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  kv_CoreEntity* Player() const override { return nullptr; }

 private:
  ~Step_Login() override;
  bool hasScreen() const;

  const kv_Ref<Login_UI> m_uidLogin;
};

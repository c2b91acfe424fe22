#pragma once

#include "game/places/step_core_running.h"

class kv_CoreLayerUI;

// Where a phone's player chooses an account channel, when no saved login can be used. It has no world, and is entered
// as an ordinary layer. Its screen goes when it leaves.
class Step_Prepare_Login final : public Step_CoreRunning {
 public:
  Step_Prepare_Login();
  void dispose() override;

  bool OnEntering() override;
  void OnLeaving() override;
  kv_CoreEntity* Player() const override { return nullptr; }

  // Entering leads to one of these, by the login state.
  void PrepareLoginUI();
  void PYXLogin();

 private:
  ~Step_Prepare_Login() override;

  kv_Ref<kv_CoreLayerUI> m_PrepareLoginUI;
};

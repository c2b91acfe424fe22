#pragma once

#include "ui/screens/layer_ui.h"

// Where a phone's player chooses to play as a guest or with an account. The pre-login scene makes one of its own;
// UIFileCID::PrepareLogin is another, for a guest who is asked to sign in. The state monitor does not hear it open.
class PrepareLogin_UI final : public kv_CoreLayerUI {
 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void playAsGuest();
};

#pragma once

#include "ui/screens/layer_ui.h"

// The first screen of a run: a start button and, for the developer login, an account and a password. From its making
// until it closes, all texts take the default font. The state monitor hears nothing of it.
class Login_UI final : public kv_CoreLayerUI {
 public:
  Login_UI();
  void dispose() override;

 private:
  void InitializedCall() override;
  void ActivedCall() override {}
  void DeActivatingCall() override { restoreFont(); }
  void showFields(bool shown);
  void restoreFont();

  std::optional<bool> m_fontSwitchBefore;  // until it is put back
};

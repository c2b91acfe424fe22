#pragma once

#include "base/time/time_locker.h"
#include "ui/screens/layer_ui.h"

class ServerAttempt;
class kv_TextInput;

// The first screen of a run: a start button and, for the developer login, an account and a password. From its making
// until it closes, all texts take the default font. The state monitor hears nothing of it.
class Login_UI final : public kv_CoreLayerUI {
 public:
  Login_UI();
  void dispose() override;

  // Enter in a field starts too.
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  void SendLoginReq();  // nothing while a field is empty

  // Writes them on the start button, with blanks between.
  void PrintSystemMessage(const std::optional<std::string>& text, const std::vector<std::string>& values = {});

 private:
  ~Login_UI() override;
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override { restoreFont(); }
  void showFields(bool shown);
  void restoreFont();

  void onStart();
  void tryLogin();
  void connect();
  bool isFilledIn() const;

  kv_Ref<kv_TextInput> m_inputID, m_inputPW;
  kv_Ref<kv_CoreControl> m_btnOK;
  std::optional<bool> m_fontSwitchBefore;  // until it is put back
  kv_TimeLocker m_clickLocker;
  kv_Ref<ServerAttempt> m_attempt;
};

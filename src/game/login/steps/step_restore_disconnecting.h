#pragma once

#include <string>

#include "base/time/time_locker.h"
#include "game/scenes/core_scene.h"
#include "platform/io_error.h"

class kv_LauncherPopup;

// Brings a phone back after it has lost the game server. It lies above everything, swallows all input, and signs in
// again by the channel in use: four times by itself, then as often as the player asks. The login's answers end it
// (game/session/login_flow.h), and whoever has entered it then puts the player back.
class Step_RestoreDisconnecting final : public kv_CoreScene {
 public:
  static bool TryRestoreDisconnect(kv_Call<> putPlayerBack);  // true only when it has entered one
  static kv_Ref<Step_RestoreDisconnecting> find();            // null without one
  static bool DoingRestoreDisconnecting() { return bool(find()); }

  // These three are false without one.
  static bool TerminateRestoreDisconnecting(int errcode);
  static bool PrintErrorCode(int errcode);
  static bool failAttempt(int errorId = 0);  // for the dead ends of a login, whose popups could not be clicked

  static void SaveDevLoginInfo(std::string loginID, std::string loginPw);  // in memory only
  static bool IsDevLogin();

  static int DisconnectErrorCode();  // not 0: the server has ended the session, and nobody reconnects
  static void setDisconnectErrorCode(int code);

  static void reset();  // as at the start of the program

  explicit Step_RestoreDisconnecting(kv_Call<> putPlayerBack);

  void standBack();             // for a new connection, whichever way of signing in has made it
  void TryRequestLoginCheck();  // once the new connection's version is accepted
  void PrintError(int code) const;
  void PrintMessage(const std::string& message) const;

  int EPriority() const override { return kv_EScenePriority::HIGH + 10000; }
  bool IsSkipNextRendering() const override;
  bool OnEntering() override;
  void OnLeaving() override;
  int OnKeyboardEventProc(kv_Keyboard&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }

 private:
  ~Step_RestoreDisconnecting() override;
  void InUpdate(double elapsed) override;
  void InRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) override;

  void attempt();
  void signIn();
  void signInAtPortal();
  void signInAtOperator();
  void onOperatorSuccess();
  void onOperatorFailure();
  void stopHearingOperator();
  void skipLogin();
  void connect();
  void onConnected();
  void onClosed(const platform::IoError* error);
  void fail(int errorId);

  void showPopup();
  void removePopup();

  const kv_Call<> m_putPlayerBack;
  kv_Cycle m_reconnectTimer{3000, true};
  kv_TimeLocker m_tryingLocker;
  kv_Ref<kv_LauncherPopup> m_popup;
  int m_lastErrorId = 0;
  int m_attempts = 0;
};

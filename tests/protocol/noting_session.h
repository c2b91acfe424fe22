/*
 * Notes calls on the login interface as words in one string, so that a test can compare a whole
 * sequence, order included, in one go. The getters return plain fields which a test sets
 * beforehand, while the actions append their word and change nothing else. Construction hands the
 * object to kv_SetLoginSession.
 */
#pragma once

#include "protocol/login_session.h"

// Stands in for the login code, and notes what is done to it.
struct NotingSession final : kv_IBase, kv_ILoginSession {
  NotingSession() { kv_SetLoginSession(this); }
  // Leaves the string empty, so the next comparison sees just what was called since this one.
  std::string take() { return std::exchange(calls, {}); }

  std::string GameSessionKey() const override { return key; }
  int ChannelType() const override { return channel; }
  int LoginState() const override { return state; }
  bool ReConnectInvite() const override { return invited; }
  bool DoingRestoreDisconnecting() const override { return overlayRuns; }
  int PopupOpenCnt() const override { return popups; }

  void setLoginState(int value) override { calls += "state" + std::to_string(value) + ' '; }
  void restoreNavigationAndHud() override { calls += "restore "; }
  // The comma operator notes the call first and then yields the answer, which hasHungUp turns to
  // false.
  bool beginInvitedLogin() override { return calls += "begin ", !hasHungUp; }
  void InitNuv() override { calls += "nuv "; }
  void RequestNUVLoginCheck_C2QAVWEB() override { calls += "check "; }
  void LoginToServer() override { calls += "login "; }
  bool TryRestoreDisconnect() override { return calls += "overlay? ", overlayOpens; }
  void openExitPopup(const std::string&) override { calls += "exit "; }
  void openModalPopup(const std::string& message, const std::string& button) override {
    calls += message + '[' + button + "] ";
  }

  std::string key, calls;
  int channel = kv_LoginChannelType::NUV, state = 0, popups = 0;
  bool invited = false, hasHungUp = false, overlayOpens = false, overlayRuns = false;
};

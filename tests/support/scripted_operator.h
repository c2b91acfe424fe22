#pragma once

#include <string>
#include <utility>
#include <vector>

#include "objects/ref.h"

// The operator's login kit while it lives: make it before the robot starts, and after a ScriptedPhone. It plays the
// statuses of Android or of iOS, as platform::facts() say, and asks the sample's web server for the credential. A login
// stays stored over a restart of the client.
class ScriptedOperator {
 public:
  ScriptedOperator();
  ~ScriptedOperator();

  std::string takeLog() { return std::exchange(m_log, {}); }     // the calls, as "logOut showLoginPage "
  void tell(const std::string& level, const std::string& code);  // a status, at once

  std::string viewerId = "1234";  // of the player who logs in on its page
  bool cancels = false;           // the player closes that page
  bool isLoginStored = false, hasTokenExpired = false;
  bool needsProfile = false;          // on Android, until it is registered
  bool isSilent = false;              // it only notes the calls
  std::vector<std::string> settings;  // the last that it got

 private:
  class Kit;

  std::string m_log;
};

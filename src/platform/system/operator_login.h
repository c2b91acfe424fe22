#pragma once

#include <string>
#include <vector>

#include "platform/notifier.h"

namespace platform {

// The platform operator's login kit, one of the phone services. This class is the side of a PC, which has none. The
// three calls with a result answer at once; the others tell their outcome by STATUS, in a later turn.
class OperatorLogin : public Notifier {
 public:
  // The level names the step. The code is its outcome as JSON, on iOS also nothing; it may hold a token: never log it.
  static inline const kv_EventType<std::string /*level*/, std::string /*code*/> STATUS{"status"};

  virtual void create() {}
  virtual bool initialize(const std::vector<std::string>& /*settings*/) { return false; }  // each kit has its order
  virtual void showLoginPage() {}
  virtual void logOut() {}
  virtual void refreshToken() {}
  // The kit asks the game's server for a credential. That of iOS has the address among its settings, and gets none
  // here.
  virtual void fetchUserId(const std::string& /*credentialUrl*/) {}

  // Android's
  virtual bool isLoginStored() const { return false; }
  virtual bool canRefreshToken() const { return false; }
  virtual void publishSession() {}
  virtual void showProfileRegistration() {}

  // iOS's
  virtual void checkAccessToken() {}
  virtual void getSessionId() {}
  virtual void showUserRegistration() {}
};

}  // namespace platform

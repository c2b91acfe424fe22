#pragma once

#include "platform/system/secrets.h"
#include "support/journeys/channel_services.h"
#include "support/journeys/online_robot.h"

// A robot whose client signs in by an account channel, with the sample's servers behind it, fresh secrets, and a hand
// on the browser. It has not started yet.
//   ChannelRobot robot({.phone = true});
//   robot.startAsGuest();  // the account is "guest1"
class ChannelRobot : public WithSampleServer, public ChannelServices, public Robot {
 public:
  // The switches of the remote configuration that are on.
  explicit ChannelRobot(const RigOptions& options, const std::vector<std::string>& switches = {"use_pyx_login"});
  ~ChannelRobot();

  void pressStart();  // of a new run
  void startAsGuest();
  void startAtPortal();                           // the account is "portal"
  void chooseChannel(const std::string& button);  // "Portal account" or "Operator id"
  void agreeToTerms();
  void awaitLogin(const std::string& account);  // until that account has arrived
  void awaitArrival();                          // until the player's data has come, and the overlays have gone
  void awaitFreeInput();                        // until both loading overlays have gone

  const kv_Ref<platform::MemorySecrets> secrets = kv_Make<platform::MemorySecrets>();
  std::vector<std::string> openedPages;  // in the browser
  std::string visitPortal();             // asks the last of them, and gives the address that leads back
  void comeBack(const std::string& address = "");
};

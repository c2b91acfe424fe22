#pragma once

#include <optional>

#include "server/social/social_service.h"
#include "server/web_login.h"
#include "support/robot/robot.h"
#include "support/sample_server.h"
#include "support/scripted_operator.h"
#include "support/scripted_phone.h"

// What stands behind a client that signs in by an account channel: the login, the billing and the social service, a
// phone's own services and the operator's login kit. They must outlive the robot.
class ChannelServices {
 public:
  // The switches of the remote configuration that are on.
  explicit ChannelServices(const std::vector<std::string>& switches) : m_switches(switches) {}

  void serve(WebServer& web, SampleServer& server);
  void playAt(WebServer& web, const std::string& webAddress, int gamePort);  // where the client looks for them

  LoginSettings settings{.guestStart = "veteran", .portalStart = "veteran"};
  ScriptedPhone phone;
  ScriptedOperator kit;
  std::optional<SocialService> social;

 private:
  const std::vector<std::string> m_switches;
};

// From the home town, by the community's icon. The first time that links the player's account.
void enterCommunity(Robot& robot, Where where = Where::current());

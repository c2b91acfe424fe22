#pragma once

#include "support/journeys/channel_services.h"
#include "support/journeys/mission_robot.h"

// A robot whose player the portal's page sends, on a PC. The premium store sells for money, and the community is open.
//   PortalRobot robot;
//   robot.signIn("veteran");
class PortalRobot : public ChannelServices, public MissionRobot {
 public:
  PortalRobot();

  // Presses the start button, and agrees to the terms. Who has no session that the server knows comes from the page
  // first, which starts the client anew. There is no password.
  void submit(const std::string& account, const std::string& password, Where where = Where::current()) override;

 private:
  std::string m_key;
};

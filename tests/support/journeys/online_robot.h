#pragma once

#include "support/log_in.h"
#include "support/robot/robot.h"

struct WithSampleServer {
  SampleServer server;
};

// A robot whose client has started and is logged in to a sample server, which outlives it, as the veteran "ann".
class OnlineRobot : public WithSampleServer, public Robot {
 public:
  explicit OnlineRobot(const RigOptions& options = {}) : Robot(options) {
    start();  // first, since it loads the tables
    server.add("ann", "veteran");
    rig().polls.push_back([this] { server->poll(); });
    if (!logIn(server, "ann")) fail("the login has failed");
  }

  Account& account() { return server.account("ann"); }
  void push(kv_MessageView message) {  // until its hook has run
    server.push("ann", message);
    server.settle();
  }
};

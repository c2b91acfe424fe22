#pragma once

#include "platform/clock.h"
#include "support/log_in.h"
#include "support/player_events.h"

// The player's database with all hooks, beside a sample server that has the veteran "ann". It has no screens and an
// empty local storage, and its clock stands still.
class PlayerStage {
 public:
  PlayerStage();
  ~PlayerStage();

  bool logIn() { return ::logIn(server, "ann"); }
  Account& account() { return server.account("ann"); }

  void send(kv_MessageView request);     // from the client, until all has been answered
  void push(kv_MessageView message);     // from the server, likewise
  void deliver(kv_MessageView message);  // straight to its hook: it needs no login

  FreshFolder storage;
  platform::TestClock clock;
  SampleServer server;
  PlayerEvents events;
};

#pragma once

#include <set>

#include "platform/system/phone_services.h"

// The services of a phone while it lives: make it before the robot starts. They note every call, answer as a willing
// phone would in the next turn, and keep what is bought until it is consumed, also over a restart of the client. Which
// of them there are follows from platform::facts(): iOS has neither billing nor a game service.
//   ScriptedPhone phone;
//   Robot robot({.phone = true});
//   phone.failing = {"consume"};
class ScriptedPhone {
 public:
  ScriptedPhone();
  ~ScriptedPhone();

  // The calls since the last time, as "purchase(pack_dc5, key) consume(pack_dc5) ". Questions are left out.
  std::string takeLog() { return std::exchange(m_log, {}); }

  static void becomeIOS();  // from now on; the robot puts the facts back
  void minimize();
  void maximize();

  // What is answered with its failure: "purchase", "consume", "signIn", "initialize", or an achievement's id.
  std::set<std::string> failing;
  std::vector<platform::Purchase> owned;
  int payments = 0;                            // that the store has taken
  std::vector<platform::LocalNotice> notices;  // their due time is in seconds from the scheduling
  std::string token = "token";

 private:
  class Billing;
  class Games;
  class Push;
  class Device;
  class Tracker;

  std::string m_log;
};

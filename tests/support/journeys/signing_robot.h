#pragma once

#include "platform/system/secrets.h"
#include "support/journeys/online_robot.h"

// A robot that signs in as a person does, on the login screen. It has a sample server with an account for each starting
// state, under that state's name, and secrets of its own.
//   SigningRobot robot;
//   robot.signIn("veteran");
class SigningRobot : public WithSampleServer, public Robot {
 public:
  explicit SigningRobot(const RigOptions& options = {});
  virtual ~SigningRobot() = default;

  // Starts the client unless it runs, and returns when the player has arrived and input is free.
  void signIn(const std::string& account = "veteran", Where where = Where::current());

  // Its steps. The first fills in what differs and presses the start button.
  virtual void submit(const std::string& account, const std::string& password, Where where = Where::current());
  void awaitArrival(Where where = Where::current());

  static Target loginControl(const std::string& id, Where where = Where::current());

  const kv_Ref<platform::MemorySecrets> secrets = kv_Make<platform::MemorySecrets>();

 private:
  void fillIn(const std::string& field, const std::string& text, Where where);
};

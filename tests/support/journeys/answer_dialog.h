#pragma once

#include "support/robot/robot.h"

// Awaits a dialog that says this, taps one of its buttons, and returns once it has gone.
inline void answerDialog(Robot& robot, const std::string& text, const std::string& button = "OK",
                         int patienceMs = Robot::PATIENCE_MS, Where where = Where::current()) {
  robot.until([&] { return robot.sees(text); }, patienceMs, where);
  robot.tap(Target(button, where));
  robot.until([&] { return !robot.sees(text); }, Robot::PATIENCE_MS, where);
}

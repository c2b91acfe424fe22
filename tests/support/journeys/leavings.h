#pragma once

#include <string>
#include <vector>

#include "support/robot/robot.h"

// What a run leaves behind: its diagnostic lines, crash reports and files. Make it before the secrets are there.
class Leavings {
 public:
  explicit Leavings(Robot& robot);

  // Provokes a crash report and ends the client. `written` is looked through as well.
  void expectNoneOf(const std::vector<std::string>& secrets, std::string written = "");

 private:
  Robot& m_robot;
};

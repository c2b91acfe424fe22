#pragma once

// What the mission asks for, and the pause. It has no screen yet.
class MissionBrief_UI {
 public:
  static void ActiveMissionBrief(bool /*giveUp*/) {}  // true: as the pause, which offers to go on or to stop
};

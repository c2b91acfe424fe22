#pragma once

// The guides that explain the game. There are none yet.
class kv_InformationManager {
 public:
  static void ForceStopRunning() {}
  static int RunningInfoGroup() { return 0; }  // 0: no guide runs
  static bool isTalking();                     // a guide speaks, and the back key does nothing else
};

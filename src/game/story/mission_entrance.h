#pragma once

#include "objects/call.h"

// What stands between the choice of a mission and its start: the story that plays first, if there is one. So far there
// is none, and the start follows at once. Exactly one listens to ENTRANCE_MISSION, or missions start twice or never.
class MissionEntrance final : public kv_IBase {
 public:
  static void init();  // with the player's data there
  static void reset();

 private:
  void enter(int missionCid, const kv_Call<bool>& start, const kv_Call<>& begun);
};

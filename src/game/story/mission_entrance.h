#pragma once

#include "objects/call.h"

// What stands between the choice of a mission and its start, and between its end and the way home: the stories that
// play there, if there are some. So far there are none, and what follows comes at once. Exactly one listens to
// ENTRANCE_MISSION and COMPLETE_MISSION, or missions start and end twice or never.
class MissionEntrance final : public kv_IBase {
 public:
  static void init();  // with the player's data there
  static void reset();

 private:
  void enter(int missionCid, const kv_Call<bool>& start, const kv_Call<>& begun);
  void complete(int missionCid, const kv_Call<>& goOn);
};

#pragma once

#include "objects/call.h"
#include "objects/listeners.h"

// The steps of a mission, all deferred. The model raises only the last; scenes and hooks raise the others. Each but
// the last carries the mission's id first.
struct kv_EventType_Mission {
  static inline const kv_EventType<int> BEGIN_MISSION{"missionbegin"};  // its first load is complete
  static inline const kv_EventType<int> END_MISSION{"endmission"};      // its scene is left
  static inline const kv_EventType<int> START_MISSION{"startmission"};
  // A MissionNotifyType and its two parameters.
  static inline const kv_EventType<int, int, int, int> EVENTNOTIFY{"missionevtnotify"};
  static inline const kv_EventType<int, int> TELEPORT{"teleport"};  // the index of the sector just loaded
  // What runs after the entrance story, and what runs when it begins. Both hear whether there is one.
  static inline const kv_EventType<int, kv_Call<bool>, kv_Call<bool>> ENTRANCE_MISSION{"missionentrance"};
  // What runs after the closing story.
  static inline const kv_EventType<int, kv_Call<>> COMPLETE_MISSION{"missioncomplete"};
  static inline const kv_EventType<> SUCCESS_MISSION{"missionsuccess"};
};

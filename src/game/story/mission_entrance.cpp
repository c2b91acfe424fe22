/*
 * Lets missions start and end without delay: the one listener, which each init replaces, answers
 * an entrance with true and a completion by going on.
 */
#include "game/story/mission_entrance.h"

#include "player/progress/mission_events.h"
#include "player/user_db.h"

static kv_Ref<MissionEntrance> listener;

void MissionEntrance::init() {
  reset();
  listener = kv_Make<MissionEntrance>();
  kv_UserDB::AddEventListener<&MissionEntrance::enter>(kv_EventType_Mission::ENTRANCE_MISSION, listener.get());
  kv_UserDB::AddEventListener<&MissionEntrance::complete>(kv_EventType_Mission::COMPLETE_MISSION, listener.get());
}

void MissionEntrance::reset() {
  // The variable is emptied first, so it never holds a disposed listener.
  if (const auto last = std::exchange(listener, nullptr)) last->dispose();
}

void MissionEntrance::enter(int /*missionCid*/, const kv_Call<bool>& start, const kv_Call<>& /*begun*/) { start(true); }
void MissionEntrance::complete(int /*missionCid*/, const kv_Call<>& goOn) { goOn(); }

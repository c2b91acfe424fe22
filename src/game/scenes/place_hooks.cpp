/*
 * Answers features through PlaceHooks, whose defaults say no and do nothing.
 */
#include "game/scenes/place_hooks.h"

#include "data/records/content_id.h"
#include "protocol/network_util.h"

namespace kv_MissionHelper {

bool IsDoingSingleMission() {
  return PlaceHooks::INST().isMissionBeingPlayed() &&
         &kv_NetworkUtil::CurrentSocket() != &kv_NetworkUtil::PhysicalSocket();
}

void GoMetropolis() {
  const kv_Names& missions = MissionCID::names();
  // The hook is called only with a cid that the names really hold.
  if (const int cid = missions.value("Metropolis"); cid != missions.unknown()) PlaceHooks::INST().goToMetropolis(cid);
}

}  // namespace kv_MissionHelper

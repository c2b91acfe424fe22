/*
 * Handles the server's answer to a request to enter the metropolis. If it is granted, notices for
 * the city are held back from here on, and changePlace is given the function that builds it. They
 * are released once the city runs, and dropped if it can't be built.
 */
#include "game/town/metropolis/metropolis_hooks.h"

#include "engine/core_engine.h"
#include "game/places/mission_requests.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/popup_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/place_change.h"
#include "game/town/step_hometown.h"
#include "game/town/way_home.h"
#include "objects/result.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mission_messages.h"

namespace SOCKET_MISSION {
namespace {

void buildMetropolis(int missionCid) {
  leavePlace();
  const auto city = kv_Make<Step_MetroPolis>();
  const bool isBuilt = city->CreateFromMission(missionCid) && kv_EngineINST->EnterRunning(city);
  // Comes after EnterRunning, since the kept notices need the city as the running scene.
  CityArrival::end(isBuilt);
  if (isBuilt) return;
  city->dispose();
  leadHome(kv_E_FAIL, true);
}

// Refused, the player stays at home. Any other place has ended.
void Recv_GOTO_METROPOLIS(const CPacket_GOTO_METROPOLIS_RES& answer) {
  kv_MissionHelper::wayOut().clear();
  const int code = answer.m_sErrorCode;
  if (code != 0) {
    // Drops whatever was kept for an arrival that won't take place.
    CityArrival::end(false);
    return Step_Hometown::running() ? showErrorCode(code, false) : leadHome(code, false);
  }
  const int mission = MissionCID::names().value("Metropolis");
  // Begun before the change of place, so that notices which come in during it are kept too.
  CityArrival::begin();
  changePlace([mission] { buildMetropolis(mission); }, mission);
}

}  // namespace

void registerMetropolisHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_GOTO_METROPOLIS); }

}  // namespace SOCKET_MISSION

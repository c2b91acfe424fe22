/*
 * Turns the servers' answers and notices on a mission into calls on the running Step_MissionPlay.
 * Entering goes from the answer on requirements through changePlace to buildMission, then to the
 * opened run and its start; a mission of several players turns off to the city instead. During the
 * run, events switch the portals, and portal answers move the scene between sectors. Refusals of
 * the run, the start and the portals go through accepted, which leads the player home.
 */
#include "game/battle/mission_hooks.h"

#include "data/enums/world_types.h"
#include "engine/core_engine.h"
#include "game/actors/bubbles/speech_bubble_helper.h"
#include "game/battle/step_mission_play.h"
#include "game/menu/navi_handler.h"
#include "game/places/mission_requests.h"
#include "game/scenes/city_arrival.h"
#include "game/scenes/place_hooks.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/place_change.h"
#include "game/town/step_hometown.h"
#include "game/town/way_home.h"
#include "objects/result.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/network_util.h"
#include "world/entities/entity_factory.h"
#include "world/entities/fsm_entity.h"

namespace SOCKET_MISSION {
namespace {

// The mission that runs, unless this answer refuses it: then the player is on the way home.
Step_MissionPlay* accepted(int errorCode) {
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  // Without a running mission a refusal leads nowhere, but the result is null all the same.
  // isRunOpen decides whether leadHome sends the server a request for the home town.
  if (mission && errorCode != 0) leadHome(errorCode, mission->isRunOpen());
  return errorCode == 0 ? mission : nullptr;
}

// --- Entering ---

void buildMission(int missionCid) {
  leavePlace();
  const auto mission = kv_Make<Step_MissionPlay>();
  if (mission->CreateFromMission(missionCid)) {
    kv_NetworkUtil::SwitchVirtualServer();
    kv_EngineINST->EnterRunning(mission);
  } else {
    // A scene that could not be built was never entered, so it is disposed here. No run has been
    // opened for it yet, hence false.
    mission->dispose();
    leadHome(kv_E_FAIL, false);
  }
}

// A mission of several players begins at their list in the city.
void goToMatching() {
  // The list is reserved before the request goes out, so that it is in place when the city is
  // reached.
  CityArrival::reserve([] { NaviHandler::INSTANCE().OnUI_MultiMatch(); });
  kv_MissionHelper::Send_GotoMetropolis();
}

// Who has been told that the server is silent has turned to something else.
void Recv_CHECK_REQUIRE_MISSION(const CPacket_CHECK_REQUIRE_MISSION_EX_RES& answer) {
  if (!kv_MissionHelper::wayOut().end()) return;
  const Step_MissionPlay* const before = Step_MissionPlay::running();  // which was to be played again
  if (answer.m_sErrorCode != 0) return leadHome(answer.m_sErrorCode, before && before->isRunOpen());
  if (answer.m_bbMulti) return goToMatching();
  const int mission = answer.m_Mission;
  changePlace([mission] { buildMission(mission); }, mission);
}

void Recv_CREATE_MISSION_SINGLE(const CPacket_CREATE_MISSION_SINGLE_RES& answer) {
  kv_MissionHelper::wayOut().clear();
  Step_MissionPlay* const mission = accepted(answer.m_sErrorCode);
  // The server has accepted at this point, so its run is open: when the scene cannot take it up,
  // leadHome gets true and tells the server.
  if (mission && !mission->onRunOpened()) leadHome(kv_E_FAIL, true);
}

void Recv_MISSION_START(const CPacket_MISSION_START_RES& answer) {
  kv_MissionHelper::wayOut().clear();
  if (Step_MissionPlay* const mission = accepted(answer.m_sErrorCode)) mission->onStarted();
}

// --- The run ---

void Recv_MISSION_EVENT_NOTIFY(const CPacket_MISSION_EVENT_NOTIFY& notice) {
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  if (!mission) return;
  // The mission model hears of the event first, whatever its type; the switch then handles the
  // three types that concern portals.
  kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::EVENTNOTIFY, mission->DoingMissionCID(),
                                              notice.m_seventType, notice.m_sParam1, notice.m_sParam2);
  switch (notice.m_seventType) {
    case MissionNotifyType::SectorClear:
      return mission->portals().onSectorClear();
    case MissionNotifyType::PortalActivated:
      return mission->portals().open(true);
    case MissionNotifyType::PortalDeactivate:
      return mission->portals().open(false);
    default:
      return;
  }
}

void Recv_DISPLAY_BUBBLE_TEXT_NOTIFY(const CPacket_DISPLAY_BUBBLETEXT__NOTIFY& notice) {
  // Null both for an unknown actor and for an entity of another kind, and then no bubble is shown.
  auto* const speaker = dynamic_cast<kv_FsmEntity*>(kv_EntityFactory::GetInRunning(notice.m_ActorUID));
  if (!speaker) return;
  qd_SpeechBubbleHelper::PlayTextTID_SpeechBubbleUI(*kv_RunningScene(), speaker, notice.m_nTextID,
                                                    ESpeechBubbleType::NORMAL);
}

// --- Portals ---

void Recv_MISSION_PORTAL_PREPARE(const CPacket_MISSION_PORTAL_PREPARE_RES& answer) {
  Step_MissionPlay* const mission = Step_MissionPlay::running();
  if (!mission || answer.m_sErrorCode != 0) return;
  switch (answer.m_sStatus) {
    case CPacket_MISSION_PORTAL_PREPARE_RES::STAY_NOTED:
      return mission->OnPortal_RecvStepOn();
    case CPacket_MISSION_PORTAL_PREPARE_RES::LEFT:
      return mission->OnPortal_RecvStepOff();
    case CPacket_MISSION_PORTAL_PREPARE_RES::GO:
      // The revival runs before OnPortal_RecvPrepare, while the scene has not yet been told of the
      // next sector.
      if (mission->GetMultiMode()) mission->revival().PortalUserRevive();  // the fallen come along
      return mission->OnPortal_RecvPrepare(answer.m_sZoneSectorIdx, answer.m_sDestinationIdx);
    default:
      return;
  }
}

// The scene has gone ahead: now the server has followed, or it refuses.
void Recv_MISSION_PORTAL(const CPacket_MISSION_PORTAL_EX_RES& answer) {
  // With the metropolis running there is no mission for accepted to find, so this refusal goes to
  // leadHome directly, with true for the open run.
  if (answer.m_sErrorCode != 0 && Step_MetroPolis::running()) return leadHome(answer.m_sErrorCode, true);
  if (Step_MissionPlay* const mission = accepted(answer.m_sErrorCode)) mission->portals().isServerBehind = false;
}
void Recv_MISSION_PORTAL_V3(const CPacket_MISSION_PORTAL_V3_RES& answer) { accepted(answer.m_sErrorCode); }

// --- Home ---

void Recv_GOTO_HOMETOWN(const CPacket_GOTO_HOMETOWN_RES& answer) { goHome(answer.m_sErrorCode); }

// A mission in another state, such as STATE_LEAVING, does not count as being played.
bool isBeingPlayed() {
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  return mission && mission->GetSceneState() == Step_MissionPlay::STATE_PLAYING;
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_CHECK_REQUIRE_MISSION, Recv_CREATE_MISSION_SINGLE, Recv_MISSION_START,
                    Recv_MISSION_EVENT_NOTIFY, Recv_DISPLAY_BUBBLE_TEXT_NOTIFY, Recv_MISSION_PORTAL_PREPARE,
                    Recv_MISSION_PORTAL, Recv_MISSION_PORTAL_V3, Recv_GOTO_HOMETOWN);
  PlaceHooks::INST().isMissionBeingPlayed = isBeingPlayed;
}

}  // namespace SOCKET_MISSION

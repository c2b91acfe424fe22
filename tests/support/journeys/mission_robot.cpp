/*
 * Takes the client from the home town through a mission and back. leaveFor asks for the mission,
 * awaitBrief and confirmBrief bring it into play, playOn or win moves it towards its end, and
 * awaitHome sees the player back in town. The waits ask the running scene, the loading bar and the
 * mission model, so each step can rely on the state that the one before has reached. scene() and
 * player() need a running mission.
 */
#include "support/journeys/mission_robot.h"

#include <algorithm>

#include "data/enums/screen_ids.h"
#include "data/enums/world_types.h"
#include "game/actors/entities/portal_manager.h"
#include "game/actors/net_monster.h"
#include "game/places/mission_requests.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "vserver/virtual_server.h"
#include "world/entities/entity_factory.h"
#include "world/entities/portal.h"
#include "world/maps/world.h"

MissionRobot::MissionRobot(const RigOptions& options) : CityRobot(options) {
  // The start is taken once, when the robot is made, and whole seconds are added: after 2500 ms
  // the date is DATE + 2.
  server.date = [start = platform::nowMs()] { return SampleServer::DATE + int((platform::nowMs() - start) / 1000); };
}

void MissionRobot::leaveFor(std::string_view mission) {
  if (!rig().client()) signIn();
  // The player must be in the home town, whose scene is used unchecked.
  if (!Step_Hometown::running()->OnStartMission(idOf(mission))) fail("the town refuses " + std::string(mission));
}

void MissionRobot::enter(std::string_view mission) {
  leaveFor(mission);
  awaitBrief();
}

void MissionRobot::awaitBrief(Where where) {
  // The running scene is tested first, because scene() dereferences it.
  const auto hasArrived = [] {
    return Step_MissionPlay::running() && scene().GetSceneState() == Step_MissionPlay::STATE_BEGUN &&
           scene().isRunOpen() && !qd_LoadingBarHelper::NowLoading();
  };
  until(hasArrived, PATIENCE_MS, where);
  wait(500);
}

void MissionRobot::begin(std::string_view mission) {
  enter(mission);
  confirmBrief();
}

void MissionRobot::confirmBrief() {
  tap(UIFileCID::MissionBrief, "btn_confirm");
  until([this] { return isPlayed() && !isOpen(UIFileCID::MissionBrief); });
}

void MissionRobot::win() {
  vs_VirtualServer::INST().ForceClearMission();
  // isOver asks the client's model, so this waits until the server's decision has reached it.
  until(isOver);
}

void MissionRobot::goHome() {
  kv_MissionHelper::Send_GotoHometown();
  awaitHome();
}

void MissionRobot::awaitHome() {
  const auto isHome = [] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); };
  // A story may hold the player in the mission scene on the way home, and home would never come
  // unless it is skipped. Either case ends this wait, hence the second question below.
  until([&] { return isHome() || (Step_MissionPlay::running() && seesStory()); });
  if (!isHome()) skipStory(), until(isHome);
  wait(1000);
}

void MissionRobot::leaveResults() {
  // Stops as soon as loading begins, so that no back key reaches the town. The limit allows 61
  // presses, about half a minute.
  for (int turn = 0; Step_MissionPlay::running() && !qd_LoadingBarHelper::NowLoading(); ++turn) {
    if (turn > 60) fail("the results never end");
    back();
    wait(500);
  }
  awaitHome();
}

int MissionRobot::state() { return kv_UserDB::MissionModel().DoingMissionState(); }
bool MissionRobot::isOver() { return state() == MissionStateType::Success || state() == MissionStateType::Fail; }
bool MissionRobot::isPlayed() {
  return Step_MissionPlay::running() && scene().GetSceneState() == Step_MissionPlay::STATE_PLAYING;
}

void MissionRobot::tapTowards(const kv_Vector3D& place) {
  constexpr double RIM = 100;  // the HUD's buttons are there
  // A place that can't be converted counts as (0, 0) and is tapped at the upper left rim, (100,
  // 100). The scale is applied before the clamp, because the view is measured in the window: 800
  // wide, it turns x = 900 into 700.
  const kv_Point point = scene().loadedWorld()->ConvLogicToScreen(place).value_or(kv_Point{});
  const kv_Rectangle view = client().GetViewPort();
  tapAt({std::clamp(point.x * scene().SceneScale(), RIM, view.width - RIM),
         std::clamp(point.y * scene().SceneScale(), RIM, view.height - RIM)});
}

Net_CoreEntity* MissionRobot::nearestEnemy() {
  const auto isEnemy = [](kv_CoreEntity& entity) {
    const auto* const monster = dynamic_cast<Net_Monster*>(&entity);
    return monster && monster->IsAlive() && player().CheckEnemy(*monster);
  };
  const auto distance = [](const auto& entity) { return (entity->CurPos() - player().CurPos()).length(); };
  const auto enemies = scene().EntityFactory()->Find_All(isEnemy);
  // With no enemies this gives the end, which becomes null below. Of two equally near, the first
  // one counts.
  const auto nearest = std::ranges::min_element(enemies, {}, distance);
  return nearest == enemies.end() ? nullptr : dynamic_cast<Net_CoreEntity*>(nearest->get());
}

void MissionRobot::playOn() {
  const kv_Vector3D belly{0, 20, 0};
  if (const Net_CoreEntity* const enemy = nearestEnemy()) {
    // An enemy already locked on isn't tapped again; the time just passes. The portal's turn comes
    // only when no living enemy is left.
    if (player().GetLockOnTarget() != enemy->ID()) tapTowards(enemy->CurPos() + belly);
  } else if (const kv_Portal* const portal = PortalManager::GetMultiPortal()) {
    tapTowards(portal->CurPos());
  }
  pass(500);
}

void MissionRobot::pass(int ms) {
  // Rounds up to whole frames: 120 ms takes three of them, 150 ms in all. The end of the mission
  // is asked before each frame, so none follows it.
  for (; ms > 0 && !isOver(); ms -= LONG_FRAME_MS) rig().step(LONG_FRAME_MS);
}

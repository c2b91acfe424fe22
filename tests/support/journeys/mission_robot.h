#pragma once

#include "game/actors/players/net_player.h"
#include "game/battle/step_mission_play.h"
#include "support/journeys/city_robot.h"

// A robot that plays missions, from the home town on:
//   MissionRobot robot;
//   robot.begin("forest_01");
//   while (!robot.isOver()) robot.playOn();
//   robot.goHome();
class MissionRobot : public CityRobot {
 public:
  explicit MissionRobot(const RigOptions& options = {});  // its server's clock runs, for the clear times

  static Step_MissionPlay& scene() { return *Step_MissionPlay::running(); }
  static Net_Player& player() { return *scene().player(); }
  static int idOf(std::string_view mission) { return MissionCID::names().value(mission); }

  // These sign in as the veteran unless the client runs.
  void leaveFor(std::string_view mission);          // asks for it in the town, and returns at once
  void enter(std::string_view mission);             // until it can be started
  void begin(std::string_view mission);             // until it is played
  void awaitBrief(Where where = Where::current());  // of one that has been asked for
  void confirmBrief();                              // the last step of that
  void win();                                       // at once: the server decides so
  void awaitHome();
  void goHome();        // asks for it, and awaits it
  void leaveResults();  // by the back key, through all pages and home

  static int state();  // a MissionStateType
  static bool isOver();
  static bool isPlayed();

  void tapTowards(const kv_Vector3D& place);  // on the map; at the window's rim when it is out of view
  static Net_CoreEntity* nearestEnemy();
  void playOn();      // taps as a beginner would: on the nearest enemy, else towards the open portal
  void pass(int ms);  // in long frames, until it is over

 private:
  static constexpr int LONG_FRAME_MS = 50;
};

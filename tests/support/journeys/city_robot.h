#pragma once

#include "support/journeys/town_robot.h"

class Metro_User;
class kv_CoreEntity;

// A robot for Lanternport, where players meet:
//   CityRobot robot;
//   robot.signIn("veteran");
//   robot.goToCity();
//   robot.awaitUser("neighbour");
class CityRobot : public TownRobot {
 public:
  using TownRobot::TownRobot;

  void goToCity(Where where = Where::current());  // from home; returns when the player stands there and input is free
  void goToUpperTown(Where where = Where::current());  // from the harbour
  void awaitSector(int sector, Where where = Where::current());

  static kv_Ref<Metro_User> userCalled(std::string_view name);  // another player in the same sector; null without one
  void awaitUser(std::string_view name, bool isThere = true, Where where = Where::current());
  void tapUser(std::string_view name);  // who stands in view

  // By taps on it, from wherever the player stands in either town.
  void visit(const kv_CoreEntity& place, int screen, Where where = Where::current());
  static const kv_CoreEntity& person(std::string_view name);  // an NPC who is here

  void walkTowards(const kv_Vector3D& place, Where where = Where::current());  // a step, in view
  void takePortal(std::string_view kind, const std::function<bool()>& hasArrived, Where where = Where::current());

  static kv_Point onScreen(const kv_Vector3D& onMap);

 private:
  void tapOnTheWay(kv_Point point, Where where);
};

#pragma once

#include "data/enums/screen_ids.h"
#include "data/records/content_id.h"
#include "game/fillers/figures/worldmap_spot.h"
#include "game/worldmap/worldmap_screen.h"
#include "support/robot/list_hand.h"
#include "support/robot/robot.h"
#include "ui/ui_mgr.h"

// What tests of the open world map share, as a base of their fixtures.
struct OnTheWorldmap {
  static Worldmap_UI& map() { return *kv_AwakeScreen<Worldmap_UI>(UIFileCID::Worldmap); }
  static bool isAtRest() { return !map().view().isCameraMoving(); }
  static UI_WorldmapSpot& spot(std::string_view name) { return *map().findSpot(WorldmapSpotCID::names().value(name)); }
  static kv_Point placeOf(std::string_view name) {
    const kv_Vector3D& at = spot(name).CurPos();
    return map().view().WorldPosToScreenPos({at.x, at.y});
  }
  static void tapSpot(Robot& robot, std::string_view name) {  // until its list shows
    robot.until(isAtRest);
    robot.tapAt(placeOf(name));
    robot.until([&] { return robot.sees(UIFileCID::WorldmapMissionList, "txt_spot_name"); });
    robot.wait(300);
  }
  static void choose(Robot& robot, std::string_view mission) {
    ListHand(robot, {UIFileCID::WorldmapMissionList, "list_mission"}).tap(std::string(mission));
    robot.until([&] { return robot.isOpen(UIFileCID::WorldmapMissionStart); });
    robot.wait(300);
  }
  // From the start popup to the choice of a helper, and on.
  static void setOut(Robot& robot) {
    robot.tap(UIFileCID::WorldmapMissionStart, "btn_start");
    robot.tap("Go");
    robot.until([&] { return robot.sees(UIFileCID::FriendSkill, "list_friends"); });
    robot.wait(300);
    robot.tap(UIFileCID::FriendSkill, "btn_confirm");
  }
};

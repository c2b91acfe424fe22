#pragma once

#include "game/menu/hud_item.h"
#include "game/menu/navi_node_ids.h"
#include "support/journeys/signing_robot.h"

// A robot that knows its way around the towns, where the journey of every feature begins:
//   TownRobot robot;
//   robot.open(UIFileCID::Reinforce);  // signs in as the veteran, then taps "Fellows" and "Train"
//   robot.tap(UIFileCID::Reinforce, "btn_ok");
// For another account, or one that the test changes first, call signIn itself:
//   robot.server.account("beginner").…;
//   robot.signIn("beginner");
class TownRobot : public SigningRobot {
 public:
  using SigningRobot::SigningRobot;

  // These sign in as the veteran unless the client runs, and return once the tap has had its effect.
  void open(int screen, Where where = Where::current());   // by the taps that lead there; fails unless it opens
  void tapNavi(int node, Where where = Where::current());  // a NaviNodeId; first those that lead to its bar
  void tapHud(int item, Where where = Where::current());   // a HudItemId
  void goToRoot(Where where = Where::current());           // of the town, by the back key and the world's bar
  void skipStory(Where where = Where::current());          // awaits its scene, and returns when that has left

  // A control of a navigation button in the bar that shows, or of a HUD item.
  static Target naviButton(int node, const std::string& path = "btn_navi", Where where = Where::current());
  static Target hudItem(int item, const std::string& path = "btn_control", Where where = Where::current());

  static bool seesStory();                                 // a scene, or an NPC who talks
  static int activeNode(int type = NaviNodeType::Button);  // its key, or 0
  static int hudSet();                                     // a HUDCID; None without one

 private:
  void arrive(Where where);
  void showBar(int bar, Where where);
  void settle(Where where);
};

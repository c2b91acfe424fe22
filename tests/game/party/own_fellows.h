/*
 * Drives a client's screens through a robot and names its fellows by digit, so the tests built on
 * it need no full UIDs. Opening a screen or pressing a control is followed by a 300 ms wait, so a
 * test looks at the result and not at the moment of the tap.
 */
#pragma once

#include "data/enums/screen_ids.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/picker_rows.h"
#include "support/robot/list_hand.h"
#include "ui/ui_mgr.h"

// The veteran's client, whose fellows are called by their last digit: 2 is Odile, 5 and 3 are Tamsins, 1 and 4 Brams.
struct OwnFellows : testing::Test {
  // Fellow 2 has the UID 0x10000002.
  static std::uint32_t uid(int fellow) { return 0x10000000 + std::uint32_t(fellow); }
  static const CFellowData* fellow(int fellow) { return kv_UserDB::FellowModel().GetFellowData(uid(fellow)); }

  kv_CoreLayerUI& open(UIFileCID id) {
    kv_CoreLayerUI* const screen = kv_UIMgr::INST->ckey_active(id);
    robot.wait(300);
    return *screen;
  }
  void press(const Target& target) {
    robot.tap(target);
    robot.wait(300);
  }
  void choose(kv_CoreLayerUI& picker, int fellow) {
    ListHand list(robot, {picker, "list_fellow"});
    // A negative row means the fellow is not listed; the assertion then leaves only choose(), and
    // the calling test runs on.
    const int row = pickerRowOf(list.control(), std::uint32_t(fellow));
    ASSERT_GE(row, 0) << fellow << " is not listed";
    list.tap(row);
    robot.wait(100);
  }

  OnlineRobot robot;
};

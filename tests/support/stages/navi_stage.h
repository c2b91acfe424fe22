#pragma once

#include <fmt/format.h>
#include <fmt/ranges.h>

#include "data/enums/screen_ids.h"
#include "game/menu/navi_handler.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/town_robot.h"
#include "ui/ui_mgr.h"

// A town that is nothing but its class, so that only the navigation acts.
template <class Town>
struct BareTown : Town {
  bool OnEntering() override { return true; }
  void OnBeforeRunning() override {}
  void OnLeaving() override {}
  void Update(double) override {}
  int OnKeyboardEventProc(kv_Keyboard&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
  int OnMouseEventProc(kv_Mouse&, kv_Touch&, kv_InputDevice&) override { return kv_ReturnCodeType::S_OK_BREAK; }
};

// The veteran at the root of a bare home town without buildings, where every screen is a plain one unless the test
// brings its own.
class NaviStage : public testing::Test {
 protected:
  static constexpr int FIRST_SCREEN = 9, LAST_SCREEN = 196;

  explicit NaviStage(std::vector<ScreenDef> own = {})
      : m_screens(withPlainOnes(std::move(own))), robot({.width = 568, .height = 320, .screens = m_screens}) {
    kv_HometownModel& town = kv_UserDB::HometownModel();
    std::vector<const CHometownBuildingData*> buildings;
    while (town.GetBuildingDataRefList(buildings), !buildings.empty()) {
      town.RemoveBuildingDataUID(buildings.front()->m_PropUID);
      buildings.clear();
    }
    enter<Step_Hometown>();
  }

  template <class Town>
  void enter() {
    navi().OnInactiveAll();
    robot.client().LeaveRunning();
    robot.client().EnterRunning(kv_Make<BareTown<Town>>(), true);
    navi().OnUI_Root(false);
  }

  static NaviHandler& navi() { return NaviHandler::INSTANCE(); }
  static bool isOpen(int screen) { return kv_UIMgr::INST->ckey_isActivated(screen); }

  static int build(std::string_view level) {  // gives the id of its row
    const int cid = BuildingLevelCID::names().value(level);
    kv_UserDB::HometownModel().AddBuildingData({std::uint32_t(100 + cid), cid});
    return cid;
  }

  // Open screens but for icons, minimap and chat box; the active side bar and button; the HUD set; the flags.
  static std::string state() {
    std::vector<int> open;
    for (int screen = FIRST_SCREEN; screen <= LAST_SCREEN; ++screen)
      if (isOpen(screen) && !std::ranges::count(OVERLAYS, screen)) open.push_back(screen);
    return fmt::format("[{}] {}/{} hud {}{}{}{}", fmt::join(open, " "),
                       TownRobot::activeNode(NaviNodeType::SideContainer), TownRobot::activeNode(), TownRobot::hudSet(),
                       navi().IsRoot() ? " root" : "", navi().IsOverlaped() ? " over" : "",
                       navi().IsWorld() ? " world" : "");
  }

 private:
  static constexpr int OVERLAYS[] = {38, 44, 63, 123, 144, 145};

  static std::vector<ScreenDef> withPlainOnes(std::vector<ScreenDef> rows) {
    for (int id = FIRST_SCREEN; id <= LAST_SCREEN; ++id)
      if (id != UIFileCID::PrepareLogin) rows.push_back({id, "None", UILayerGroup::NORMAL});
    return rows;
  }

  const std::vector<ScreenDef> m_screens;

 protected:
  OnlineRobot robot;
};

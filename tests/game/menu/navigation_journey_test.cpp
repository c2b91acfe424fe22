/*
 * Plays whole trips through the menu against a scripted server: from a locked building to its
 * feature and out of the game, between distant bars, and between town and city while the server
 * ignores or refuses requests. The checks compare the active node, the HUD set and what can be
 * seen. Each test is one long run in which a step starts where the last one ended, so the order
 * matters.
 */
#include "data/enums/screen_ids.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_handler.h"
#include "game/town/step_hometown.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/journeys/city_robot.h"
#include "support/robot/list_hand.h"
#include "ui/screens/layer_ui.h"

using namespace NaviNodeId;

namespace {

bool isAtRoot(TownRobot& robot) {
  // Waits first, so that a change still under way is not judged, and then asks for all signs
  // together: a root with the BACK button left over does not count.
  robot.wait(400);
  return NaviHandler::INSTANCE().IsRoot() && robot.hudSet() == HUDCID::HomeTown_Stage && robot.activeNode() == NONE &&
         robot.sees(robot.naviButton(HOME_BAG)) && !robot.sees(robot.hudItem(HudItemId::BACK));
}

// Only for a robot that has signed in, since the packet carries the UID of the client's own model.
// The level is changed in a copy of the account's user, and the call then waits until the client
// has taken it over.
void raiseLevel(TownRobot& robot, const std::string& account, int level) {
  CLoginUserData user = robot.server.account(account).m_User;
  user.m_UserBasicInfo.m_sLevel = level;
  robot.server.push(account,
                    CPacket_LEVEL_UP{.m_UserUID = kv_UserDB::UserStatusModel().UID(), .m_LoginUserData = user});
  robot.until([=] { return kv_UserDB::UserStatusModel().Level() == level; });
}

TEST(NavigationJourney, ABeginnerMeetsALockOutgrowsItAndFindsTheWayBack) {
  TownRobot robot;
  // Set before signing in, so that the client starts out below the level 2 that the hut asks for.
  robot.server.account("veteran").m_User.m_UserBasicInfo.m_sLevel = 1;
  robot.signIn();
  EXPECT_TRUE(isAtRoot(robot));
  robot.picture("the root");

  // Measured once, so both taps hit the same spot whatever the first one has opened.
  const kv_Rectangle button = robot.box(robot.hudItem(HudItemId::BUILDINGS));
  const auto tap = [&] { robot.tapAt({button.x + button.width / 2, button.y + button.height / 2}); };
  tap();
  EXPECT_TRUE(HudManager::INSTANCE().GetHUDItem(HudItemId::BUILDINGS)->HUDItemUI()->inputchildren)
      << "the second of a double click would go through to the town";
  // This tap must not shut the bar again, as the next one needs the lock inside it.
  tap();
  robot.tap(robot.naviButton(FISHING_HUT, "btn_lock"));
  robot.until([&] { return robot.sees("Reach level 2 first."); });
  robot.wait(300);
  robot.picture("locked");
  robot.tap("OK");

  raiseLevel(robot, "veteran", 2);
  robot.tapHud(HudItemId::BUILDINGS);
  // The bar is closed now, so tapNavi() begins without the bar that holds the hut.
  EXPECT_EQ(robot.activeNode(NaviNodeType::BottomContainer), NONE);
  robot.tapNavi(FISHING_HUT);
  robot.wait(400);
  robot.picture("a feature");
  // The hut is just the way in: the active node is a button behind it.
  EXPECT_EQ(robot.activeNode(), FISHING_TACKLE);
  EXPECT_EQ(robot.hudSet(), HUDCID::HomeTown_Content);
  EXPECT_TRUE(robot.sees(robot.naviButton(FISH_BOOK)));
  EXPECT_FALSE(robot.sees(robot.naviButton(HOME_BAG)) || robot.sees(robot.naviButton(FISHING_HUT)));

  robot.tapHud(HudItemId::BACK);
  EXPECT_TRUE(isAtRoot(robot));
  robot.tapNavi(HOME_BAG);
  EXPECT_EQ(robot.activeNode(), INVENTORY);
  robot.back();
  EXPECT_TRUE(isAtRoot(robot));

  // At the root there is nothing left to go back to, so this asks first, and its OK ends the
  // program with code 0.
  robot.back();
  robot.tap("OK");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

TEST(NavigationJourney, TapsLeadFromAnyBarToAnyOther) {
  // These screens have no layout file, so the test is about the way between them and not about
  // their contents.
  static constexpr ScreenDef PLAIN[] = {{UIFileCID::Reinforce, "None", UILayerGroup::BOTTOM},
                                        {UIFileCID::FellowGrind, "None", UILayerGroup::BOTTOM},
                                        {UIFileCID::FishBook, "None", UILayerGroup::BOTTOM},
                                        {UIFileCID::Worldmap, "None", UILayerGroup::BOTTOM},
                                        {UIFileCID::FriendMain, "None", UILayerGroup::BOTTOM}};
  TownRobot robot({.width = 568, .height = 320, .screens = PLAIN});
  // From the second on, each screen is opened out of the one before, without a return to the root.
  for (const UIFileCID screen :
       {UIFileCID::Reinforce, UIFileCID::FellowGrind, UIFileCID::FishBook, UIFileCID::Worldmap})
    robot.open(screen);
  robot.tapNavi(WORLD_BAG);
  EXPECT_EQ(robot.hudSet(), HUDCID::World_Content);
  robot.tapNavi(ACADEMY);  // in a popup of the buildings' bar
  EXPECT_EQ(robot.activeNode(), BREAKTHROUGH);
  robot.open(UIFileCID::FriendMain);
  EXPECT_EQ(robot.hudSet(), HUDCID::HomeTown_Popup);
}

TEST(NavigationJourney, WhoeverIsNotLetIntoAnotherPlaceMayAskAgain) {
  CityRobot robot({.width = 568, .height = 320});
  robot.signIn();
  // Without an answer, the client has to give up by itself; the limit of 40000 below leaves it
  // time for that.
  robot.server.next<CPacket_GOTO_METROPOLIS_REQ>().ignore();
  robot.tap(robot.naviButton(HOME_TO_CITY));
  robot.until([&] { return robot.sees("OK"); }, 40000);
  robot.tap("OK");
  // After the silence the same button must ask again, first into a refusal and then, in
  // goToCity(), with success.
  robot.server.next<CPacket_GOTO_METROPOLIS_REQ>().refuse<CPacket_GOTO_METROPOLIS_RES>(-77);
  robot.tap(robot.naviButton(HOME_TO_CITY));
  robot.until([&] { return robot.sees("Error Code : #-77"); });
  robot.tap("OK");
  robot.goToCity();

  robot.server.next<CPacket_GOTO_HOMETOWN_REQ>().refuse<CPacket_GOTO_HOMETOWN_RES>(-77);
  // From the city the map first needs the way home, which is refused here. The wish must end with
  // the refusal: coming home later by the portal may not open the map.
  NaviHandler::INSTANCE().OnUI_WorldMap();
  robot.until([&] { return robot.sees("Error Code : #-77"); });
  robot.tap("OK");
  robot.goToUpperTown();
  const auto isHome = [] { return Step_Hometown::running() != nullptr; };
  // Retiring gets no answer, yet the robot still arrives home, where a message is left to close.
  robot.server.next<CPacket_MISSION_RETIRE_REQ>().ignore();
  robot.takePortal("road_home", isHome);
  robot.awaitArrival();
  EXPECT_FALSE(robot.isOpen(UIFileCID::Worldmap)) << "it was asked for long ago";
  robot.tap("OK");

  robot.goToCity();
  robot.goToUpperTown();
  // The same way once more, now with a refusal, whose code must be shown.
  robot.server.next<CPacket_MISSION_RETIRE_REQ>().refuse<CPacket_MISSION_RETIRE_RES>(-77);
  robot.takePortal("road_home", isHome);
  robot.until([&] { return robot.sees("Error Code : #-77"); });
}

}  // namespace

/*
 * Plays one long session in the town through the screen, as a player would: a yard is built, a
 * bench is set down, the town gains a level, and a second login must show the same belongings. The
 * steps build on each other and can't be reordered. Most of them wait for a visible result before
 * the next tap, since the answers come from the server with a delay.
 */
#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "protocol/messages/hometown_messages.h"
#include "support/journeys/home_view.h"
#include "support/journeys/town_robot.h"
#include "support/robot/list_hand.h"
#include "support/sample_items.h"
#include "ui/lists/list_control.h"

namespace {

using namespace HomeView;
using Id = UIFileCID;

constexpr kv_Vector3D FREE{800, 930, 0}, ALSO_FREE{1000, 940, 0};

// All that the player has in the town.
std::string belongings() {
  std::vector<const CHometownBuildingData*> buildings;
  std::vector<const CHometownAdornmentData*> decorations;
  kv_UserDB::HometownModel().GetBuildingDataRefList(buildings);
  kv_UserDB::HometownModel().GetAdormentDataRefList(decorations);
  // The lists are written in the order in which the model gives them, so a changed order after the
  // login would count as a difference too.
  std::string text = fmt::format("level {}", kv_UserDB::HometownModel().Level());
  for (const auto* it : buildings) text += fmt::format(" {}:{}", it->m_PropUID, int(it->m_BuildingLevelCID));
  for (const auto* it : decorations)
    text += fmt::format(" {}:{} at {},{}", it->m_PropUID, int(it->m_PropCID), it->m_vPos.x, it->m_vPos.y);
  return text;
}

TEST(BuildingJourney, AYardAndABenchAreStillThereAfterANewLogin) {
  constexpr int YARD = 3;  // in the list
  TownRobot robot;
  Account& account = robot.server.account("veteran");
  // The yard must not stand yet, or it could not be built below.
  std::erase_if(account.m_vecBuilding, [](auto& building) {
    return building.m_BuildingLevelCID == BuildingLevelCID::names().value("itemupgrade_1");
  });
  account.m_vecStack.push_back({itemNamed("bench"), 90, 9});
  // The benches stand in a row: uid 1002 gives 100200 - 99900 = 300, then come 400 and 500. They
  // fill the town so far that one more placement is the last that fits.
  for (const std::uint32_t uid : {1002, 1003, 1004})
    account.m_vecDecoration.push_back({uid, {PropCID::names().value("bench")}, {100. * uid - 99900, 300}});
  robot.signIn();

  const auto leave = [&] {
    robot.tapHud(HudItemId::BACK);
    robot.until([&] { return robot.sees(TownRobot::hudItem(HudItemId::BUILD)); });
  };
  robot.tapHud(HudItemId::BUILD);
  ListHand(robot, {Id::HometownBuildList, "list_building"}).tap(YARD);
  robot.tap("Build");
  robot.until([&] { return preview() && !robot.sees("Not now"); });
  // Serves the refused and the accepted try alike. The waits leave time for an answer, so that a
  // preview still there afterwards really was refused.
  const auto confirm = [&] {
    robot.tap(Id::HometownBuildSelect, "btn_move");
    robot.tap("OK");
    robot.server.settle();
    robot.wait(400);
  };
  dragPreview(robot, building("alchemy_1")->CurPos(), 20);
  robot.picture("on the kitchen");
  confirm();
  EXPECT_TRUE(preview() && isRed(*preview()));
  dragPreview(robot, FREE, 20);
  confirm();
  robot.until([] { return building("itemupgrade_1") != nullptr; });
  robot.picture("the yard stands");
  leave();
  robot.open(Id::ItemUpgrade);
  leave();

  robot.open(Id::HometownDecoPlacement);
  ListHand decorations(robot, {Id::HometownDecoPlacement, "list_building"});
  decorations.tap(0);
  robot.until([] { return preview() != nullptr; });
  dragPreview(robot, ALSO_FREE);
  robot.tap(Id::HometownBuildSelect, "btn_move");
  robot.until([&] { return robot.text(Id::HometownDecoPlacement, "label_getdecoNumber") == "5"; });
  // The count has reached 5, so the same entry now brings a message instead of a preview.
  decorations.tap(0);
  robot.until([&] { return robot.sees("No more room"); });
  robot.wait(400);
  robot.picture("no more room");
  robot.tap("OK");
  EXPECT_FALSE(preview());
  robot.wait(400);
  robot.picture("nothing is chosen");
  EXPECT_EQ(decorations.control().GetItemRenderer(0)->LocalColor(), kv_ColorMatrix());

  // The notice informs the running client, while the account is what the second login reads.
  // Without this line the levels would differ at the end.
  account.m_Town.m_sLevel = 2;
  robot.server.push("veteran", CPacket_HOMETOWN_LEVELUP_NOTIFY{2});
  robot.until([&] { return robot.isOpen(Id::HomeTownLevelUp); });
  robot.wait(500);
  robot.picture("a new level");
  robot.tap(Id::HomeTownLevelUp, "Button");
  robot.until([&] { return !robot.sees(Id::HomeTownLevelUp, "Button"); });
  EXPECT_EQ(robot.text(Id::HometownDecoPlacement, "label_decoMax"), "10");
  leave();

  // Taken before the session ends, as the new login fills the models again.
  const std::string before = belongings();
  robot.end();
  robot.signIn();
  EXPECT_EQ(belongings(), before);
  robot.picture("the next day");
}

}  // namespace

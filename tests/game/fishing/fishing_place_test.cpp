/*
 * Drives the popup that offers a fishing place: which fish it shows, when its start button lets
 * the angler begin, and how it comes back after a look into the fish book. The fixture opens it
 * through popup() and open(), reads the six reward icons as one string with slots(), and counts in
 * starts how often the start callback has run. Its tests push server packets straight to the
 * client, while the journey at the end walks from the map to the book and back.
 */
#include "data/tables/world/fishing_tables.h"
#include "game/fillers/fishing_gear.h"
#include "game/items/equip_request.h"
#include "game/worldmap/fishing_confirm_screen.h"
#include "game/worldmap/fishing_places.h"
#include "player/status_model.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/messages/item_messages.h"
#include "support/journeys/on_the_worldmap.h"
#include "support/journeys/town_robot.h"
#include "support/stages/item_stage.h"

namespace {

using Id = UIFileCID;

// This uid ties the rod together: the account's gear, the item notify, requestEquip and
// setSharpness all mean the same rod by it.
constexpr std::uint32_t CANE = 301;

int placeNamed(const char* name) { return FishingPlaceCID::names().value(name); }
int fishNamed(const char* name) { return FishCID::names().value(name); }

struct FishingPlace : testing::Test {
  FishingConfirm_UI& popup() {
    // The screen is awaited before it is looked up, because the result is dereferenced at once.
    // Calling this again while the popup is open is fine: open() does so to change the place.
    kv_UIMgr::INST->ckey_active(Id::FishingConfirm);
    robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
    return *kv_OpenScreen<FishingConfirm_UI>(Id::FishingConfirm);
  }
  void open(int place) {
    popup().SetFishingInfo(place, 0, nullptr, [this] { ++starts; });
    robot.wait(300);
  }
  // A letter a slot: a fish, a caught one, a boss, or nothing.
  std::string slots() {
    std::string all;
    for (const char number : std::string("012345")) {
      const std::string id = std::string("itemicon_reward_") + number;
      const auto& icon = dynamic_cast<kv_ItemIcon&>(robot.control({Id::FishingConfirm, id}));
      const bool isBoss = robot.sees(Id::FishingConfirm, std::string("label_reward_") + number + "_boss");
      // The order of the questions matters: an empty icon comes first and a boss before a caught
      // fish, so a caught boss would read as b. A caught fish is told from the others by a colour
      // factor of exactly 1.
      all += icon.index() == 0 ? '-' : isBoss ? 'b' : icon.LocalColor().MR() == 1 ? 'c' : 'f';
    }
    return all;
  }
  std::string text(const char* id) { return robot.text(Id::FishingConfirm, id); }
  void tap(const char* id) {
    robot.tap(Id::FishingConfirm, id);
    robot.wait(500);
  }

  ItemStage robot;
  int starts = 0;
};

TEST_F(FishingPlace, TellsWhatBitesAndForgetsItForAnother) {
  // Told before the popup opens. The perch is second in the pond, hence the c in fcfffb.
  robot.push(CPacket_FISHING_UPDATE_FISH_NOTIFY{{fishNamed("pond_perch"), 160, 3}});
  open(placeNamed("mill_pond"));
  robot.picture("pond");
  EXPECT_EQ(slots(), "fcfffb");
  EXPECT_EQ(text("txt_mission_name"), "The mill pond");
  tap("itemicon_reward_5");
  EXPECT_TRUE(robot.sees("Old Whiskers"));
  robot.back();
  robot.wait(500);

  // Three fish against the six of the pond: the last three icons must become empty, the boss mark
  // must leave the last one, and the second must lose its c.
  open(placeNamed("far_bank"));
  EXPECT_EQ(slots(), "ffb---");
  // No fish are known for 999. Icons and name are joined below, so six dashes and nothing more
  // also show that the name is empty.
  open(999);
  EXPECT_EQ(slots() + text("txt_mission_name"), "------");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::FishingConfirm); });

  // SetFishingPauseInfo takes no place, so the current one has to be in the helper first.
  kv_FishingHelper::SetNowFishingPlaceInfo(*kv_DataFactory::FishingPlaceInfo().Get(placeNamed("mill_pond")));
  popup().SetFishingPauseInfo();
  robot.wait(500);
  robot.picture("pause");
  EXPECT_EQ(slots(), "fcfffb");
  EXPECT_FALSE(robot.sees(Id::FishingConfirm, "btn_fish_list"));
  // Reading the log empties it, so the search below finds what the stop button has sent, once
  // settle() has let it arrive.
  robot.server.log();
  tap("btn_stop_fishing");
  robot.server.settle();
  EXPECT_NE(robot.server.log().find("GOTO_HOMETOWN_REQ"), std::string::npos);
}

TEST_F(FishingPlace, BeginsWithARodThatIsSharpAndALure) {
  const std::string lacks = "You need a rod in your hand and a lure to go with it. Ilse sells both.";
  const std::string isBlunt = "Your rod has lost its spring. Have it mended?";
  open(placeNamed("mill_pond"));
  const auto expectRefusal = [&](const std::string& why, const char* answer) {
    tap("btn_start");
    EXPECT_TRUE(robot.sees(why));
    robot.tap(answer);
    robot.wait(500);
    EXPECT_TRUE(robot.isOpen(Id::FishingConfirm));
  };
  // A lure without a rod is refused with the same words as a rod without a lure further down.
  robot.push(CPacket_FISHING_CHANGE_LURE_RES{0, FishingLureCID::names().value("fat_worm")});
  expectRefusal(lacks, "Close");

  robot.account().m_vecGear.push_back({itemNamed("cane_rod"), CANE, 1, 50});
  robot.push(CPacket_UPDATE_ITEM_W_NOTIFY{.m_ItemDataVec = {{itemNamed("cane_rod"), CANE, 1, 50}}});
  requestEquip(CANE);
  robot.until([] { return wornRod(); });
  robot.push(CPacket_FISHING_CHANGE_LURE_RES{0, FishingLureCID::names().value("rubber_frog")});  // there is none
  expectRefusal(lacks, "Close");
  robot.push(CPacket_FISHING_CHANGE_LURE_RES{0, FishingLureCID::names().value("fat_worm")});
  setSharpness(CANE, 0);
  expectRefusal(isBlunt, "Later");
  robot.picture("ready");

  // A sharpness of 1 is enough where 0 was refused. The count is still 0 after three refusals, so
  // the 1 below belongs to this tap.
  setSharpness(CANE, 1);
  EXPECT_EQ(starts, 0);
  tap("btn_start");
  EXPECT_EQ(starts, 1);
  EXPECT_FALSE(robot.isOpen(Id::FishingConfirm));
}

// The choice of the place outlives a look into the book.
TEST(FishingPlaceJourney, FromTheMapToTheBookAndBack) {
  TownRobot robot;
  const auto openMap = [&] {
    robot.open(Id::Worldmap);
    robot.until(OnTheWorldmap::isAtRest);
  };
  openMap();
  OnTheWorldmap::tapSpot(robot, "mill");
  robot.tap(Id::WorldmapMissionList, "btn_fish");
  robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
  robot.wait(500);
  robot.picture("place");
  robot.tap(Id::FishingConfirm, "btn_fish_list");
  robot.until([&] { return robot.isOpen(Id::FishBook); });
  robot.wait(1000);
  robot.picture("book");
  robot.back();
  robot.until([&] { return !robot.isOpen(Id::FishBook); });
  robot.wait(1000);
  // No spot is tapped this time: the popup has to come up by itself over the map.
  openMap();
  robot.until([&] { return robot.isOpen(Id::FishingConfirm); });
  robot.wait(500);
  EXPECT_EQ(robot.text(Id::FishingConfirm, "txt_mission_name"), "The mill pond");
  robot.picture("place_again");
}

}  // namespace

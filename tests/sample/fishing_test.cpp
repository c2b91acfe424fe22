/*
 * Plays the fishing requests against a running sample server as the player bob: choose a lure,
 * arrive at a pond, cast, pull, and ask for records. The fixture replaces the random source and
 * puts a rod into bob's gear, so the fish that bites and its size are known beforehand. A cast
 * leaves a fish on the hook and the next pull settles it, so the tests compare the answers with
 * the message log and with the account itself. Reading the log also empties it, which is why some
 * tests read it just to start afresh.
 */
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/belongings.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_items.h"

namespace {

using Cast = CPacket_FISHING_CASTING_REQ;

FishCID fishNamed(std::string_view key) { return FishCID::names().value(key); }

struct ServedFishing : testing::Test {
  void SetUp() override {
    // The rod goes in last, so the tests can reach it as m_vecGear.back().
    account().m_vecGear.push_back({itemNamed("cane_rod"), ROD, 0, 50});
    dice = 0;
    // The lambda reads the static dice at each call, so a test changes the next draw by assigning
    // to it. Being static, the value outlives a test and has to be reset above.
    platform::setRandom([] { return dice; });
    // A cast needs both a chosen lure and a pond; it is refused with NO_SUCH_LURE or POND_CLOSED
    // otherwise.
    EXPECT_EQ(change("fat_worm"), 0);
    EXPECT_EQ(arrive("mill_pond"), 0);
    server.log();
  }
  void TearDown() override { platform::setRandom({}); }

  Account& account() { return server.account("bob"); }
  CUserData& user() { return account().m_User.m_UserBasicInfo; }
  int change(std::string_view lure) {
    const CPacket_FISHING_CHANGE_LURE_REQ request{itemNamed(lure)};
    return bob.ask<CPacket_FISHING_CHANGE_LURE_RES>(request).m_sErrorCode;
  }
  int arrive(std::string_view place) {
    const CPacket_FISHING_PLACE_CHECK_REQUIRE_REQ request{FishingPlaceCID::names().value(place)};
    return bob.ask<CPacket_FISHING_PLACE_CHECK_REQUIRE_RES>(request).m_sErrorCode;
  }
  auto cast(int result = Cast::GOOD) { return bob.ask<CPacket_FISHING_CASTING_RES>(Cast{result, 3}); }
  auto pull(bool isCaught = true) {
    return bob.ask<CPacket_FISHING_CATCH_FISH_RES>(CPacket_FISHING_CATCH_FISH_REQ{isCaught});
  }
  auto best(FishCID fish) {
    return bob.ask<CPacket_FISHING_FISH_BEST_RECORD_INFO_RES>(CPacket_FISHING_FISH_BEST_RECORD_INFO_REQ{fish});
  }

  static constexpr std::uint32_t ROD = 105;
  static inline double dice = 0;
  SampleServer server;
  Peer bob{server, "bob", "veteran"};
};

TEST_F(ServedFishing, ACatchIsDrawnPulledOutAndRemembered) {
  const auto bite = cast();
  EXPECT_EQ(server.log(), "FISHING_CASTING_REQ UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_W_NOTIFY FISHING_CASTING_RES ");
  EXPECT_EQ(bite.m_FishCID, fishNamed("silver_dace"));
  EXPECT_EQ(bite.m_nFishSize, 80);
  EXPECT_EQ(held(account(), itemNamed("fat_worm")), 4);
  EXPECT_EQ(account().m_vecGear.back().m_nsharpness, 49);
  // This notice was sent before the casting answer. The peer has kept it, so it can still be read
  // here.
  EXPECT_EQ(bob.await<CPacket_UPDATE_ITEM_W_NOTIFY>().m_ItemDataVec.at(0).m_nstack, 0) << "the rod stays in hand";

  const auto landed = pull();
  EXPECT_EQ(server.log(),
            "FISHING_CATCH_FISH_REQ UPDATE_ITEM_S_NOTIFY FISHING_UPDATE_FISH_NOTIFY UPDATE_STATUS "
            "FISHING_CATCH_FISH_RES ");
  EXPECT_EQ(landed.m_FishCID, fishNamed("silver_dace"));
  EXPECT_EQ(landed.m_nFishSize, 80);
  // Experience is a tenth of the size: 80 gives 8, which takes the total from 70 to 78. The 2100
  // further down gives 210.
  EXPECT_EQ(landed.m_nFishingExp, 8);
  EXPECT_EQ(user().m_nFishingExp, 78);
  EXPECT_EQ(held(account(), itemNamed("silver_dace")), 1);
  EXPECT_EQ(pull().m_sErrorCode, NOTHING_HOOKED) << "it is pulled out once";

  dice = 0.9999;
  server.log();
  EXPECT_EQ(cast(Cast::PERFECT).m_nFishSize, 2100);
  // The fish bites before the restart and is landed after it, so what hangs on the hook must be
  // part of the saved world. The old connection belongs to the stopped server, hence the second
  // peer.
  server.restart();
  Peer again(server, "bob");
  EXPECT_EQ(again.ask<CPacket_FISHING_CATCH_FISH_RES>(CPacket_FISHING_CATCH_FISH_REQ{true}).m_nFishingExp, 210);
  again.await<CPacket_LEVEL_UP>();
  EXPECT_EQ(user().m_sFishingLevel, 4);
  const auto catches = again.ask<CPacket_FISHING_INFO_RES>(CPacket_FISHING_INFO_REQ{}).m_FishDataVec;
  // One kind was known at the start; the two catches are added behind it in the order they were
  // landed.
  ASSERT_EQ(catches.size(), 3u);
  EXPECT_EQ(catches[2].m_FishCID, fishNamed("old_whiskers"));
}

TEST_F(ServedFishing, AMissAndALostFishCostALureAndNothingMore) {
  EXPECT_EQ(cast(Cast::MISS).m_FishCID, 0);
  EXPECT_EQ(pull().m_sErrorCode, NOTHING_HOOKED);
  EXPECT_NE(cast().m_FishCID, 0);
  server.log();
  const auto lost = pull(false);
  EXPECT_EQ(server.log(), "FISHING_CATCH_FISH_REQ FISHING_CATCH_FISH_RES ");
  EXPECT_EQ(lost.m_sErrorCode, 0);
  EXPECT_EQ(lost.m_FishCID, 0);
  // Letting the fish go empties the hook just as landing it does.
  EXPECT_EQ(pull().m_sErrorCode, NOTHING_HOOKED);
  // Five lures less two casts leave three, so the miss has cost one too.
  EXPECT_EQ(held(account(), itemNamed("fat_worm")), 3);
  EXPECT_EQ(user().m_nFishingExp, 70);
}

TEST_F(ServedFishing, ARefusalChangesNothing) {
  const struct {
    const char* why;
    int code;
    std::function<void()> spoil;
  } cases[] = {
      {"no rod", NO_SHARP_ROD, [&] { account().m_vecGear.back().m_nstack = 1; }},
      {"a blunt rod", NO_SHARP_ROD, [&] { account().m_vecGear.back().m_nsharpness = 0; }},
      {"no lure chosen", NO_SUCH_LURE, [&] { user().m_nFishingLureCID = 0; }},
      {"none left", NO_SUCH_LURE, [&] { account().m_vecStack.pop_back(); }},
      {"no room", WAREHOUSE_FULL, [&] { account().m_User.m_StatusInfo.m_sMaxItemSlotCount = 5; }},
      {"not by the water", POND_CLOSED, [&] { bob.ask<CPacket_GOTO_HOMETOWN_RES>(CPacket_GOTO_HOMETOWN_REQ{}); }},
  };
  // Each case starts from this copy; otherwise the damage of one would still be there in the next
  // and could be the reason for its refusal.
  const Account start = account();
  for (const auto& [why, code, spoil] : cases) {
    SCOPED_TRACE(why);
    account() = start;
    spoil();
    // Taken after the spoiling, so the comparison shows what the refused cast did and not what the
    // case itself changed.
    const std::string before = worldText(server->world());
    EXPECT_EQ(cast().m_sErrorCode, code);
    EXPECT_EQ(worldText(server->world()), before);
  }
  account() = start;
  EXPECT_EQ(change("cork_popper"), NO_SUCH_LURE);
  EXPECT_EQ(change("wolf_fang"), NO_SUCH_LURE);
  EXPECT_EQ(arrive("no such place"), POND_CLOSED);
  // The pond that SetUp could reach is closed to a player of level 1.
  user().m_sLevel = 1;
  EXPECT_EQ(arrive("mill_pond"), POND_CLOSED);
}

TEST_F(ServedFishing, TheBestCatchIsThatOfAllPlayers) {
  const FishCID perch = fishNamed("pond_perch");
  EXPECT_EQ(best(perch).m_wstrBestRecordUserName, "bob");
  EXPECT_EQ(best(fishNamed("mud_eel")).m_wstrBestRecordUserName, "");
  // Fenn never logs in: records are looked up among the accounts, not among the connected players.
  server.add("Fenn", "veteran").m_vecFish = {{perch, 310, 1}};
  EXPECT_EQ(best(perch).m_wstrBestRecordUserName, "Fenn");
  EXPECT_EQ(best(perch).m_nBestFishSize, 310);
  EXPECT_EQ(best(-7).m_nBestFishSize, 0);
}

}  // namespace

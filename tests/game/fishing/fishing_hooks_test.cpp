/*
 * Pushes fishing answers at a client and checks what reaches the models, when the best record is
 * asked for and how a refusal is told. The first two tests look at the models and the server's log
 * through a robot that is online. The last signs in to the town, since the refusal shows there on
 * the screen.
 */
#include "data/enums/screen_ids.h"
#include "game/town/step_hometown.h"
#include "game/worldmap/fishing_places.h"
#include "player/pastimes/fishing_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/fishing_messages.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/town_robot.h"

namespace {

constexpr int REFUSED = -29970;

struct FishingAnswers : testing::Test {
  OnlineRobot robot;
  const int dace = FishCID::names().value("silver_dace"), worm = FishingLureCID::names().value("fat_worm");
};

TEST_F(FishingAnswers, FillTheModelsUnlessTheyAreErrors) {
  const kv_FishingModel& fishing = kv_UserDB::FishingModel();
  const int lureBefore = kv_UserDB::UserStatusModel().FishingLureCID();
  // A lure equal to the worm would make the later check pass without the answer having done its
  // work.
  ASSERT_NE(lureBefore, worm);
  // The refused answers go first, while the models are still as they began; after the accepted
  // ones, a refusal wrongly taken would leave the same values and not show.
  for (const int code : {REFUSED, 0}) {
    CPacket_FISHING_INFO_RES catches{code};
    catches.m_FishDataVec.push_back({dace, 150, 2});
    robot.push(catches);
    robot.push(CPacket_FISHING_FISH_BEST_RECORD_INFO_RES{code, dace, "Odile", 179});
    robot.push(CPacket_FISHING_CHANGE_LURE_RES{code, worm});
    const bool isTaken = code == 0;
    EXPECT_EQ(fishing.GetFishCatchCount(), isTaken ? 2 : 0);
    EXPECT_EQ(fishing.GetFishRecordName(dace), isTaken ? "Odile" : "");
    EXPECT_EQ(kv_UserDB::UserStatusModel().FishingLureCID(), isTaken ? worm : lureBefore);
  }
  robot.push(CPacket_FISHING_UPDATE_FISH_NOTIFY{{dace, 160, 3}});
  // The notice carries the new total: the count goes from 2 to 3, not to 5.
  EXPECT_EQ(fishing.GetFishCatchCount(), 3);

  // Nobody fishes.
  robot.push(CPacket_FISHING_CASTING_RES{0, dace, 150});
  robot.push(CPacket_FISHING_CATCH_FISH_RES{0, dace, 150, 5});
}

TEST_F(FishingAnswers, OnlyAnAnswerEndsTheQuestionsForABestCatch) {
  // The server is told to leave the next request unanswered, and the first log() call clears out
  // earlier lines, so the search finds just this question.
  const auto asks = [&] {
    robot.server.next<CPacket_FISHING_FISH_BEST_RECORD_INFO_REQ>().ignore();
    robot.server.log();
    kv_FishingHelper::SyncBestRecord(dace);
    robot.server.settle();
    return robot.server.log().find("BEST_RECORD_INFO_REQ") != std::string::npos;
  };
  EXPECT_TRUE(asks());
  EXPECT_TRUE(asks());
  robot.push(CPacket_FISHING_FISH_BEST_RECORD_INFO_RES{0, dace, "Odile", 179});
  EXPECT_FALSE(asks());
}

TEST(FishingRefusal, IsToldInTheTown) {
  TownRobot robot;
  robot.signIn("veteran");
  robot.server.next<CPacket_FISHING_PLACE_CHECK_REQUIRE_REQ>().refuse<CPacket_FISHING_PLACE_CHECK_REQUIRE_RES>(REFUSED);
  ASSERT_TRUE(Step_Hometown::running()->OnStartFishing(FishingPlaceCID::names().value("mill_pond")));
  robot.until([&] { return robot.sees("You do not have enough coins."); });
  robot.back();
  robot.open(UIFileCID::FishingMain);
}

}  // namespace

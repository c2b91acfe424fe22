/*
 * Takes a veteran through missions, from the question whether one may be entered to the rewards of
 * a win. A run is opened, which costs energy, then started, which sets its date, and finished,
 * which pays. The second fixture adds a weak player and fixed random throws, so that the pay can
 * be compared number by number. Both change the account on the server directly to bring about a
 * state, and then look at answers, log and account together.
 */
#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/enums/world_types.h"
#include "data/tables/world/mission_tables.h"
#include "platform/clock.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/refusals.h"
#include "support/changed_row.h"
#include "support/peer.h"
#include "support/sample_missions.h"
#include "support/wire.h"

namespace {

struct ServedMissions : testing::Test {
  // Looked up at each call, so it also finds the right account after a restart.
  Account& account() { return *server->world().find("bob"); }
  int check(MissionCID mission) {
    return bob.ask<CPacket_CHECK_REQUIRE_MISSION_EX_RES>(CPacket_CHECK_REQUIRE_MISSION_EX_REQ{mission}).m_sErrorCode;
  }
  // The empty name means that no helper comes along.
  int open(MissionCID mission) {
    return bob.ask<CPacket_CREATE_MISSION_SINGLE_RES>(CPacket_CREATE_MISSION_SINGLE_REQ{mission, ""}).m_sErrorCode;
  }
  int start(MissionCID mission) {
    return bob.ask<CPacket_MISSION_START_RES>(CPacket_MISSION_START_REQ{mission}).m_sErrorCode;
  }

  SampleServer server;
  Peer bob{server, "bob", "veteran"};
  const MissionCID forest = missionNamed("forest_01"), bog = missionNamed("bog_01");
};

TEST_F(ServedMissions, WhatThePlayerMayNotEnterIsRefusedAndCostsNothing) {
  // Just enough for the forest, which costs 3, and too little for the bog.
  account().m_User.m_StatusInfo.m_sEnergy = 3;
  for (const auto& [mission, code] : {std::pair{MissionCID(9999), NO_SUCH_MISSION},
                                      {missionNamed("mill_01"), MISSION_CLOSED},
                                      {missionNamed("wolf_moon"), MISSION_CLOSED},
                                      {bog, TOO_LITTLE_ENERGY}}) {
    EXPECT_EQ(check(mission), code) << int(mission);
    EXPECT_EQ(open(mission), code) << int(mission);
    // The refused opening has left no run behind that could be started.
    EXPECT_EQ(start(mission), NO_OPEN_RUN) << int(mission);
  }
  EXPECT_EQ(check(forest), 0);
  // An event opens the mission that was closed above, with the player unchanged. INT_MAX keeps it
  // from running out.
  server->world().m_vecGameEvent.push_back({.m_sEventType = GameEventType::SINGLE_MISSION,
                                            .m_EventCID = missionNamed("wolf_moon"),
                                            .m_nExpiredDate = INT_MAX});
  EXPECT_EQ(check(missionNamed("wolf_moon")), 0);
}

TEST_F(ServedMissions, ARunCostsItsEnergyAndDropsTheOneBefore) {
  server.log();
  EXPECT_EQ(open(forest), 0);
  EXPECT_EQ(server.log(), "CREATE_MISSION_SINGLE_REQ UPDATE_STATUS CHANGE_ENERGY_RES CREATE_MISSION_SINGLE_RES ");
  EXPECT_EQ(bob.await<CPacket_UPDATE_STATUS>().m_nParam1, 24 - 3);
  // With no energy left, opening the same mission again still succeeds, because its run is paid
  // for and not yet started.
  account().m_User.m_StatusInfo.m_sEnergy = 0;
  EXPECT_EQ(open(forest), 0) << "whose answer was lost";
  EXPECT_EQ(account().m_User.m_StatusInfo.m_sEnergy, 0);
  account().m_User.m_StatusInfo.m_sEnergy = 24 - 3;
  EXPECT_EQ(start(forest), 0);
  EXPECT_NE(account().m_Run.m_nStartDate, 0);

  EXPECT_EQ(open(bog), 0);
  // The new run takes the place of the forest's and has not been started, so its date is 0 again.
  EXPECT_EQ(account().m_Run.m_nStartDate, 0);
  EXPECT_EQ(start(forest), NO_OPEN_RUN);
  EXPECT_EQ(server->sessionOf("bob")->place, Place::Mission);
  EXPECT_EQ(bob.ask<CPacket_GOTO_HOMETOWN_RES>(CPacket_GOTO_HOMETOWN_REQ{}).m_sErrorCode, 0);
  EXPECT_EQ(server->sessionOf("bob")->place, Place::HomeTown);
}

// --- Rewards ---

// At level 1, without fellows but a fresh one, and with nothing cleared. The lowest throws draw two wolf fangs each
// time.
struct ServedRewards : ServedMissions {
  // Runs after the server and Bob are ready, as they belong to the base.
  ServedRewards() {
    platform::setRandom([] { return 0.0; });
    CUserData& user = account().m_User.m_UserBasicInfo;
    user.m_sLevel = 1, user.m_nExp = 0;
    account().m_vecFormation = {{0x10000003, 1, 1}};  // Tamsin is fresh
    account().m_vecClearedMission.clear();
    bob.ask<CPacket_QUEST_INFO_RES>(CPacket_QUEST_INFO_REQ{});  // what is open by now
    bob.ask<CPacket_ACHIEVEMENT_INFO_RES>(CPacket_ACHIEVEMENT_INFO_REQ{});
  }
  // The random source is shared by the whole program, so it is put back for the tests that follow.
  ~ServedRewards() override { platform::setRandom(nullptr); }
  // Moves the start into the past instead of waiting. The log is emptied right before the finish,
  // so the caller can read from it what the win alone has sent.
  CPacket_FINISH_MISSION_SINGLE_RES win(MissionCID mission, int seconds = 100, int loadingMs = 0) {
    EXPECT_EQ(open(mission) + start(mission), 0);
    account().m_Run.m_nStartDate -= seconds;
    server.settle(), server.log();
    return finish(mission, loadingMs);
  }
  // For runs that were opened in another way, or not at all. The loading time is sent in
  // milliseconds, whatever the field is called.
  CPacket_FINISH_MISSION_SINGLE_RES finish(MissionCID mission, int loadingMs = 0) {
    return bob.ask<CPacket_FINISH_MISSION_SINGLE_RES>(
        CPacket_FINISH_MISSION_SINGLE_REQ{.m_Mission = mission, .m_nCorrectTimeSec = loadingMs});
  }
  auto buy(int group) {
    return bob.ask<CPacket_MISSION_REWARD_UNLOCK_SLOT_RES>(CPacket_MISSION_REWARD_UNLOCK_SLOT_REQ{group});
  }
  // Counts the first stack of the item, or 0 if there is none.
  int held(std::string_view item) {
    const auto* const stack = kv_FirstWith(account().m_vecStack, &CItemSData::m_cid, ItemCID::names().value(item));
    return stack ? stack->m_nstack : 0;
  }
};

TEST_F(ServedRewards, AWinPaysInOrderAndOnce) {
  EXPECT_EQ(finish(forest).m_sErrorCode, NO_OPEN_RUN);
  EXPECT_EQ(open(forest), 0);
  EXPECT_EQ(finish(forest).m_sErrorCode, NO_OPEN_RUN);  // the player still reads the brief
  // The values are in ten-thousandths: 120 * 5000 / 10000 gives the bonus of 60 brem, and 120 *
  // 500 / 10000 the bonus of 6 experience.
  account().m_vecBuff = {{1, 5000}, {2, 500}};

  const auto answer = win(forest);
  EXPECT_EQ(server.log(),
            "FINISH_MISSION_SINGLE_REQ UPDATE_STATUS UPDATE_STATUS UPDATE_STATUS LEVEL_UP UPDATE_ITEM_S_NOTIFY "
            "UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_S_NOTIFY FELLOW_REWARD_NOTIFY "
            "UPDATE_ITEM_W_NOTIFY ACHIEVEMENT_UPDATE_NOTIFY ACHIEVEMENT_UPDATE_NOTIFY FINISH_MISSION_SINGLE_RES ");
  const CMissionRewardData& pay = answer.m_RewardInfo;
  EXPECT_EQ((std::array{pay.m_nBrem, pay.m_nBonusBrem, pay.m_nExp, pay.m_nBonusExp}), (std::array{120, 60, 120, 6}));
  EXPECT_EQ(account().m_User.m_StatusInfo.m_nBrem, 5000 + 180);
  const CLoginUserData told = bob.await<CPacket_LEVEL_UP>().m_LoginUserData;
  EXPECT_EQ(told.m_UserBasicInfo.m_sLevel, 2);
  // She started from 0, so this is 120 + 6. The fellow below gets the same.
  EXPECT_EQ(told.m_UserBasicInfo.m_nExp, 126);
  const CFellowRewardData tamsin = bob.await<CPacket_FELLOW_REWARD_NOTIFY>().m_FellowRewardDataVec[0];
  EXPECT_EQ((std::array{tamsin.m_nLevel, tamsin.m_nExp}), (std::array{2, 126}));
  // Four draws of two fangs each are added to the 12 she had.
  EXPECT_EQ(held("wolf_fang"), 12 + 4 * 2);
  EXPECT_EQ(account().m_vecGear.at(0).m_nsharpness, 79);   // the sword in her hand
  EXPECT_EQ(account().m_vecGear.at(2).m_nsharpness, 200);  // and the one in her bag
  EXPECT_TRUE(account().m_vecClearedMission[0].m_bbTakeRewardGoods1);

  // The connection was lost before the answer: it is the same, also from the file.
  server.restart();
  Peer again(server, "bob");
  server.log();
  // The run is over, but the question is answered again from what was kept. No other message is
  // sent, so nothing is paid twice, and the bytes are those of the first answer.
  const auto second = again.ask<CPacket_FINISH_MISSION_SINGLE_RES>(CPacket_FINISH_MISSION_SINGLE_REQ{forest});
  EXPECT_EQ(server.log(), "FINISH_MISSION_SINGLE_REQ FINISH_MISSION_SINGLE_RES ");
  EXPECT_EQ(framesOf(second), framesOf(answer));
}

TEST_F(ServedRewards, TheGradeFollowsTheTimeWithoutLoading) {
  // The limits belong to the better grade: 90 seconds give 3 and 91 give 2. With 92 seconds and
  // 2500 ms of loading 89.5 remain, which is a 3 again. Loading longer than the run counts as a
  // time of 0, not a negative one.
  for (const auto& [seconds, loadingMs, grade] :
       {std::tuple{90, 0, 3}, {91, 0, 2}, {92, 2500, 3}, {240, 0, 1}, {241, 0, 0}, {5, 9000, 3}}) {
    // Filled up each time, since the six runs would otherwise use up the energy.
    account().m_User.m_StatusInfo.m_sEnergy = 10;
    const auto answer = win(forest, seconds, loadingMs);
    EXPECT_EQ(answer.m_RewardInfo.m_sTimeAttackRank, grade) << seconds;
    EXPECT_EQ(answer.m_nClearTimeSec, std::max(seconds * 1000 - loadingMs, 0) / 1000);
    EXPECT_EQ(answer.m_RewardSlotInfoVec[4].m_sValue, grade) << "whetstones, and an empty place for none";
    EXPECT_EQ(answer.m_RewardSlotInfoVec.size(), 7u);
  }
}

TEST_F(ServedRewards, LinesAreBoughtInTurnAndMayFillTheCollection) {
  // Before a win there are no lines to buy.
  EXPECT_EQ(buy(1).m_sErrorCode, NO_SUCH_LINE);
  win(forest);
  for (const int group : {0, 2, 3, -1}) EXPECT_EQ(buy(group).m_sErrorCode, NO_SUCH_LINE) << group;
  account().m_User.m_StatusInfo.m_nCash = 0;
  EXPECT_EQ(buy(1).m_sErrorCode, TOO_LITTLE_CASH);
  // Enough for both lines together, as nothing is left at the end.
  account().m_User.m_StatusInfo.m_nCash = 3;

  server.settle(), server.log();
  EXPECT_TRUE(buy(1).m_CompleteGoodsVec.empty());
  EXPECT_EQ(server.log(),
            "MISSION_REWARD_UNLOCK_SLOT_REQ UPDATE_STATUS UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_S_NOTIFY "
            "UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_S_NOTIFY MISSION_REWARD_UNLOCK_SLOT_RES ");
  EXPECT_EQ(buy(1).m_sErrorCode, NO_SUCH_LINE);

  // Sets all marks but one, so that the second line fills the last gap and brings the reward for
  // the whole collection.
  account().m_vecClearedMission.at(0) = {forest, false, true,
                                         true,   true,  true};  // the second line's fangs were missing
  const auto complete = buy(2).m_CompleteGoodsVec;
  ASSERT_EQ(complete.size(), 1u);
  EXPECT_EQ(complete[0].m_cidReward, ItemCID::names().value("wolf_mask"));
  EXPECT_EQ(account().m_User.m_StatusInfo.m_nCash, 0);
}

TEST_F(ServedRewards, AHelperBringsFriendPoints) {
  // Opened here and not by win(), which always goes without a helper.
  bob.ask<CPacket_CREATE_MISSION_SINGLE_RES>(CPacket_CREATE_MISSION_SINGLE_REQ{forest, "Hazel"});
  start(forest);
  EXPECT_EQ(finish(forest).m_RewardInfo.m_sFriendPoint, 5);
  EXPECT_EQ(account().m_User.m_StatusInfo.m_nFriendPoint, 120 + 5);

  bob.ask<CPacket_CREATE_MISSION_SINGLE_RES>(CPacket_CREATE_MISSION_SINGLE_REQ{forest, "Osric"});
  start(forest);
  // Twice the 5 points that Hazel brought, who is no friend.
  EXPECT_EQ(finish(forest).m_RewardInfo.m_sFriendPoint, 10) << "who is a friend";
}

TEST_F(ServedRewards, NothingIsLostWhereThereIsNoRoomNoRewardAndNoHigherLevel) {
  // No slot at all, and still the 8 fangs are added to the 12.
  account().m_User.m_StatusInfo.m_sMaxItemSlotCount = 0;
  // One point short of 396900. The win pays far more, but at level 50 the experience stops at that
  // number.
  account().m_User.m_UserBasicInfo.m_sLevel = 49, account().m_User.m_UserBasicInfo.m_nExp = 396899;
  win(forest);
  EXPECT_EQ(held("wolf_fang"), 20);
  EXPECT_EQ(account().m_User.m_UserBasicInfo.m_sLevel, 50);
  EXPECT_EQ(account().m_User.m_UserBasicInfo.m_nExp, 396900);

  const ChangedRow poor(kv_DataFactory::MissionEx().Get(MissionCID::names().value("bridge_at_dusk")));
  // Changes the row that the server reads, so this mission has no reward to look up.
  poor->m_cidMissionRewardCID = 0;
  const auto answer = win(missionNamed("bridge_at_dusk"));
  EXPECT_EQ(answer.m_sErrorCode, 0);
  EXPECT_EQ(answer.m_RewardInfo.m_nBrem, 0);
  // The places for rewards are still sent, and below the win is recorded beside that of the
  // forest.
  EXPECT_EQ(answer.m_RewardSlotInfoVec.size(), 7u);
  EXPECT_EQ(account().m_vecClearedMission.size(), 2u);
}

}  // namespace

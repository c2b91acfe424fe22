/*
 * Runs the screen on which a party of four, one of them disconnected, votes on playing its mission
 * again. The fixture records outgoing votes and ready checks in one log, short scripts feed the
 * other players' notices in, and the tests then compare the rows, the log and the count of exits.
 * Another test follows a restart into the next run, and the last one loses its connection while
 * the vote is open.
 */
#include "game/results/continue_vote.h"

#include "data/enums/screen_ids.h"
#include "game/results/step_mission_result_success.h"
#include "game/town/step_hometown.h"
#include "support/journeys/town_robot.h"
#include "support/stages/party_stage.h"
#include "ui/ui_mgr.h"

// Whether a party plays its mission again.

namespace {

constexpr auto VOTE = UIFileCID::ResultContinue;

struct ContinueVote : testing::Test, PartyStage {
  ContinueVote() {
    auto& packets = kv_DefClientPacket::INST();
    packets.onSend<CPacket_MISSION_CONSECUTIVE_REQ>(
        [this](auto& vote) { return log += vote.m_bAccept ? "yes " : "no ", false; });
    packets.onSend<CPacket_MISSION_READY_CHECK_REQ>([this](auto&) { return log += "ready ", false; });
    enter({BO, IDA, CY});
    // Cy keeps no place in the vote: the fourth row reads as nobody, and the party can go on
    // without a fourth answer.
    scene().party().PushDisconnectID(CY);
  }

  ContinueVoteReceiver& vote() { return *kv_AwakeScreen<ContinueVoteReceiver>(VOTE); }

  // "b" is Bo, "i" is Ida, "m" the player; then "+" accepts, "-" declines and "x" leaves.
  void tell(std::string_view notices, void (ContinueVoteReceiver::*how)(std::uint32_t, bool, bool)) {
    // Two characters make one notice, so "b+ix" is an accept by Bo and then Ida leaving. An "x"
    // goes in with the accept flag still true, and only the last flag tells it from a "+".
    for (std::size_t at = 0; at + 1 < notices.size(); at += 2) {
      const std::uint32_t voter = notices[at] == 'b' ? BO : notices[at] == 'i' ? IDA : playerId();
      (vote().*how)(voter, notices[at + 1] != '-', notices[at + 1] == 'x');
    }
  }
  void open(std::string_view early = "") {
    // The screen sleeps first so that a second open() within one test starts with fresh rows. The
    // early notices go in from the activation callback, before the wait below.
    kv_UIMgr::INST->ckey_force_sleep(VOTE);
    kv_WakeScreen<ContinueVoteReceiver>(VOTE)->SetResultContinueInfo(mission(), false);
    kv_UIMgr::INST->ckey_active(
        VOTE, {&client(), [&](int, kv_CoreLayerUI*) { tell(early, &ContinueVoteReceiver::BeforeData); }});
    wait(300);
  }
  // One character a row, the player first: "-" for a row without a state, "+" for a tick, "." for
  // a state without one. So ".++-" means that Bo and Ida have accepted and the player has not.
  std::string marks() {
    std::string all;
    for (const char* row : {"0", "1", "2", "3"})
      all += !sees(VOTE, std::string("ID_PlayerState_") + row) ? '-'
             : sees(VOTE, std::string("ID_Check_") + row)      ? '+'
                                                               : '.';
    return all;
  }
  std::string people() {
    std::string all;
    for (const std::string row : {"0", "1", "2", "3"})
      all += sees(VOTE, "ID_PlayerEmpty_" + row) ? "nobody " : text(VOTE, "ID_PlayerName_" + row) + ' ';
    return all;
  }
  bool isCancelled() { return sees("OK"); }

  std::string log;
};

TEST_F(ContinueVote, AllWhoAreStillThereMustAccept) {
  struct Case {
    const char *early, *notices, *marks, *sent;
    int exits;
  };
  // The ready check goes out once the player, Bo and Ida have all accepted, whether a vote came
  // early or late. In "b+m+i-b-" Ida's decline ends the vote, and Bo's later "b-" no longer takes
  // the tick away.
  for (const Case& c : {Case{"", "b+i+", ".++-", "", 0},
                        {"", "b+i+m+", "+++-", "ready ", 0},
                        {"b+", "i+m+", "+++-", "ready ", 0},
                        {"", "b+m+i-b-", "++.-", "", 1},
                        {"", "m+bx", "+..-", "", 1},
                        {"", "m-", "...-", "", 1}}) {
    SCOPED_TRACE(std::string(c.early) + " " + c.notices);
    // The cases share one fixture, so what the case before has logged and counted must go first.
    log.clear(), exits = 0;
    open(c.early);
    tell(c.notices, &ContinueVoteReceiver::ContinueAccept);
    wait(300);
    EXPECT_EQ(people(), "ann Bo Ida nobody ");
    EXPECT_EQ(marks(), c.marks);
    EXPECT_EQ(log, c.sent);
    EXPECT_EQ(exits, c.exits);
    EXPECT_EQ(isCancelled(), c.exits > 0);
  }
  picture("declined");
}

TEST_F(ContinueVote, TheTimeRunsOutAlsoForThoseWhoAccepted) {
  open();
  EXPECT_EQ(text(VOTE, "ID_SecTime"), "Decide within 30s");
  tap("Play again");
  picture("accepted");
  tapAt({440, 600});  // the other button
  // 32 steps of one second run past the 30 that the screen grants, and the text must stop at 0.
  for (int second = 0; second < 32; ++second) rig().step(1000);
  EXPECT_EQ(text(VOTE, "ID_SecTime"), "Decide within 0s");
  EXPECT_EQ(log, "yes no ");
}

TEST_F(ContinueVote, AnEarlyDeclineEndsItThreeSecondsLater) {
  open("b+i-");
  EXPECT_EQ(marks(), ".+.-");
  EXPECT_FALSE(isCancelled());
  // A decline that comes before the data does not cancel at once, unlike one in the table above,
  // which does so within 300 ms and counts as an exit.
  until([&] { return isCancelled(); }, 4000);
  EXPECT_EQ(exits, 0);
}

TEST_F(ContinueVote, TheNextRunHasTheSamePlayers) {
  open();
  // Neither a repeated restart nor Bo's notice of leaving after it may change the party: two
  // others remain, with Ida still second under her number 3.
  vote().MissionReStart();
  vote().MissionReStart();
  vote().ContinueAccept(BO, false, true);
  awaitStart();
  EXPECT_TRUE(scene().GetMultiMode());
  EXPECT_EQ(scene().party().GetPlayerUserNumber(), OWN_NUMBER);
  ASSERT_EQ(scene().party().GetOtherUserInfoCount(), 2);
  EXPECT_EQ(scene().party().GetOtherID(1), IDA);
  EXPECT_EQ(scene().party().GetOtherUserNumber(1), 3);
  EXPECT_EQ(scene().party().GetOtherData(1).m_wstrUserName, "Ida");
  EXPECT_EQ(exits, 0);
}

// A phone connects again, but its party has gone on without it.
TEST(VoteWithoutConnection, LeadsHome) {
  TownRobot robot({.phone = true});
  robot.signIn();
  kv_DefClientPacket::INST().onSend<CPacket_MISSION_START_REQ>([](auto&) { return false; });
  qd_LoadingBarHelper::StartLoading([] { enterMultiMission(PartyStage::mission(), [](MissionParty&) {}); });
  robot.until([] { return Step_MissionPlay::running() && !qd_LoadingBarHelper::NowLoading(); });
  kv_UIMgr::INST->ckey_active(VOTE);
  robot.server.dropAll();
  robot.until([] { return Step_Hometown::running() != nullptr; }, 30000);
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_FALSE(robot.isOpen(VOTE));
  robot.tapHud(HudItemId::CHAT);
}

}  // namespace

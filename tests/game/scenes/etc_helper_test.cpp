/*
 * Checks EtcHelper against a running client: which notices outlast a loading screen, how forbidden
 * words are found and masked, and which packets an invitation leads to. The last test needs no
 * client and reads a number from the keys of a keyboard it builds over a bare Notifier.
 */
#include "game/scenes/etc_helper.h"

#include "engine/keyboard.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "platform/input/input.h"
#include "protocol/messages/room_messages.h"
#include "support/journeys/online_robot.h"
#include "support/journeys/speech_reader.h"

namespace {

TEST(EtcHelper, OnlyAnEmergencyWaitsForTheLoadingScreen) {
  Robot robot({.width = 320, .height = 200});
  robot.start();
  TickerReader ticker(robot);
  EtcHelper::PrintEmergencyNoticeMsg("now");
  EXPECT_EQ(ticker.read(3500), "now ");

  qd_LoadingBarHelper::StartLoading(nullptr, nullptr, false, 0, false);
  EtcHelper::setDISSMSG(true);
  // During the loading an indicating message is lost for good, while an emergency one is kept and
  // shown after the end. The flag survives both and is cleared by the system message.
  EtcHelper::PrintIndicatingMessage("dropped");
  EtcHelper::PrintEmergencyNoticeMsg("later");
  EXPECT_EQ(ticker.look(), "");
  qd_LoadingBarHelper::EndLoading();
  robot.until([] { return !qd_LoadingBarHelper::NowLoading(); });
  EXPECT_EQ(ticker.read(1000), "later ");
  EXPECT_TRUE(EtcHelper::IsDISSMSG());
  EtcHelper::PrintSystemMessage("shown");
  EXPECT_FALSE(EtcHelper::IsDISSMSG());
}

TEST(EtcHelper, FiltersByTheListOfTheGame) {
  Robot robot({.width = 320, .height = 200});
  robot.start();
  ASSERT_TRUE(EtcHelper::FilterChat("You GROBBLE!"));
  // What comes back is the word that was hit, in small full-width letters, and not the whole text;
  // without a hit there is no value.
  EXPECT_EQ(*EtcHelper::FilterChat("You GROBBLE!"), "ｇｒｏｂｂｌｅ");
  EXPECT_FALSE(EtcHelper::FilterChat("You marble!"));
  EXPECT_EQ(EtcHelper::ConvChat("You grobble, grobble!"), "You  [ gr*** ] ,  [ gr*** ] !");
  EXPECT_TRUE(EtcHelper::useSlang());
}

TEST(EtcHelper, AnInvitationIsConfirmedBeforeItsRoomIsJoined) {
  OnlineRobot robot({.width = 320, .height = 200});
  robot.server.next<CPacket_INVITE_GUEST_CONFIRM_RES>().ignore();
  robot.server.next<CPacket_MISSION_JOIN_V3_REQ>().ignore();
  robot.server.settle();
  // Called for its effect: the log is emptied, so the comparison below covers only what the
  // invitation sends.
  robot.server.log();
  EtcHelper::SetInviteInfo(1, 2, 3, 4, "bob");
  EtcHelper::InviteMultiMission();
  robot.server.settle();
  EXPECT_EQ(robot.server.log(), "INVITE_GUEST_CONFIRM_RES MISSION_JOIN_V3_REQ ");
}

TEST(EtcHelper, ReadsTheHighestDigitThatWentDown) {
  // The highest digit wins, so '0' and '5' give 5. Key 16 adds 10 to it, and 16 and 17 together
  // add 30: {16, '3'} is 10 + 3 = 13. Without a digit the result is -1.
  const std::pair<std::vector<int>, int> cases[] = {{{16, '3'}, 13}, {{16, 17, '0'}, 30}, {{'0', '5'}, 5}, {{16}, -1}};
  for (const auto& [keys, number] : cases) {
    const auto window = kv_Make<platform::Notifier>();
    const auto keyboard = kv_Make<kv_Keyboard>(window);
    keyboard->Start();
    for (const int key : keys) window->dispatch(platform::KEY_DOWN, key);
    EXPECT_EQ(EtcHelper::GetTestInput(*keyboard), number);
  }
}

}  // namespace

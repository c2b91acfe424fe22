/*
 * Cuts the connection at awkward moments and checks that the client comes back without losing what
 * it was about to fetch, show or keep. The tests make the server drop, during a login, around the
 * opening of a page, or over a half-typed chat line, then wait with awaitReturn() and compare what
 * the player has or sees. The first test needs no expected numbers, since it compares two
 * summaries taken by heardAtHome().
 */
#include <fmt/format.h>

#include "data/enums/screen_ids.h"
#include "game/chat/chat_manager.h"
#include "game/friends/friend_code_helper.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/mail_helper.h"
#include "game/quests/interaction_manager.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/town/step_hometown.h"
#include "player/pastimes/fishing_model.h"
#include "player/pastimes/gacha_model.h"
#include "player/social/friend_model.h"
#include "player/town/hometown_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/mail_messages.h"
#include "support/journeys/town_robot.h"
#include "ui/text/caret_manager.h"

namespace {

using Overlay = Step_RestoreDisconnecting;

// What no login brings, and the home town asks for.
std::string heardAtHome() {
  std::vector<const CHometownNPCData*> residents;
  kv_UserDB::HometownModel().GetNpcDataRefList(residents);
  const auto speaks = [](const auto* npc) { return InteractionMgr::INST().IsNpcInteraction(npc->m_NPCCID); };
  int friends = 0;
  // After the increment the count is at least 1, so the comparison gives the callback a result
  // that is true for each friend.
  kv_UserDB::FriendModel().ForEach([&](const FriendDataEx&) { return ++friends > 0; });
  return fmt::format("{} villagers speak, {} friends, code {}, {} fish, {} presents, {} letters, {} lotteries",
                     std::ranges::count_if(residents, speaks), friends, FriendCodeHelper::friendCode(),
                     kv_UserDB::FishingModel().GetFishTypeCatchCount(), GiftBoxHelper::Presents().size(),
                     MailHelper::Letters().size(), kv_UserDB::GachaModel().GetGachaListData().size());
}

// The overlay has to be seen before its end is awaited. A wait for its absence alone would pass at
// once, while the client has not yet noticed the cut.
void awaitReturn(TownRobot& robot) {
  robot.until(Overlay::DoingRestoreDisconnecting);
  robot.until([] { return !Overlay::DoingRestoreDisconnecting() && !qd_LoadingBarHelper::NowLoading(); }, 60000);
  robot.wait(1000);
}

TEST(PlayerReturn, WhoeverIsCutOffWhileTheTownOpensStillHearsAllThatItAsksFor) {
  TownRobot robot({.width = 568, .height = 320, .phone = true});
  robot.startAtLogin();
  // Armed before the login is submitted, so that the drop meets the first request for presents
  // that follows it.
  robot.server.next<CPacket_PRESENT_INFO_REQ>().dropBefore();
  robot.submit("veteran", SampleServer::PASSWORD);
  awaitReturn(robot);
  const std::string heard = heardAtHome();

  // The town is entered again with no drop armed, and the summary from that calm entry is the
  // measure for the one taken after the cut.
  robot.client().LeaveRunning();
  Step_Hometown::SwitchStepToHometown();
  robot.until([] { return Step_Hometown::running() && !qd_LoadingBarHelper::NowLoading(); });
  robot.wait(1000);
  EXPECT_EQ(heard, heardAtHome());
}

TEST(PlayerReturn, AnOpenPageOfFriendsShowsWhatHasHappenedMeanwhile) {
  TownRobot robot({.phone = true});
  robot.signIn();
  robot.server.next<CPacket_MY_FRIEND_CODE_INFO_REQ>().dropBefore();
  robot.open(UIFileCID::FriendMain);
  // Written straight into the server's account, with no notice pushed to the client from here.
  robot.server.account("veteran").m_Contacts.m_vecFriend.push_back(
      {"neighbour", FriendStatusType::Receive_Request_New});
  awaitReturn(robot);
  EXPECT_EQ(robot.text(UIFileCID::FriendMain, "label_user_code").size(), 14u);
  EXPECT_EQ(robot.text(UIFileCID::FriendMain, "ID_wish_alarm0"), "2");
}

TEST(PlayerReturn, AHalfWrittenLineWaitsInItsField) {
  TownRobot robot({.phone = true});
  robot.signIn();
  Chatting_Mgr::INST().setWindowMode(Chatting_Mgr::CHAT_WINDOW_INPUT);
  robot.wait(300);
  robot.type("Good mor");
  robot.server.dropAll();
  robot.until(Overlay::DoingRestoreDisconnecting);
  robot.picture("reconnects");
  // No caret may stand over the reconnecting overlay, although the field behind it keeps its text
  // for the check at the end.
  EXPECT_FALSE(kv_CaretManager::Field().isShown());
  awaitReturn(robot);
  EXPECT_EQ(robot.text(UIFileCID::ChattingInput, "input_msg"), "Good mor");
}

}  // namespace

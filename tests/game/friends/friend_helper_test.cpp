/*
 * Checks how the friend list words a last visit, which errors it tells the player, and how often
 * it may be asked for anew. The first two call FriendHelper directly; the last one runs against a
 * server, because the answer decides when the next question is allowed.
 */
#include "game/friends/friend_helper.h"

#include "base/time/time_helper.h"
#include "player/social/friend_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "support/journeys/answer_dialog.h"
#include "support/journeys/online_robot.h"
#include "support/stages/answer_stage.h"

namespace {

using FriendRules = AnswerStage;

TEST_F(FriendRules, TellHowLongAgoSomebodyWasThere) {
  const int now = int(qd_TimeHelper::GetServerTimeStamp());
  // A time still to come counts as today. A month is 30 days, so 2591999 s are 29 days and one
  // second more is a month. Exactly 360 days are still 12 months, and a second later it is a year.
  const std::pair<int, const char*> cases[] = {{-60, "Today"},        {86399, "Today"},      {86400, "1 d ago"},
                                               {2591999, "29 d ago"}, {2592000, "1 mo ago"}, {31104000, "12 mo ago"},
                                               {31104001, "1 y ago"}, {63072000, "2 y ago"}};
  for (const auto& [span, text] : cases) EXPECT_EQ(FriendHelper::GetLastLoginTimeString(now - span), text) << span;
}

TEST_F(FriendRules, ARefusalHasTheErrorTablesWordsOrTheirOwn) {
  EXPECT_FALSE(FriendHelper::PopupError(0, "Ivy"));
  // This code is passed over without a popup, just like 0.
  EXPECT_FALSE(FriendHelper::PopupError(-27195, "Ivy"));
  EXPECT_TRUE(FriendHelper::PopupError(REFUSED, "Ivy"));
  EXPECT_TRUE(confirmRefusal());
  // The name begins like a piece of markup and must come out letter for letter. A code without
  // words of its own is shown as a number.
  const std::pair<int, const char*> cases[] = {{-27196, "Nobody was found for {#1Ivy."},
                                               {-31992, "You have asked {#1Ivy before."},
                                               {-1, "This did not work (-1)."}};
  for (const auto& [code, text] : cases) {
    EXPECT_TRUE(FriendHelper::PopupError(code, "{#1Ivy"));
    answerDialog(robot, text, "Close");
  }
}

TEST(FriendList, IsAskedForOnceInAWhile) {
  OnlineRobot robot;
  const auto isAsked = [] { return FriendHelper::TryRefreshFriendList(true); };
  // Lets the pause run out that an earlier request, such as one at sign-in, may have started.
  robot.wait(2100);
  robot.server.next<CPacket_FRIEND_INFO_REQ>().refuse<CPacket_FRIEND_INFO_RES>(AnswerStage::REFUSED);
  EXPECT_TRUE(isAsked());
  EXPECT_FALSE(isAsked()) << "the answer is still to come";
  robot.server.settle();
  EXPECT_TRUE(isAsked()) << "a refusal does not count";
  robot.server.settle();
  // The last request was answered and does count: 1900 ms later it is too soon to ask again, 2100
  // ms later it is not.
  robot.wait(1900);
  EXPECT_FALSE(isAsked());
  robot.wait(200);
  EXPECT_TRUE(isAsked());
}

}  // namespace

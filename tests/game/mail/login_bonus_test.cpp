/*
 * Signs the same player in twice, first in the middle of a week of logins and then on the day that
 * completes it, and checks what the bonus screen covers and grants. arrive writes the bonus state
 * into the server's account before the sign-in reads it. The news comes first, then the bonus, and
 * the question about a new class must wait until the bonus is closed.
 */
#include "data/enums/screen_ids.h"
#include "game/mail/login_bonus_screen.h"
#include "game/scenes/web/web_view_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "support/journeys/new_classes.h"
#include "support/journeys/town_robot.h"
#include "ui/ui_mgr.h"

namespace {

constexpr const char* NEW_CLASS = "A new class is open to you. Have a look?";
constexpr int DAY = 24 * 3600, TODAY = SampleServer::DATE / DAY, WEDNESDAY = TODAY - 2;

struct LoginBonusBoard : testing::Test {
  void arrive(int earlierLogins) {
    robot.server.account("veteran").m_DailyBonus = {TODAY - 1, WEDNESDAY, earlierLogins, 1};
    robot.startAtLogin();
    // Done for each arrival, so that the question about the new class can come up again in the
    // second round.
    forgetSeenClasses();
    robot.submit("veteran", SampleServer::PASSWORD);
  }
  bool sees(const char* id) { return robot.sees(UIFileCID::LoginBonus, id); }

  TownRobot robot;
};

TEST_F(LoginBonusBoard, TellsWhatTheWeekAndTodayBringAndComesOnceADay) {
  const std::size_t fellows = robot.server.account("veteran").m_vecFellow.size();
  for (const bool isWhole : {false, true}) {
    SCOPED_TRACE(isWhole);
    arrive(isWhole ? 6 : 2);
    robot.until([] { return WebViewHelper::IsOpenWebView(); }, 60000);  // the news
    robot.back();
    robot.until([&] { return robot.sees("Days in a row: 2"); });
    robot.wait(500);
    robot.picture("today");
    robot.tap(Target::inPopup("btn_close"));
    robot.wait(500);
    robot.picture("week");
    // With 2 earlier logins today's is the third, so cover 3 shows without cover 4; with 6 it is
    // the seventh, and cover 4 and the bonus cover show as well.
    EXPECT_TRUE(sees("disable_cover3"));
    EXPECT_EQ(sees("disable_cover4"), isWhole);
    EXPECT_EQ(sees("disable_cover_bonus"), isWhole);
    // isWhole counts as 0 or 1: the completed week brings one fellow.
    EXPECT_EQ(kv_UserDB::FellowModel().GetFellowNum(), int(fellows) + isWhole);
    EXPECT_TRUE(robot.text(UIFileCID::LoginBonus, "date_text").starts_with("Wed"));
    EXPECT_FALSE(robot.sees(NEW_CLASS)) << "it would cover the gifts";
    robot.back();
    robot.until([&] { return !robot.isOpen(UIFileCID::LoginBonus) && robot.sees(NEW_CLASS); });
    EXPECT_FALSE(EtcHelper::RecvDailyFirst());
    robot.end();
  }
}

}  // namespace

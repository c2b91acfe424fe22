#include "game/mail/login_bonus_screen.h"
#include "game/scenes/etc_helper.h"
#include "game/scenes/web/web_view_helper.h"
#include "protocol/messages/login_messages.h"
#include "support/town_robot.h"
#include "ui/ui_mgr.h"

namespace {

constexpr int SUNDAY = 1800187200;

struct LoginBonusBoard : testing::Test {
  // The notice comes with the login, before the town.
  void arrive(const CPacket_DAILY_LOGIN_REWARD_NOTIFY& bonus) {
    robot.server->atLoadComplete.push_back([bonus](Session& session) { session.send(bonus); });
    robot.startAtLogin();
    robot.submit("veteran", SampleServer::PASSWORD);
  }
  bool sees(const char* id) { return robot.sees(UIFileCID::LoginBonus, id); }

  TownRobot robot;
};

TEST_F(LoginBonusBoard, TellsWhatTheWeekAndTodayBringAndComesOnceADay) {
  for (const int bonus : {0, 1}) {
    SCOPED_TRACE(bonus);
    arrive({SUNDAY, 1, 3, 2, bonus});
    robot.until([] { return WebViewHelper::IsOpenWebView(); }, 60000);  // the news
    robot.back();
    robot.until([&] { return robot.sees("2 days in a row"); });
    robot.wait(500);
    robot.picture("today");
    robot.back();
    robot.wait(500);
    robot.picture("week");
    EXPECT_TRUE(sees("disable_cover3"));
    EXPECT_FALSE(sees("disable_cover4"));
    EXPECT_EQ(sees("disable_cover_bonus"), bonus != 0);
    EXPECT_TRUE(robot.text(UIFileCID::LoginBonus, "date_text").starts_with("Sun"));
    robot.back();
    robot.until([&] { return !robot.isOpen(UIFileCID::LoginBonus); });
    EXPECT_FALSE(EtcHelper::RecvDailyFirst());
    robot.end();
    robot.server->atLoadComplete.pop_back();
  }
}

}  // namespace

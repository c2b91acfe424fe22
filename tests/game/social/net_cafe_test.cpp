/*
 * Follows the points that a player earns by staying in a net cafe, on a clock that the test moves
 * forward itself. Payments are counted as requests at the web server and compared with the balance
 * in the cache. The service decides whether the payments go on; the client only keeps the rhythm.
 * The popup's duration and the reading of the service's times are checked here as well.
 */
#include <fmt/chrono.h>

#include "data/enums/screen_ids.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/service_time.h"
#include "game/social/net_cafe_helper.h"
#include "game/social/net_cafe_popup.h"
#include "support/journeys/social_player.h"
#include "ui/ui_mgr.h"

namespace {

using namespace qd_DunnetHelper;

struct NetCafe : SocialPlayer {
  NetCafe() : SocialPlayer({"use_pyx_login", "use_netcafe"}) {}
  void SetUp() override {
    SocialPlayer::SetUp();
    RequestLoginCheck(noting());
    ASSERT_EQ(take(), "success ");
  }
  // The payments in that time, and the player's points after them.
  std::string pass(int seconds) {
    robot.rig().step(seconds * 1000);
    robot.wait(100);
    return std::to_string(robot.rig().web().takePaths("/social/netcafe/point/add").size()) + '/' +
           std::to_string(caches().Point);
  }
};

TEST_F(NetCafe, PaysEveryFiveMinutesWhileItSaysSoAndStartsAgain) {
  robot.until([] { return NetCafeHelper::IsNetCafe(); });
  EXPECT_FALSE(NetCafeHelper::StartTime().empty());
  // The cached balance is 0 until the first payment's answer brings the total, 300 and 5 more.
  EXPECT_EQ(pass(290), "0/0");
  EXPECT_EQ(pass(10), "1/305");  // each takes the token of the one before
  EXPECT_EQ(pass(300), "1/310");
  // A payment goes out within a second of this, yet the balance stays at 310. The next one brings
  // 320, the points of both.
  NetCafeHelper::RequestVerify();
  EXPECT_EQ(pass(1), "1/310");
  EXPECT_EQ(pass(300), "1/320");
  robot.rig().web().next("/social/netcafe/point/add", [](auto& reply) { reply = {.status = 500}; });
  EXPECT_EQ(pass(300), "1/320");
  // One failed payment doesn't end the stay; the next is sent after the usual five minutes.
  EXPECT_TRUE(NetCafeHelper::IsNetCafe());
  EXPECT_EQ(pass(300), "1/330");  // the one whose answer was lost, too
  robot.social->hasNetCafe = false;
  // The client learns of the end only from the answer to one more payment. After that it stays
  // silent, even for 900 seconds, until RequestStart() is called.
  EXPECT_EQ(pass(300), "1/330");
  EXPECT_FALSE(NetCafeHelper::IsNetCafe());
  EXPECT_EQ(pass(900), "0/330");
  robot.social->hasNetCafe = true;
  NetCafeHelper::RequestStart();
  robot.until([] { return NetCafeHelper::IsNetCafe(); });
  EXPECT_EQ(pass(300), "1/335");
}

TEST_F(NetCafe, ItsPopupTellsForHowLong) {
  const auto since = [](int seconds) {
    return fmt::format("{:%Y-%m-%d %H:%M:%S}", fmt::localtime(std::time(nullptr) - seconds));
  };
  kv_UIMgr::INST->ckey_active(UIFileCID::NetCafePop);
  robot.until([this] { return robot.isOpen(UIFileCID::NetCafePop); });
  robot.wait(500);
  // 7530 seconds are 2 hours, 5 minutes and 30 seconds, shown as 2:05. The spare seconds keep the
  // result stable if the clock ticks meanwhile. A start in the future or an unreadable one counts
  // as no time at all.
  const std::pair<std::string, const char*> cases[] = {
      {since(7530), "2:05"}, {since(7470), "2:04"}, {since(610), "0:10"}, {since(-4000), "0:00"}, {"today", "0:00"}};
  for (const auto& [start, expected] : cases) {
    kv_OpenScreen<NetCafePopup>(UIFileCID::NetCafePop)->SetInfo(start);
    EXPECT_EQ(robot.text(UIFileCID::NetCafePop, "label_starttime"), expected) << start;
  }
}

TEST(ServiceTime, NumbersMayBeShort) {
  const auto moment = ServiceTime::read("2015-03-07 09:05:03");
  ASSERT_TRUE(moment);
  EXPECT_EQ(ServiceTime::read("2015-3-7 9:05:3"), moment);
  // Missing seconds count as zero, hence 3 less than the moment above. A date without a time is
  // refused.
  EXPECT_EQ(ServiceTime::read("2015-03-07 9:05"), *moment - 3);
  for (const char* const none : {"", "today", "2015-03-07", "12 o'clock"}) EXPECT_FALSE(ServiceTime::read(none));
}

}  // namespace

#include "data/constants/const_vars.h"
#include "game/social/dunnet_caches.h"
#include "game/social/net_cafe_helper.h"
#include "support/social_player.h"

namespace {

using namespace qd_DunnetHelper;

struct NetCafe : SocialPlayer {
  NetCafe() : SocialPlayer({"use_pyx_login", "use_netcafe"}) {}
  void SetUp() override {
    SocialPlayer::SetUp();
    RequestLoginCheck(noting());
    ASSERT_EQ(take(), "success ");
  }
  std::string payments() {
    return std::to_string(robot.rig().web().takePaths("/social/netcafe/point/add").size()) + '/' +
           std::to_string(NetCafeHelper::TotalPoint());
  }
};

TEST_F(NetCafe, PaysWhileItSaysSoAndStartsAgain) {
  robot.until([] { return NetCafeHelper::IsNetCafe(); });
  EXPECT_FALSE(NetCafeHelper::StartTime().empty());
  for (int i = 1; i <= 2; ++i) {  // each takes the token of the one before
    NetCafeHelper::RequestAddPoint();
    robot.until([i] { return caches().Point == 300 + 5 * i; });
  }
  EXPECT_EQ(payments(), "2/310");
  robot.rig().web().next("/social/netcafe/point/add", [](auto& reply) { reply = {.status = 500}; });
  NetCafeHelper::RequestAddPoint();
  robot.wait(300);
  EXPECT_TRUE(NetCafeHelper::IsNetCafe());
  robot.social->hasNetCafe = false;
  NetCafeHelper::RequestAddPoint();
  robot.until([] { return !NetCafeHelper::IsNetCafe(); });
  robot.social->hasNetCafe = true;
  NetCafeHelper::RequestStart();
  robot.until([] { return NetCafeHelper::IsNetCafe(); });
}

}  // namespace

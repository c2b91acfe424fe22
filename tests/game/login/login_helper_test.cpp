/*
 * Checks two things that the client settles while it starts: the login state, which follows from
 * the kind of device and the switches in the downloaded configuration, and whether contents are
 * masked. Both tests put a prepared web reply in place before the start, since the request is made
 * during it.
 */
#include "game/login/login_helper.h"

#include "base/text/string_helper.h"
#include "platform/deflate.h"
#include "support/robot/robot.h"

namespace {

TEST(LoginHelper, StartsInTheStateThatPlatformAndConfigurationChoose) {
  const struct {
    bool phone;
    const char* switches;
    int state;
  } cases[] = {
      {false, "<use_pyx_login>true</use_pyx_login>", LOGINSTATE_PYX_PC},
      {false, "<use_pyx_login>true</use_pyx_login><use_nuv_login>true</use_nuv_login>", LOGINSTATE_NUV_PC},
      {true, "<use_nuv_login>true</use_nuv_login>", LOGINSTATE_UNSELECTED_SMARTDEVICE},
      {true, "", LOGINSTATE_NONE},
  };
  for (const auto& [phone, switches, state] : cases) {
    Robot robot({.width = 568, .height = 320, .phone = phone});
    const std::string config = qd_StringHelper::ReplaceAll(
        "<config><patchinfo address='@/patch' key='sample'/><api_request>@/api</api_request>", "@",
        robot.rig().web().address());
    // The client expects the configuration deflated, so the changed one is packed too. Its
    // addresses point at the test's own web server.
    robot.rig().web().next(
        "/configs/", [body = platform::deflate(config + switches + "</config>")](auto& reply) { reply.body = body; });
    robot.startAtLogin();
    EXPECT_EQ(qd_LoginHelper::LoginState(), state) << switches;
    EXPECT_EQ(robot.sees("Password"), state == LOGINSTATE_NONE);
  }
}

TEST(LoginHelper, MasksOnlyWhenTheServerSaysSo) {
  Robot robot({.width = 568, .height = 320});
  robot.rig().web().next("/api/info_p/is_masking_version", [](auto& reply) { reply.body = R"({"code": "000"})"; });
  robot.start();
  EXPECT_TRUE(qd_LoginHelper::IsContentsMasking());
  // The prepared reply served one start. The second gets the usual one, and the mask must not be
  // carried over.
  robot.restart();
  EXPECT_FALSE(qd_LoginHelper::IsContentsMasking());
}

}  // namespace

/*
 * Checks what stands between a pressed start and the game: maintenance, a ban, the terms and the
 * list of servers. A test prepares the account, the settings or a spoiled web reply, presses
 * start, and then reads the popup, the exit code and the requested paths. Reading the paths also
 * empties their record, so it is cleared before the part that is to be measured. The last part
 * sends a guest through seven requests and spoils one of them at a time.
 */
#include "game/login/login_helper.h"
#include "game/login/maintenance_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/web/policy_tab.h"
#include "game/scenes/web/web_view_helper.h"
#include "support/journeys/channel_robot.h"
#include "support/journeys/web_view_hand.h"
#include "support/spoiled_replies.h"

namespace {

using Paths = std::vector<std::string>;

const RigOptions SMALL_PHONE{.width = 568, .height = 320, .phone = true};

TEST(Gates, MaintenanceABanAndTheEndOfTheServiceStopThePlayer) {
  ChannelRobot robot({.phone = true});
  robot.startAsGuest();
  EXPECT_EQ(ItemrendererPolicyTab::OptionETC_PayMentPageUrl, robot.rig().web().address() + "/pages/manual");
  // Returns the last API path asked before the popup, which tells the caller which gate stopped
  // the login.
  const auto stopsAt = [&](const std::string& text, const std::string& picture, const std::string& button) {
    robot.rig().web().takePaths("");
    robot.pressStart();
    robot.until([&] { return robot.sees(text); });
    robot.wait(500);
    robot.picture(picture);
    robot.tap(button);
    EXPECT_EQ(robot.rig().exitCode(), 0) << text;
    return robot.rig().web().takePaths("/api/").back();
  };

  robot.server.account("guest1").m_bBanned = true;
  EXPECT_EQ(stopsAt("This account is banned.", "ban", "OK"), "user/is_ban");

  // The ban is still on. That maintenance/status is now the last path asked shows that this gate
  // comes before user/is_ban.
  robot.settings.maintenance = true;
  EXPECT_EQ(stopsAt("Until 18:00\nThe valley is being looked after.", "maintenance", "OK"), "maintenance/status");
  // The end time is a number instead of a text, and the last percent sign begins no escape.
  // "At%2050%" must become "At 50%": %20 turns into a space and the lone sign stays.
  robot.rig().web().next("/api/maintenance/status", [](auto& reply) {
    reply.body = R"({"code": "000", "payload": {"DISP_YN": "N", "MAINTE_END_DT": 18, "CONTENTS": "At%2050%"}})";
  });
  stopsAt("At 50%", "without_time", "OK");

  // Maintenance is still on as well. The end of the service must win, and it is learnt from the
  // same request.
  robot.settings.serviceType = 2;
  EXPECT_EQ(stopsAt("Thank you for playing.", "expired", "Quit"), "maintenance/status");
}

TEST(Gates, ABannedPlayerCanWriteToUsButNotStay) {
  ChannelRobot robot(SMALL_PHONE);
  robot.startAsGuest();
  // The account has to exist before it can be banned, hence the login as a guest first.
  robot.server.account("guest1").m_bBanned = true;
  robot.pressStart();
  robot.rig().web().takePaths("");
  robot.tap("Contact us");
  tapInWebView(robot, "btn_close");
  EXPECT_EQ(robot.rig().web().takePaths("/pages/"), Paths{"inquiry"});
  EXPECT_EQ(robot.rig().exitCode(), 0);

  robot.pressStart();
  robot.until([&] { return robot.sees("Contact us"); });
  robot.back();
  robot.wait(500);
  // Either outcome will do; a client that runs on without the popup will not.
  EXPECT_TRUE(robot.rig().exitCode() || robot.sees("Contact us"));  // there is nothing behind it
}

TEST(Gates, TheStateChoosesTheGatesAndWhatFollows) {
  // The paths are compared in order. Agreed terms end the chain at provision/status,
  // LOGINSTATE_NUV_IDLINK_FLOW leaves out the ban, and LOGINSTATE_NUV_PC goes on to the server
  // list although the terms are not agreed.
  const struct {
    int state;
    bool hasAgreed;
    Paths asked;
  } cases[] = {
      {LOGINSTATE_NONE, true, {"maintenance/status", "user/is_ban", "provision/status"}},
      {LOGINSTATE_NUV_LOGINSKIP, true, {"maintenance/status", "user/is_ban", "provision/status"}},
      {LOGINSTATE_NUV_IDLINK_FLOW, false, {"maintenance/status", "provision/status"}},
      {LOGINSTATE_NUV_PC, false, {"maintenance/status", "user/is_ban", "provision/status", "info/get_server_list"}},
  };
  ChannelRobot robot(SMALL_PHONE);
  robot.server.add("ann", "veteran");
  robot.startAtLogin();
  // The key is opened at the server directly, so the gates have an account to ask about without a
  // login through the screen.
  qd_LoginHelper::setGameSessionKey(robot.server->openSession("ann"));
  for (const auto& [state, hasAgreed, asked] : cases) {
    robot.server.account("ann").m_bAcceptedTerms = hasAgreed;
    robot.rig().web().takePaths("");
    qd_LoginHelper::setLoginState(state);
    int ends = 0;
    qd_MaintenanceHelper::RequestMaintenance([&] { ++ends; });
    robot.until([&] { return ends > 0; });
    // The callback must be used up by its first call. If it were kept, this second end would raise
    // the count to 2.
    qd_MaintenanceHelper::_EndMaintenanceEndFunctionCall();
    EXPECT_EQ(ends, 1) << state;
    EXPECT_EQ(robot.rig().web().takePaths("/api/"), asked) << state;
  }
}

TEST(Gates, AFailedLinkOnlySaysSo) {
  ChannelRobot robot(SMALL_PHONE);
  robot.startAtLogin();
  qd_LoginHelper::setLoginState(LOGINSTATE_NUV_IDLINK_FLOW);
  qd_LoadingBarHelper::StartSemiLoading();
  // In a guest's login most failures of this request end the application, as the maintenance row
  // of STEPS says. During a link the client must run on.
  robot.rig().web().next("/api/maintenance/status", [](auto& reply) { reply.status = 503; });
  qd_MaintenanceHelper::RequestMaintenance();
  robot.tap("OK");
  robot.until([&] { return !robot.sees("OK"); });
  EXPECT_FALSE(robot.rig().exitCode());
}

// --- Every request on a guest's road against every failure ---

struct Step {
  const char *name, *path;
  std::string_view outcomes;  // for each failure: a [P]opup that ends the application, or the player gets [i]n
};
// GoogleTest finds this overload by the type of the parameter and prints the name instead of raw
// bytes.
void PrintTo(const Step& step, std::ostream* out) { *out << step.name; }

// The letter at index i belongs to FAILURES[i], so a new failure needs one more letter in each
// row, or the index runs past the end. "PPPPi" means that the first four failures end the
// application and the fifth lets the player in.
const Step STEPS[] = {
    {"guest", "/auth/guest_login", "PPPPP"},         {"skip", "/auth/login_skip", "PPPPP"},
    {"maintenance", "/maintenance/status", "PPPPi"}, {"ban", "/user/is_ban", "PPPiP"},
    {"terms", "/provision/status", "PPPii"},         {"consent", "/provision/check_use", "PPiii"},
    {"servers", "/info/get_server_list", "PPPiP"},
};

class FailingRequest : public testing::TestWithParam<Step> {};
INSTANTIATE_TEST_SUITE_P(Gates, FailingRequest, testing::ValuesIn(STEPS));

TEST_P(FailingRequest, EndsInAPopupThatCanBeClickedOrLetsThePlayerIn) {
  const Step& step = GetParam();
  // This request belongs to a player without an account, so its row starts from nothing. The other
  // rows log in once and then come back as a known guest.
  const bool isFirstLogin = step.path == std::string_view("/auth/guest_login");
  ChannelRobot robot(SMALL_PHONE);
  if (!isFirstLogin) robot.startAsGuest();
  // Compared after each failure: none of them may lose or replace the stored key of the guest.
  const auto saved = robot.secrets->values;

  for (std::size_t i = 0; i < std::size(FAILURES); ++i) {
    SCOPED_TRACE(FAILURES[i].name);
    // The terms come each time, since the small overlay is up after them.
    if (!isFirstLogin) robot.server.account("guest1").m_bAcceptedTerms = false;
    robot.rig().web().next(std::string("/api") + step.path, FAILURES[i].spoil);
    robot.pressStart();
    if (isFirstLogin) robot.tap("Play as a guest");
    const auto hasEnded = [&] { return robot.sees("OK") || qd_LoginHelper::isLoginUserInfoRecvSucess(); };
    // A popup, a finished login or the page of the terms ends the wait. Only the page needs a
    // hand, and the login goes on after it.
    robot.until([&] { return hasEnded() || WebViewHelper::IsOpenWebView(); });
    if (!hasEnded()) robot.agreeToTerms();

    if (step.outcomes[i] == 'P') robot.tap("OK");
    else robot.awaitLogin("guest1");
    EXPECT_EQ(robot.rig().exitCode().has_value(), step.outcomes[i] == 'P');
    EXPECT_EQ(robot.secrets->values, saved);
  }
}

}  // namespace

/*
 * Plays complete operator logins through the game's own screens, from the start button to the
 * logged-in player. A PC brings its credentials as launch arguments, while a phone gets them
 * through the scripted kit, whose recorded calls show the path taken. The same robot also covers a
 * skipped login page, a lost connection and a guest account being linked.
 */
#include <filesystem>

#include "base/capabilities_helper.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/steps/step_restore_disconnecting.h"
#include "game/login/web_login.h"
#include "game/scenes/popup_helper.h"
#include "platform/connections/http.h"
#include "platform/files.h"
#include "protocol/web_answer.h"
#include "support/journeys/channel_robot.h"

namespace {

using namespace qd_LoginHelper;

// The viewer 1234 has the veteran "ann".
struct OperatorRobot : ChannelRobot {
  // The account gets the kit's viewer id, so a login through the kit ends at "ann". Both phone
  // systems start from the same phone setup, and iOS is switched on afterwards.
  explicit OperatorRobot(int system)
      : ChannelRobot({.width = 568, .height = 320, .phone = system != kv_PlatformType::PC}, {"use_nuv_login"}) {
    server.add("ann", "veteran").m_strViewerId = kit.viewerId;
    if (system == kv_PlatformType::iOS) ScriptedPhone::becomeIOS();
  }

  // Waits for the given text, whether it tells of success or refusal, and closes the popup so that
  // another try can follow. A failed ASSERT_TRUE leaves only this method; the calling test goes
  // on.
  void link(const std::string& outcome) {
    awaitFreeInput();
    ASSERT_TRUE(OpenSuggestLogin());
    tap("Sign in");
    tap("Link");
    until([&] { return sees(outcome); });
    tap("OK");
    until([] { return PopupHelper::PopupOpenCnt() == 0; });
  }
  // Reads every regular file below the storage folder and looks for the secret as plain text. A
  // file that cannot be read makes value() throw, so it is not skipped silently.
  bool storesInAFile(const std::string& secret) {
    for (const auto& entry : std::filesystem::recursive_directory_iterator(rig().folder() + "/storage"))
      if (entry.is_regular_file() && platform::readFile(entry.path()).value().find(secret) != secret.npos) return true;
    return false;
  }
};

TEST(OperatorRoads, APcSignsInWithItsLaunchArguments) {
  OperatorRobot robot(kv_PlatformType::PC);
  robot.startAtLogin();
  std::string token;
  // The web server issues the token itself, so the launch argument carries one that it will
  // accept.
  platform::httpPost(robot.rig().web().address() + "/api/auth/get_nuv_credential", {{"viewer_id", "1234"}},
                     [&](auto& answer) { token = kv_WebAnswer(answer.body).payload()["onetime_token"].text(); });
  robot.until([&] { return !token.empty(); });
  platform::application().dispatch(platform::INVOKE, {"viewer_id=1234", "onetime_token=" + token});
  robot.tap("Start");
  robot.awaitLogin("ann");
  EXPECT_EQ(LoginState(), LOGINSTATE_NUV_PC);
  // On a PC the kit must not be called at all.
  EXPECT_EQ(robot.kit.takeLog(), "");
  NUVHelper::ReqestGetNUVPoint();
  robot.until([] { return NUVHelper::CARRY_NUV_POINT() == "1000"; });
  // The game is ended before the search, so that whatever it writes on closing is searched too.
  robot.end();
  EXPECT_FALSE(robot.storesInAFile(token));

  robot.startAtLogin();
  // The same viewer id with a token that was never issued is refused.
  platform::application().dispatch(platform::INVOKE, {"viewer_id=1234", "onetime_token=guessed"});
  robot.tap("Start");
  robot.until([&] { return robot.sees("That failed. Please try again later."); });
}

struct Phone {
  int system;
  std::string logIn, skip;  // the kit's calls, the second with an expired token
};
// The first login includes a profile registration on Android only, after which the session is
// published again. Its log lacks "create" because the cancelled try before it has already used
// that up.
const Phone PHONES[] = {
    {kv_PlatformType::Android,
     "logOut showLoginPage publishSession fetchUserId showProfileRegistration publishSession fetchUserId ",
     "create refreshToken publishSession fetchUserId "},
    {kv_PlatformType::iOS, "logOut showLoginPage checkAccessToken getSessionId fetchUserId ",
     "create checkAccessToken refreshToken getSessionId fetchUserId "}};

TEST(OperatorRoads, APhoneSignsInSkipsThePageNextTimeAndReconnects) {
  for (const auto& [system, logIn, skip] : PHONES) {
    SCOPED_TRACE(kv_PlatformType::toString(system));
    OperatorRobot robot(system);
    // A cancelled login page must bring the player back to where a channel can be chosen again.
    robot.kit.cancels = true;
    robot.pressStart();
    robot.chooseChannel("Operator id");
    robot.awaitFreeInput();
    EXPECT_EQ(robot.kit.takeLog(), "create logOut showLoginPage ");

    robot.kit.cancels = false, robot.kit.needsProfile = true;
    robot.chooseChannel("Operator id");
    robot.agreeToTerms();
    robot.awaitLogin("ann");
    EXPECT_EQ(robot.kit.takeLog(), logIn);

    // The next start goes straight to the login, with no channel to choose. The expired token
    // forces a refresh on the way.
    robot.kit.hasTokenExpired = true;
    robot.pressStart();
    robot.awaitLogin("ann");
    EXPECT_EQ(robot.kit.takeLog(), skip);

    robot.awaitFreeInput();
    const std::string lostKey = GameSessionKey();
    robot.server.dropAll();
    // The first wait is needed because the second would be met at once if the restoring had not
    // begun yet. The restored login gets a new session key.
    robot.until(Step_RestoreDisconnecting::DoingRestoreDisconnecting);
    robot.until([] { return !Step_RestoreDisconnecting::DoingRestoreDisconnecting(); }, 20000);
    robot.awaitLogin("ann");
    robot.awaitFreeInput();
    EXPECT_NE(GameSessionKey(), lostKey);
    EXPECT_EQ(PopupHelper::PopupOpenCnt(), 0);
  }
}

TEST(OperatorRoads, AGuestLinksItsAccountToAnIdThatHasNone) {
  for (const Phone& phone : PHONES) {
    SCOPED_TRACE(kv_PlatformType::toString(phone.system));
    OperatorRobot robot(phone.system);
    robot.startAsGuest();
    // The kit's viewer id already belongs to "ann", so the link is refused and the guest keeps
    // both its login and its skip key.
    robot.link("This account is linked to another player.");
    EXPECT_TRUE(IsGuestLogin() && HasLoginSkipKey());

    // No account has viewer id "55", so this link succeeds and changes the login state and
    // channel. The login below then leads to the same guest account.
    robot.kit.viewerId = "55";
    robot.link("The account is linked.");
    EXPECT_EQ(LoginState(), LOGINSTATE_NUV_SMARTDEVICE);
    EXPECT_EQ(ChannelType(), kv_LoginChannelType::NUV);

    robot.pressStart();  // only a login sets the flag for the skip
    robot.chooseChannel("Operator id");
    robot.awaitLogin("guest1");
  }
}

}  // namespace

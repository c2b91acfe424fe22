/*
 * Launches the client against a scripted web server and follows it until the launcher awaits a tap
 * or a popup ends the boot. The logos and the request for the configuration run side by side. Once
 * both are done, the checks for reachability, version and masking follow one another, and then the
 * patch version file. The tests hold back, silence or replace single replies to bring about each
 * order and failure.
 */
#include <filesystem>
#include <future>

#include "base/capabilities_helper.h"
#include "data/constants/const_vars.h"
#include "engine/core_config.h"
#include "game/scenes/startup/logo_helper.h"
#include "support/robot/robot.h"

namespace {

using Reply = WebServer::Reply;
using Paths = std::vector<std::string>;

constexpr char CONFIG[] = "/configs/", REACHABLE[] = "/reachable", VERSION[] = "/api/info_p/is_latest_version",
               MASKING[] = "/api/info_p/is_masking_version";
// Compared as a whole with the paths that were requested, so a request that is added, repeated or
// out of order fails the test.
const Paths WHOLE_CHAIN{CONFIG, REACHABLE, VERSION, MASKING, "/patch/version.dat._gz"};

struct Boot : testing::Test {
  void dropInstallFolder() { std::filesystem::remove(robot.rig().folder() + "/install"); }  // and so the logos
  void awaitLauncher() {
    robot.until([&] { return robot.rig().awaitsTap(); });
  }

  Robot robot;
  WebServer& web = robot.rig().web();
};

TEST_F(Boot, AConfigurationThatComesFirstWaitsForTheLogos) {
  robot.rig().launch();
  robot.wait(600);
  EXPECT_FALSE(kv_CoreConfig::INST);  // the first logo still fades in
  // 600 + 3900 = 4500: the configuration is loaded, but the logos still play. After 400 more, at
  // 4900, they have ended.
  robot.wait(3900);
  EXPECT_TRUE(qd_LogoHelper::isPlaying() && kv_CoreConfig::INST->is_loaded_remote_config());
  // Only the configuration has been asked for so far, as the checks wait for the end of the logos.
  EXPECT_EQ(web.requests().size(), 1);
  robot.wait(400);
  EXPECT_FALSE(qd_LogoHelper::isPlaying());
  awaitLauncher();
  EXPECT_EQ(web.takePaths(""), WHOLE_CHAIN);
  // Counted from zero, request 2 is the version check, the third path of WHOLE_CHAIN.
  EXPECT_EQ(web.requests().at(2).body,
            "platform=" + std::to_string(qd_CapabilitiesHelper::platformType()) + "&version=1.000.000");
}

TEST_F(Boot, LogosThatEndFirstWaitForTheConfiguration) {
  std::promise<void> release;
  // The handler blocks until set_value() is called below. share() makes the future copyable, and
  // the handler with it.
  web.next(CONFIG, [held = release.get_future().share()](Reply&) { held.wait(); });
  // Off while the reply is held and on again after its release. A robot that waited for this reply
  // would never reach the line that releases it.
  robot.rig().waitsForNetwork = false;
  robot.rig().launch();
  // Well past the 4900 by which the logos have ended in the test above, so only the configuration
  // is still missing.
  robot.wait(6000);
  EXPECT_FALSE(qd_LogoHelper::isPlaying() || robot.client().launcher());
  release.set_value();
  robot.rig().waitsForNetwork = true;
  awaitLauncher();
  EXPECT_EQ(web.takePaths(""), WHOLE_CHAIN);
}

TEST_F(Boot, AFailedConfigurationIsToldWhenTheLogosHaveEnded) {
  web.on(CONFIG, [](auto&) { return Reply{.status = 503}; });
  robot.rig().launch();
  // The failure is known by now, but the logos still play, so the message must not be on the
  // screen yet.
  robot.wait(4000);
  EXPECT_TRUE(kv_CoreConfig::INST->is_failed_remote_config());
  EXPECT_FALSE(robot.sees(kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR));
  robot.until([&] { return robot.sees(kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR) && robot.sees("はい"); });
  robot.picture("no configuration");
  robot.tap("はい");
  EXPECT_EQ(robot.rig().exitCode(), 0);
}

// Without any picture, too: the logos are skipped, and the popup's plain buttons work.
TEST_F(Boot, AnUnreachableNetworkIsAskedAgainUntilItAnswers) {
  dropInstallFolder();
  // Two requests stay without an answer, and each brings up the popup that one of the two taps
  // below confirms.
  for (int failures = 0; failures < 2; ++failures) web.next(REACHABLE, [](Reply& reply) { reply.end = Reply::Mute; });
  robot.rig().launch();
  robot.until([&] { return robot.sees("いいえ"); });
  robot.picture("plain popup");
  EXPECT_LT(robot.box("いいえ").x, robot.box("はい").x);
  robot.tap("はい");
  robot.tap("はい");
  awaitLauncher();
  EXPECT_FALSE(robot.sees(kv_ConstVars::LOGINHELPER_DISCONNECTED_POPUP_TEXT));
  // Two silent requests and the one that was answered make 3.
  EXPECT_EQ(std::ranges::count(web.takePaths(""), REACHABLE), 3);
  EXPECT_FALSE(robot.rig().exitCode());
}

TEST_F(Boot, TheBackKeyAsksDuringTheChecksAndTheLauncherKeepsTheQuestion) {
  std::promise<void> release;
  web.next(VERSION, [held = release.get_future().share()](Reply&) { held.wait(); });
  robot.rig().launch();
  robot.until([] { return kv_CoreConfig::INST && kv_CoreConfig::INST->is_loaded_remote_config(); });
  // Switched off only after the configuration has come, so that the held version check is the one
  // reply not waited for.
  robot.rig().waitsForNetwork = false;
  robot.until([&] { return robot.client().launcher() != nullptr; });
  robot.rig().input().key(platform::KEY_BACK, true);
  EXPECT_TRUE(robot.sees(kv_ConstVars::LAUNCHER_APPLICATION_EXIT));
  release.set_value();
  robot.rig().waitsForNetwork = true;
  awaitLauncher();
  // The question was asked during the checks and must still be there with the launcher. This
  // answer closes it without leaving the program.
  robot.tap("いいえ");
  EXPECT_FALSE(robot.sees(kv_ConstVars::LAUNCHER_APPLICATION_EXIT) || robot.rig().exitCode());
}

TEST_F(Boot, ARefusedCheckEndsTheChainInAPopupWhoseButtonExits) {
  struct Case {
    const char* path;
    Reply reply;
    std::string text, button = "はい";
  };
  // Each row names the request to refuse, the reply, the text the popup must show and the button
  // that exits. An unlisted code such as 900 shows the server's own message, while a numeric code,
  // an array and a page that is not JSON all end in the same I/O error.
  const Case cases[] = {
      {REACHABLE, {.end = Reply::Mute}, kv_ConstVars::LOGINHELPER_DISCONNECTED_POPUP_TEXT, "いいえ"},
      {VERSION, {.body = R"({"code": "003"})"}, kv_ConstVars::LOGINHELPER_MOVE_STORE_POPUP_TEXT, "更新"},
      {VERSION, {.body = R"({"code": "900", "message": "Closed today"})"}, "Closed today"},
      {VERSION, {.body = R"({"code": 0})"}, kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR},
      {VERSION, {.body = R"(["000"])"}, kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR},
      {VERSION, {.body = "<html>"}, kv_ConstVars::LOGINHELPER_ERROR_IO_ERROR},
      {VERSION, {.status = 500}, "500 500\""},
      {MASKING, {.status = 502}, "502\""},
      {MASKING, {.body = "<html>"}, ""},
  };
  dropInstallFolder();
  for (const Case& refusal : cases) {
    SCOPED_TRACE(refusal.path + (' ' + refusal.reply.body));
    // Set anew in each turn, as next() scripts a single reply. The steps before the refused one
    // answer as usual.
    web.next(refusal.path, [&](Reply& reply) { reply = refusal.reply; });
    robot.rig().launch();
    robot.until([&] { return robot.sees(refusal.button); });
    EXPECT_NE(robot.tree().find(refusal.text), std::string::npos) << robot.tree();
    robot.tap(refusal.button);
    robot.wait(200);
    // The refused request must be the last one. A chain that went on after it would have left a
    // later path here.
    EXPECT_EQ(web.takePaths("").back(), refusal.path);
    EXPECT_EQ(robot.rig().exitCode(), 0);
    // Each case needs a launch of its own, so the robot is ended before the next turn.
    robot.end();
  }
}

}  // namespace

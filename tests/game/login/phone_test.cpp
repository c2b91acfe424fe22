/*
 * Checks the calls the game makes to the phone's services: startup, ad tracking, achievements,
 * push tokens, notices and the store. The scripted phone stands in for the services and writes
 * each call to a log, which a test takes and thereby empties before its next step. Services named
 * in its failing set report failure, and the system can be switched from Android to iOS in the
 * middle of a test. A PC has none of these services and must answer with failure.
 */
#include "files/local_storage.h"
#include "game/login/ane_helper.h"
#include "game/login/login_helper.h"
#include "game/shop/ane_billing.h"
#include "platform/files.h"
#include "platform/loop.h"
#include "platform/network.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "support/journeys/online_robot.h"
#include "support/scripted_phone.h"

namespace {

using namespace ANEHelper;

constexpr int GOOGLE_PLAY = 3;
const RigOptions ANDROID{.width = 568, .height = 320, .phone = true};

// Call this before the robot starts, so the settings are there when the services are created. The
// insert throws if the closing core tag is missing.
void configure(Robot& robot, const std::string& settings) {
  const std::string path = robot.rig().folder() + "/config_local.xml";
  std::string config = *platform::readFile(path);
  config.insert(config.find("</core>"), settings);
  platform::writeFile(path, config);
}

TEST(Phone, StartsEachServiceOnceWithItsSettingsAndSignsInOnceForAnInstallation) {
  ScriptedPhone phone;
  Robot robot(ANDROID);
  configure(robot,
            "<store_public_key>KEY</store_public_key><store_package_id>p</store_package_id>"
            "<push_sender_id>42</push_sender_id>");
  const std::string services =
                        "conversion(default) initializePush(42) createGameService() createDevice() "
                        "registerForNotifications() theme(20000) ",
                    billing = "createBilling() startService(KEY) ";
  robot.start();
  EXPECT_EQ(phone.takeLog(), services + "signIn() " + billing);
  // The restart keeps the installation, so every service is started again but the sign-in is not
  // repeated.
  robot.restart();
  EXPECT_EQ(phone.takeLog(), services + billing);

  // Billing and push are already running, so neither call leaves an entry in the log below.
  EXPECT_FALSE(InitIAP());
  InItPushMessage();
  DoVibration(30);
  IAB_LoadItemDetails();
  // The item ids are built from the configured package id: "p" and "dc1" give "p_dc1".
  EXPECT_EQ(phone.takeLog(), "vibrate(30) loadItemDetails(p_dc1 p_dc5 p_dc24 p_dc45 p_dc92 p_dc165) ");
}

// Links with the game's schemes are reported without what follows "?" or "#", in upper or lower
// case. A web address is reported whole, but only the first argument counts. Plain settings such
// as "viewer_id=SECRET" report just the session.
TEST(Phone, TellsTheTrackerOfALaunchButNoKeyOfALogin) {
  const std::pair<std::vector<std::string>, std::string> cases[] = {
      {{}, ""},
      {{"qavmjp://sendparam?payload=SECRET"}, "reengagement(qavmjp://sendparam) "},
      {{"QAVJP://sendparam#SECRET"}, "reengagement(QAVJP://sendparam) "},
      {{"viewer_id=SECRET"}, ""},
      {{"back=https://SECRET"}, ""},
      {{"://SECRET"}, ""},
      {{"https://ads.example/open?campaign=7", "SECRET"}, "reengagement(https://ads.example/open?campaign=7) "},
  };
  ScriptedPhone phone;
  InitAdLtv();
  phone.takeLog();
  for (const auto& [arguments, reported] : cases) {
    platform::application().dispatch(platform::INVOKE, arguments);
    EXPECT_EQ(phone.takeLog(), "sessionStart() " + reported);
  }
  reset();
}

TEST(Phone, AnswersEachAchievementOfABurstByItsOwnResult) {
  ScriptedPhone phone;
  phone.failing = {"signIn", "c"};
  Robot robot(ANDROID);
  robot.start();
  std::string log;
  const auto complete = [&](int service, const std::string& id) {
    // The id is copied into each callback because the answer can come after this call has
    // returned.
    CompleteAchievement(
        service, id, [&, id] { log += '+' + id; }, [&, id] { log += '-' + id; });
  };
  complete(GOOGLE_PLAY, "out");
  // The request is made while the sign-in has failed. It is remembered, and the list opens as soon
  // as a later sign-in succeeds.
  ShowAchievement();
  robot.step();
  phone.failing.erase("signIn");
  phone.takeLog();
  SignInAchievement();
  robot.step();
  EXPECT_EQ(phone.takeLog(), "signIn() showAchievements() ");  // it was still wished for

  // Another service number or an empty id fails at once, without a frame in between. The "-out"
  // before them comes from the try made while signed out.
  complete(2, "portal"), complete(GOOGLE_PLAY, "");
  EXPECT_EQ(std::exchange(log, {}), "-out-portal-");
  // All three are sent before any result is in, so each result must find its own callback: only
  // "c" fails.
  for (const char* id : {"a", "b", "c"}) complete(GOOGLE_PLAY, id);
  robot.step();
  EXPECT_EQ(phone.takeLog(), "unlock(a) unlock(b) unlock(c) ");
  EXPECT_EQ(log, "+a+b-c");
}

// A failed start leaves the key empty and must not block the next try. The iOS token loses its
// brackets and its space: "<0a1b 2c3d>" is stored as "0a1b2c3d".
TEST(Phone, AsksForAPushTokenAgainAfterAFailureAndTrimsThatOfIOS) {
  ScriptedPhone phone;
  phone.failing = {"initialize"};
  phone.token = "<0a1b 2c3d>";
  Robot robot(ANDROID);
  robot.start();
  EXPECT_EQ(DeviceKey(), "");
  phone.failing.clear();
  ScriptedPhone::becomeIOS();
  InItPushMessage();
  robot.step();
  EXPECT_EQ(kv_LocalStorage::INST().GetText(kv_StorageType::E_STORAGE_TYPE_DEVICE_KEY), "0a1b2c3d");
}

TEST(Phone, HasAnEnergyNoticeOnlyWhileTheGameIsInTheBackground) {
  ScriptedPhone phone;
  OnlineRobot robot(ANDROID);
  // The energy is set on the server's account first and reaches the game through the login.
  // Maximizing beforehand ends the previous round in the background.
  const auto minimized = [&](int energy) {
    phone.maximize();
    robot.account().m_User.m_StatusInfo.m_sEnergy = energy;
    logIn(robot.server, "ann");
    phone.minimize();
    robot.step();
    return phone.notices;
  };
  const int full = kv_UserDB::UserStatusModel().MaxEnergy();
  auto notices = minimized(full - 5);
  ASSERT_EQ(notices.size(), 1u);
  EXPECT_EQ(notices[0].id, 1000);
  // Five points below the maximum give a due time of 720. At or above the maximum there is nothing
  // to wait for, so no notice is made.
  EXPECT_EQ(notices[0].dueTime, 12 * 60);
  EXPECT_TRUE(minimized(full).empty());
  EXPECT_TRUE(minimized(full + 3).empty());

  ScriptedPhone::becomeIOS();
  // On iOS the title is put in front of the message in one text.
  EXPECT_EQ(minimized(0).at(0).message, notices[0].title + notices[0].message);
  kv_LocalStorage::INST().Set(kv_StorageType::E_STORAGE_TYPE_PUSH_STATE, 0, false);
  EXPECT_TRUE(minimized(0).empty());
}

TEST(Phone, OpensItsOwnStoreForANewVersionAndOnlyIOSStaysOpen) {
  Robot robot(ANDROID);
  configure(robot,
            "<google_store_url>https://g.example</google_store_url>"
            "<apple_store_url>https://a.example</apple_store_url>");
  robot.start();
  std::string opened;
  platform::setUrlOpener([&](const std::string& url) { opened += url + ' '; });
  const platform::Facts android = platform::facts();
  // iOS goes first because the exit flag stays up after the Android half and would hide that iOS
  // leaves it down.
  ScriptedPhone::becomeIOS();
  qd_LoginHelper::MoveStore();
  EXPECT_FALSE(platform::isExiting());
  platform::setFacts(android);
  qd_LoginHelper::MoveStore();
  EXPECT_TRUE(platform::isExiting());
  EXPECT_EQ(opened, "https://a.example https://g.example ");
  // The opener refers to a local string, so it must be removed before the test ends.
  platform::setUrlOpener(nullptr);
}

TEST(Phone, APCHasNoneOfIt) {
  Robot robot({.width = 568, .height = 320});
  robot.start();
  // The chain goes on only while each call returns false, so all three are made and all must
  // refuse.
  EXPECT_FALSE(IAB_PurchaseItem("p_dc5") || IAB_PurchaseItem("p_dc5") || hasGameService());
  bool failed = false;
  // The failure is reported within the call itself; no frame is run before the check.
  CompleteAchievement(GOOGLE_PLAY, "a", nullptr, [&] { failed = true; });
  EXPECT_TRUE(failed);
}

}  // namespace

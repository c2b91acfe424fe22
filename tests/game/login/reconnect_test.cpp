#include "game/battle/step_mission_play.h"
#include "game/login/login_helper.h"
#include "game/scenes/loading_bar_helper.h"
#include "game/scenes/step_login.h"
#include "game/scenes/step_restore_disconnecting.h"
#include "game/town/step_hometown.h"
#include "game/town/step_metropolis.h"
#include "player/fellows/fellow_model.h"
#include "player/items/item_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"
#include "support/channel_robot.h"
#include "support/signing_robot.h"
#include "vserver/virtual_server.h"

namespace {

using Overlay = Step_RestoreDisconnecting;

template <class Scene>
struct Empty final : Scene {
  kv_CoreEntity* Player() const override { return nullptr; }
};

struct Reconnect : testing::Test {
  Reconnect() { robot.signIn(); }

  template <class Scene>
  kv_Ref<Scene> enter() {
    const auto scene = kv_Make<Empty<Scene>>();
    robot.client().LeaveRunning();
    robot.client().EnterRunning(scene);
    return scene;
  }
  void drop() {
    robot.server.dropAll();
    robot.until(Overlay::DoingRestoreDisconnecting);
  }
  void awaitReturn() {
    robot.until([] { return !Overlay::DoingRestoreDisconnecting(); }, 20000);
    EXPECT_TRUE(kv_NetworkUtil::PhysicalSocket().Connected());
    EXPECT_FALSE(qd_LoadingBarHelper::NowSemiLoading() || qd_LoadingBarHelper::NowLoading());
  }
  static auto belongings() {
    return std::pair(kv_UserDB::ItemModel().GetWarehouse().size(), kv_UserDB::FellowModel().GetFellowNum());
  }

  SigningRobot robot{{.width = 568, .height = 320, .phone = true}};
};

TEST_F(Reconnect, ATownGoesOnAndHoldsNothingTwice) {
  const auto town = enter<Step_Hometown>();
  const auto before = belongings();
  drop();
  EXPECT_FALSE(Overlay::TryRestoreDisconnect());
  awaitReturn();
  EXPECT_FALSE(town->IsGone());
  EXPECT_EQ(belongings(), before);
}

TEST_F(Reconnect, SharedPlacesAreLeftAndAMissionAloneGoesOn) {
  for (const bool isMission : {false, true}) {
    const kv_Ref<Step_CoreRunning> shared =
        isMission ? kv_Ref<Step_CoreRunning>(enter<Step_MissionPlay>()) : enter<Step_MetroPolis>();
    drop(), awaitReturn();
    EXPECT_TRUE(shared->IsGone());
  }

  const auto mission = enter<Step_MissionPlay>();
  vs_VirtualServer& server = vs_VirtualServer::INST();
  kv_NetworkUtil::SwitchVirtualServer();
  ASSERT_TRUE(server.CreateFromMission(MissionCID::names().value("bog_01"), 0, 0, 0));
  server.Start();
  drop();
  EXPECT_TRUE(server.IsPause());
  awaitReturn();
  EXPECT_FALSE(server.IsPause() || mission->IsGone());
  EXPECT_NE(&kv_NetworkUtil::CurrentSocket(), &kv_NetworkUtil::PhysicalSocket());
}

TEST_F(Reconnect, AsksAfterFourAttempts) {
  for (int attempt = 0; attempt < 4; ++attempt)
    robot.server.next<CPacket_LOGIN_REQ>().refuse<CPacket_LOGIN_RES>(-10 - attempt);
  drop();
  robot.until([&] { return robot.sees("The connection was lost.\nError Code : #-13"); }, 15000);
  robot.rig().draw();
  robot.wait(100);
  robot.picture("question");

  robot.server.stopListening();
  robot.tap("OK");
  robot.until([&] { return !robot.sees("OK"); });
  robot.until([&] { return robot.sees("OK"); }, 15000);
  robot.server.restart();
  robot.tap("OK");
  awaitReturn();
}

TEST_F(Reconnect, EndsTheGameWithoutAWayToSignIn) {
  Overlay::reset();  // forgets the developer login
  drop();
  robot.until([&] { return robot.sees("The login has expired. Please start the game again."); });
  robot.tap("OK");
  EXPECT_TRUE(robot.rig().exits());
}

TEST(GuestReconnect, SignsInWithTheSavedKeyAndKeepsItThroughEveryFailure) {
  ChannelRobot robot({.phone = true});
  robot.startAsGuest();
  const auto saved = robot.secrets->values;
  const auto before = Reconnect::belongings();
  const std::string firstSession = qd_LoginHelper::GameSessionKey();
  robot.server.dropAll();
  robot.until(Overlay::DoingRestoreDisconnecting);
  robot.until([] { return !Overlay::DoingRestoreDisconnecting(); });
  EXPECT_TRUE(robot.server->sessionOf("guest1"));
  EXPECT_NE(qd_LoginHelper::GameSessionKey(), firstSession);
  EXPECT_EQ(Reconnect::belongings(), before);

  for (const char* body : {"<html>", R"({"code": "000"})", R"({"code": "001"})", R"({"code": "006"})"})
    robot.rig().web().next("/api/auth/login_skip", [body](auto& reply) { reply.body = body; });
  robot.server.dropAll();
  robot.until([&] { return robot.sees("The connection was lost.\nError Code : #6"); }, 15000);
  robot.rig().draw();
  robot.wait(100);
  robot.picture("question");
  EXPECT_EQ(robot.secrets->values, saved);
  robot.tap("Cancel");
  EXPECT_TRUE(robot.rig().exits());
}

}  // namespace

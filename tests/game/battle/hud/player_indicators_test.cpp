/*
 * Checks the signs that point to other users in a mission of several: how many there may be, where
 * one stands when its user is out of view, and how a head number survives a portal. The fixture
 * puts the running scene in multi mode and in the playing state before a test body starts. The
 * tests then change the helper's list or move a user, let some time pass, and read the outcome
 * either from the helper's length or from the active UI layers.
 */
#include "game/actors/players/player_field.h"
#include "game/battle/hud/player_indication.h"
#include "game/battle/hud/player_indicator_helper.h"
#include "ui/text/text_label.h"
#include "world/maps/world.h"

namespace {

struct PlayerIndicators : PlayerField {
  PlayerIndicators() {
    scene().SetMultiMode();
    scene().SetSceneState(Step_MissionPlay::STATE_PLAYING);
    player->ResetPos({1024, 512, 0});
    start = player->CurPos();
  }
  static Step_MissionPlay& scene() { return *Step_MissionPlay::running(); }
  static PlayerIndicatorHelper& signs() { return *PlayerIndicatorHelper::inst; }
  Net_User& user(std::uint32_t id, const char* name = "bo") { return add(makeUser(id, 1, name), 0); }

  // Counts a sign only if its layer is active and it is visible, so a hidden sign is left out
  // although the helper may still hold it.
  std::vector<PlayerIndication_UI*> shown() const {
    std::vector<PlayerIndication_UI*> all;
    for (const auto& layer : kv_UIMgr::INST->ActivatedUIs())
      if (auto* const sign = dynamic_cast<PlayerIndication_UI*>(layer.get()); sign && sign->visible())
        all.push_back(sign);
    return all;
  }
};

TEST_F(PlayerIndicators, EachUserHasOneAtMost) {
  std::vector<Net_User*> users;
  for (std::uint32_t id = STRANGER; id < STRANGER + 5; ++id) users.push_back(&user(id));
  EXPECT_FALSE(signs().Push(nullptr) || signs().Push(player.get()));
  // Pushing the first user again succeeds in each round but adds nothing: eight accepted pushes
  // leave four signs, not eight.
  for (int i = 0; i < 4; ++i) EXPECT_TRUE(signs().Push(users[std::size_t(i)]) && signs().Push(users[0]));
  EXPECT_EQ(signs().length(), 4);
  EXPECT_FALSE(signs().Push(users[4]));
  // The second call finds nothing to remove and must do no harm, so the length goes from 4 to 3
  // and not to 2.
  signs().PopElement(*users[0]), signs().PopElement(*users[0]);
  EXPECT_EQ(signs().length(), 3);
  EXPECT_TRUE(signs().Push(users[4]));

  // This user goes without a PopElement. Signs 1, 2, 3 and 4 become 1, 3 and 4, which leaves room
  // for user 0 below. The pointer in `users` must not be used after this.
  kv_SafeDispose(kv_EntityFactory::Running()->Remove(users[2]->ID()).get());  // without a word
  robot.wait(100);
  EXPECT_TRUE(signs().Push(users[0]));
  EXPECT_EQ(signs().length(), 4);
  // Holds the scene so that it can still be disposed after the client has left it.
  const kv_Ref mission(&scene());
  robot.client().LeaveRunning();
  mission->dispose();
  EXPECT_EQ(signs().length(), 0);
}

TEST_F(PlayerIndicators, StandAtTheEdgeTowardsWhoeverIsOutOfView) {
  Net_User& other = user(STRANGER);
  other.SetHeadUpUserNumber(2);
  other.Load("media/model/man.bin.xml");
  signs().Push(&other);
  const kv_Rectangle view = kv_EngineINST->GetViewPort();
  // `mode` also picks the group and the label by index. To the left the sign keeps the RIGHT mode
  // and only moves to x 0. When a user is out of view both ways, as in "below left", the vertical
  // mode wins and x still leans to the side.
  const struct {
    const char* name;
    double dx, dy;
    int mode, x;  // -1: anywhere
  } cases[] = {
      {"right", 900, 0, PlayerIndication_UI::RIGHT, kv_ToInt(view.width) - 62},
      {"left", -900, 0, PlayerIndication_UI::RIGHT, 0},
      {"below", 0, -480, PlayerIndication_UI::TOP, -1},
      {"below left", -900, -480, PlayerIndication_UI::TOP, 44},
      {"above", 0, 500, PlayerIndication_UI::BOTTOM, -1},
  };
  // The order has to match the values of TOP, RIGHT and BOTTOM, which are used as indices 0, 1 and
  // 2.
  const char* const groups[] = {"group_top", "group_right", "group_bottom"};
  const char* const numbers[] = {"label_top_number", "label_right_number", "label_bottom_number"};
  for (const auto& [name, dx, dy, mode, x] : cases) {
    other.ResetPos(at(dx, dy));
    robot.wait(100);
    const auto signsShown = shown();
    ASSERT_EQ(signsShown.size(), 1U) << name;
    EXPECT_EQ(signsShown[0]->renderGroupmode(), mode) << name;
    const kv_CoreControl& group = signsShown[0]->FindCustomId_Safety(groups[mode]);
    if (x >= 0) EXPECT_EQ(group.local_x(), x) << name;
    EXPECT_EQ(robot.text({*signsShown[0], numbers[mode]}), "2P") << name;
    EXPECT_TRUE(group.local_y() >= 0 && group.local_y() + group.height() <= view.height) << name;
    robot.picture(name);
  }
  // Near enough to be in view, so no sign is needed.
  other.ResetPos(at(100, 0));
  robot.wait(100);
  EXPECT_TRUE(shown().empty());
  other.ResetPos(at(900, 0));
  // The user is far off again, so only the scene's state can keep the sign away here.
  scene().SetSceneState(Step_MissionPlay::STATE_BEGUN);
  robot.wait(100);
  EXPECT_TRUE(shown().empty());
  scene().SetSceneState(Step_MissionPlay::STATE_PLAYING);
  scene().OnMissionEnd(true);
  robot.wait(100);
  EXPECT_TRUE(shown().empty()) << "they would lie over the results";
}

TEST_F(PlayerIndicators, ComeBackAfterAPortalWithTheirNumbers) {
  scene().party().SetPlayerUserNumber(1);
  Net_User *moved = &user(STRANGER, "bo"), &stays = user(STRANGER + 1, "cy");
  moved->SetHeadUpUserNumber(3);
  signs().Push(moved), signs().Push(&stays);
  signs().InsertUserNameHeadNum(*moved);
  signs().TeleportAllUserEntityPush();  // nobody has gone anywhere
  EXPECT_EQ(signs().length(), 2);

  for (int portals = 0; portals < 3; ++portals) {
    // Only who is announced here comes back after the portal. The own player is announced too but
    // gets no sign, and "cy" is not, so one sign remains of two.
    signs().PushPortalMoveEntity(*moved), signs().PushPortalMoveEntity(*player);
    signs().Telport_PopAllUserEntity();
    EXPECT_EQ(signs().length(), 0);
    kv_SafeDispose(kv_EntityFactory::Running()->Remove(STRANGER).get());
    // A new object under the same id. Nothing here gives it a number, so the 3 checked below has
    // to come from what the helper kept.
    moved = &user(STRANGER, "bo");
    // The second call must not add the same user twice.
    signs().TeleportAllUserEntityPush(), signs().TeleportAllUserEntityPush();
    EXPECT_EQ(signs().length(), 1);
    EXPECT_EQ(moved->m_nHeadNum, 3);
    signs().InsertUserNameHeadNum(*moved);
  }
  // With the announced moves cleared, emptying and refilling the list brings nobody back.
  signs().ClearPotalMoveEntities();
  signs().Telport_PopAllUserEntity(), signs().TeleportAllUserEntityPush();
  EXPECT_EQ(signs().length(), 0);

  signs().endMission();  // in the next one a number may be another's
  moved->SetHeadUpUserNumber(2);
  signs().PushPortalMoveEntity(*moved);
  signs().Telport_PopAllUserEntity(), signs().TeleportAllUserEntityPush();
  EXPECT_EQ(moved->m_nHeadNum, 2);
}

}  // namespace

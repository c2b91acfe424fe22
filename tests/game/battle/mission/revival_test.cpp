// What a multi mission shows of falls, revivals and the great dragon, by direct calls.

#include <climits>

#include "effect/effect_mgr.h"
#include "game/actors/marks/head_up_gauge.h"
#include "game/actors/players/player_field.h"
#include "game/actors/step_battle_effect.h"
#include "game/battle/hud_log.h"
#include "model/model.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/skill_messages.h"

namespace {

// Calls the revival directly and reads the effects from one text log. Each take returns what was
// written since the last one, so screens and requests are compared in the order in which they
// happened.
struct MultiMission : PlayerField {
  MultiMission() : PlayerField(HudLog::SCREENS) {
    // Writes the UID in hexadecimal, as the log does for falls, so the stranger appears as 1f in
    // both.
    kv_DefClientPacket::INST().onSend<CPacket_RESURRECTION_CAST_REQ>(
        [](auto& cast) { return HudLog::text += fmt::format("revive {:x}; ", cast.m_TargetUID), false; });
    kv_DefClientPacket::INST().onSend<CPacket_SUMMON_DRAGON_REQ>(
        [](auto& summon) { return HudLog::text += fmt::format("status {}; ", summon.m_sStatus), false; });
    HudLog::openScreens();
  }

  // Makes the mission a multi mission with the player as number 2 and one stranger. The stranger
  // borrows the player's model, and its loading must be over before anyone taps on it.
  void enterMultiMode() {
    mission().SetMultiMode();
    mission().party().SetPlayerUserNumber(2);
    mission().party().SetOtherUser(STRANGER, 1, {}, 0);
    other = &add(makeUser(STRANGER, GenderType::Male, "Ida"), 100);
    other->Load(player->Model()->core()->GetURL());
    robot.until([&] { return other->IsModelReady(); });
  }
  static Step_MissionPlay& mission() { return *Step_MissionPlay::running(); }
  static MissionRevival& revival() { return mission().revival(); }
  // The death comes before the popup, because the popup is ignored for somebody who still stands.
  void fall(Net_User& user) {
    user.OnDie(0, 0, false);
    revival().UserDieRevivePopup(user.ID());
    robot.wait(100);
  }
  // The offset of 10 is applied before the scaling, so the tap hits the same spot of the figure at
  // any scale of the scene.
  void tapFallen() {
    const double scale = mission().GetSceneScaling();
    robot.tapAt({other->ScreenPosition().x * scale, (other->ScreenPosition().y - 10) * scale});
    robot.wait(100);
  }
  std::string id() const { return fmt::format("{:x}", player->ID()); }

  // Set by enterMultiMode alone, so a test must call that before it lets the stranger fall or taps
  // on it.
  kv_Ref<Net_User> other;
};

TEST_F(MultiMission, AFallenPlayerAsksAndIsRevivedAtTheSecondTry) {
  revival().UserDieRevivePopup(player->ID());
  robot.wait(100);
  EXPECT_FALSE(robot.isOpen(UIFileCID::Revive));  // a single mission

  enterMultiMode();
  revival().UserDieRevivePopup(player->ID());
  robot.wait(100);
  EXPECT_FALSE(robot.isOpen(UIFileCID::Revive));  // it stands yet
  fall(*player);
  EXPECT_TRUE(robot.isOpen(UIFileCID::Revive));
  EXPECT_EQ(HudLog::take(), "2P; " + id() + " fell; ");

  // The second call must change nothing, and neither call may write to the log that is compared
  // below.
  revival().ViewReviveSkill(player->ID(), 1);
  revival().ViewReviveSkill(player->ID(), 1);
  EXPECT_FALSE(robot.isOpen(UIFileCID::Revive));
  EXPECT_TRUE(player->isReviveRequested());
  // Status 2 logs that the revival has begun, 4 that the player still lies and 3 that it lives.
  // The 77 is unknown and adds nothing, so five calls give four entries.
  for (const int status : {2, 4, 2, 3, 77}) revival().NotifyResurrectionStatus(STRANGER, player->ID(), status);
  EXPECT_EQ(HudLog::take(),
            id() + " is being revived; " + id() + " still lies; " + id() + " is being revived; " + id() + " lives; ");
  robot.step();
  EXPECT_TRUE(player->IsAlive());
  EXPECT_FALSE(player->isReviveRequested() || revival().GetResurrectState());

  fall(*player);  // once more
  EXPECT_TRUE(robot.isOpen(UIFileCID::Revive));
  // Raises the player at once, without a frame in between, and closes the screen that the new fall
  // has opened.
  revival().PortalUserRevive();
  EXPECT_TRUE(player->IsAlive());
  EXPECT_FALSE(robot.isOpen(UIFileCID::Revive));
}

TEST_F(MultiMission, WhoeverLiesWhenItEndsIsAskedNoMore) {
  enterMultiMode();
  fall(*player);
  EXPECT_TRUE(robot.isOpen(UIFileCID::Revive));
  mission().OnMissionEnd(true);
  EXPECT_FALSE(robot.isOpen(UIFileCID::Revive));
  revival().UserDieRevivePopup(player->ID());  // a notice that comes late
  robot.wait(100);
  EXPECT_FALSE(robot.isOpen(UIFileCID::Revive));
}

// A tap on the fallen stranger does nothing before help was asked for, sends a request from
// nearby, and makes the player walk from afar.
TEST_F(MultiMission, ThePlayerHelpsWhoeverIsNearAndWalksToTheOthers) {
  enterMultiMode();
  fall(*other);
  EXPECT_EQ(HudLog::take(), "1f fell; ");
  tapFallen();
  EXPECT_EQ(HudLog::take(), "");
  revival().ViewReviveSkill(STRANGER, 1);
  robot.wait(1500);
  robot.picture("asks");
  // Both taps come within a short time; the log must hold one request.
  tapFallen(), tapFallen();
  EXPECT_EQ(HudLog::take(), "revive 1f; ") << "a double tap asks once";
  robot.wait(300);
  player->ResetPos(at(-400));  // from there it walks
  tapFallen();
  EXPECT_EQ(HudLog::take(), "");
  EXPECT_TRUE(player->IsInCommander(PlayerCmdType::ChaseAction));
  // Ends the walk, which could otherwise reach the stranger and send a request during the steps
  // below.
  player->Reserve_Clear();

  // The player is the helper and the stranger the one helped. Status 2 sets the state of helping
  // again before each of three ways to end it: status 4, the stranger's leaving and the portal.
  const auto cast = [&](int status) { revival().NotifyResurrectionStatus(player->ID(), STRANGER, status); };
  cast(2);
  robot.picture("is_helped");
  EXPECT_TRUE(revival().GetResurrectState());
  tapFallen();
  cast(4);
  EXPECT_FALSE(revival().GetResurrectState());
  cast(2);
  revival().IngResurectUserOut(STRANGER);
  EXPECT_FALSE(revival().GetResurrectState());
  cast(2);
  revival().PortalUserRevive();
  EXPECT_FALSE(revival().GetResurrectState());

  revival().ReviveComplete(STRANGER, 100);
  EXPECT_TRUE(other->IsAlive());
  EXPECT_FALSE(other->isReviveRequested());
}

// Whether a refusal is explained depends on what happened since the request: if somebody else
// began to help, the player turns away silently.
TEST_F(MultiMission, WhoeverComesSecondTurnsAwayWithoutAWord) {
  enterMultiMode();
  fall(*other);
  revival().ViewReviveSkill(STRANGER, 1);
  robot.wait(1500);
  // Empties the log afterwards, so that later comparisons see only what the player does.
  const auto otherHelps = [&](int status) {
    revival().NotifyResurrectionStatus(PARTNER, STRANGER, status);
    HudLog::take();
  };
  const auto refuse = [&] {
    robot.push(CPacket_RESURRECTION_CAST_RES{-32085});
    robot.wait(300);
    return robot.sees("There is nobody to help up.");
  };
  player->ResetPos(at(-400));
  tapFallen();
  otherHelps(2);
  // The player has arrived, but somebody else is helping by now: no request may go out, and the
  // walk must be given up.
  player->ResetPos(other->CurPos());
  robot.wait(300);
  EXPECT_EQ(HudLog::take(), "");
  EXPECT_FALSE(player->IsInCommander(PlayerCmdType::ChaseAction));

  // The other helper breaks off with status 4, so the same tap now sends the request.
  otherHelps(4);
  tapFallen();
  EXPECT_EQ(HudLog::take(), "revive 1f; ");
  otherHelps(2);
  EXPECT_FALSE(refuse());
  otherHelps(3);
  EXPECT_FALSE(refuse());
  // A new call for help clears what the other helper did, and only then does the refusal show its
  // message.
  revival().ViewReviveSkill(STRANGER, 1);
  EXPECT_TRUE(refuse()) << "nobody else has helped";
}

// The wolf stands at the same place as the stranger, so without precedence for the mark the tap
// would go to the enemy.
TEST_F(MultiMission, ATapOnTheMarkHelpsAlsoWhereAnEnemyStands) {
  enterMultiMode();
  fall(*other);
  revival().ViewReviveSkill(STRANGER, 1);
  Net_CoreEntity& enemy = addWolf(WOLF, 100);
  enemy.Load(player->Model()->core()->GetURL());  // as high as the mark
  robot.until([&] { return enemy.IsModelReady(); });
  robot.wait(1500);
  HudLog::take();
  robot.picture("below_the_mark");
  const double scale = mission().GetSceneScaling();
  // The model's upper edge in local units times its scale gives the height on the stage; 16 more
  // reaches into the mark above it.
  const double top = other->GetLocalPosFromUV(0, 1)->y * other->LocalScale().y;
  robot.tapAt({other->ScreenPosition().x * scale, (other->ScreenPosition().y + top + 16) * scale});
  robot.wait(100);
  EXPECT_EQ(HudLog::take(), "revive 1f; ");
}

TEST_F(MultiMission, LightsTheRunesOfTheDragonThatCanBeSummoned) {
  const int dragon = SummonDragonCID::names().value("old_ashwing");
  // Of the values 2, 1 and 2 the first and the last light their runes, while rune 1 stays empty.
  mission().SetSummonDragonInfo(dragon, 2, 1, 2);
  EXPECT_EQ(HudLog::take(), "+runes; empty 2 2 2; rune 0 is 3; rune 2 is 5; ");
  // None of these numbers names a dragon. Each call takes the runes away, also when they are gone
  // already.
  for (const int none : {0, INT_MIN, 4711}) mission().SetSummonDragonInfo(none, 2, 2, 2);
  EXPECT_EQ(HudLog::take(), "-runes; -runes; -runes; ");
}

TEST_F(MultiMission, PlaysTheSummoningAndReportsItOnce) {
  const int depth = player->DepthPriority();
  // The log is emptied after the dragon is set, so the result covers just the summoning. Each
  // scene must give back the screens and the player's depth.
  const auto play = [&](std::string_view dragon) {
    mission().SetSummonDragonInfo(SummonDragonCID::names().value(dragon), 0, 0, 0);
    HudLog::take();
    mission().SummonDragonEFFECT();
    robot.wait(2000);
    robot.picture("summoned");
    robot.until([] { return !kv_EngineINST->FindFromClass<Step_BattleEffect>(); });
    EXPECT_TRUE(kv_Vars::ViewUI);
    EXPECT_EQ(player->DepthPriority(), depth);
    return HudLog::take();
  };
  // Set once for all three rounds: the first uses it up with its report of status 2, and the
  // others report nothing.
  player->setDoSummonDragon(true);
  EXPECT_EQ(play("old_ashwing"), "-runes; not ready; status 2; ");
  EXPECT_EQ(play("old_ashwing"), "-runes; not ready; ");
  EXPECT_EQ(play("nobody"), "-runes; not ready; ");  // it has no effect to wait for
}

// Calls every notice handler with 5 ids and 6 numbers, 30 rounds in all, among them ids of nobody
// and of a wolf, which is no user. The step after each round lets postponed work run as well.
TEST_F(MultiMission, SurvivesHostileNotices) {
  enterMultiMode();
  const std::uint32_t wolf = addWolf(WOLF, 200).ID();
  for (const std::uint32_t id : {0u, 4711u, wolf, STRANGER, player->ID()})
    for (const int n : {0, 1, 2, 3, 4, INT_MIN}) {
      revival().UserDieRevivePopup(id);
      revival().ViewReviveSkill(id, n);
      revival().NotifyResurrectionStatus(id, id, n);
      revival().ReviveComplete(id, n);
      revival().IngResurectUserOut(id);
      robot.step();
    }
  // A null target must be accepted, and after the screen is shut no revival may count as under
  // way.
  revival().SendResurrctCast(nullptr);
  revival().DeactiveRevive();
  EXPECT_FALSE(revival().GetResurrectState());
}

}  // namespace

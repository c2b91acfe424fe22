/*
 * Lets two users, Ann and Bob, share one mission and checks who may order whom, who gets the
 * answers and when the fight is lost. The first fixture starts both without fellows; the second
 * gives Ann a partner who can take her place on the field. Most tests send packets under one
 * user's id or kill actors directly, run the clock and then read the notices or the mission's
 * state. Because notices pile up, a test forgets the old ones before the act whose results it
 * wants to see.
 */
#include <gtest/gtest.h>

#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/fights/battle_stage.h"
#include "vserver/mission/mission_stage.h"
#include "world/states/core_fsm_mgr.h"

// As a game server hosts a fight: users without fellows, and every packet through its bytes.
namespace {

constexpr std::uint32_t ANN = BattleStage::PLAYER, BOB = ANN + 1;

struct SeveralUsers : testing::Test {
  void begin(std::string_view mission) {
    // Set before the mission begins, so that its first packets go through their bytes too.
    stage.passesBytes = true;
    stage.begin(mission, stage.party(4), {stage.party(4, {}, "witch", BOB)});
  }
  // Looks only at what was heard since the last forget(), so a blow from an earlier phase does not
  // count once that was called.
  bool hasStruck(std::uint32_t user) {
    return std::ranges::any_of(stage.heard<CPacket_UPDATE_STATUS>(), [&](const auto& change) {
      return change.m_ReasonerUID == user && change.m_usType == UpdateStatusType::HP && change.m_nParam3 > 0;
    });
  }

  BattleStage stage;
};

TEST_F(SeveralUsers, WinTogetherThroughAPortal) {
  begin("forest_01");
  Fighter &ann = stage.addFighter(ANN), &bob = stage.addFighter(BOB);
  // Forgets once, then waits for a blow of Bob's and one of Ann's while the other holds still, and
  // finally lets both fight again.
  const auto expectBlowsOfBoth = [&] {
    stage.forget();
    for (const Fighter* const striker : {&bob, &ann}) {  // in turn, or the quicker one might leave nothing to the other
      ann.fights = striker == &ann, bob.fights = striker == &bob;
      EXPECT_TRUE(stage.runUntil([&] { return hasStruck(striker->uid()); }));
    }
    ann.fights = bob.fights = true;
  };
  expectBlowsOfBoth();
  ASSERT_TRUE(stage.runUntil([&] { return stage.view.sector == 1; }, 300'000));
  // Once more in the second sector: the portal must leave both able to strike.
  expectBlowsOfBoth();
  EXPECT_EQ(stage.playOut(), MissionStateType::Success);
}

TEST_F(SeveralUsers, NeitherOrdersTheOther) {
  stage.makeArena();
  begin(stage.ARENA);
  const std::uint32_t wolf = stage.addMonster("wolf", 1900, 900).ID();
  stage.forget();
  // All three requests name Ann as the one who acts but come from Bob.
  stage.send(CPacket_MOVE_REQ{.m_UserUID = ANN, .m_vCurPos = {500, 500}, .m_vDestPos = {800, 500}}, BOB);
  stage.send(CPacket_ATTACK_BEGIN_REQ{ANN, wolf}, BOB);
  stage.send(CPacket_SKILL_BEGIN_REQ{ANN, ANN, idOf<SkillCID>("shield_wall")}, BOB);
  stage.run(1000);
  // One answer to each request and nothing else, so no movement or skill of Ann's was announced.
  EXPECT_EQ(stage.ids(), "16 20 39");
  for (const auto& answer : stage.all()) EXPECT_EQ(answer.user, BOB) << answer.packet.GetID();
  EXPECT_EQ(stage.player().CurPos(), (kv_Vector3D{500, 500}));
}

TEST_F(SeveralUsers, OnlyTheLastDeathIsADefeat) {
  stage.makeArena();
  begin(stage.ARENA);
  vs_FindActor(ANN)->OnDie(0, 0, true, true);
  // Bob still lives, so ten seconds on the mission is still running.
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Start);
  vs_FindActor(BOB)->OnDie(0, 0, true, true);
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Fail);
}

TEST_F(SeveralUsers, TheLastLivingOnesLeavingIsADefeat) {
  stage.makeArena();
  begin(stage.ARENA);
  vs_FindActor(BOB)->OnDie(0, 0, true, true);
  // Runs once with Bob dead and Ann still there, so the defeat has to come from her leaving.
  stage.step();
  stage.server().removeUser(ANN);
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Fail);
}

struct UserWithPartner : SeveralUsers {
  static constexpr std::uint32_t PARTNER = 0x18000000;

  // Does not use begin(), as Ann's party needs the partner filled in before the mission starts.
  // The partner's data is borrowed from the formation of another party.
  UserWithPartner() {
    stage.makeArena();
    vs_Party party = stage.party(4);
    party.partner = {.m_PartnerUID = PARTNER, .m_PartnerData = stage.party(9, {"odile"}).formation->at(0)};
    stage.passesBytes = true;
    stage.begin(stage.ARENA, party, {stage.party(4, {}, "witch", BOB)});
  }
};

TEST_F(UserWithPartner, IsNotReplacedByItWhenAllHaveFallen) {
  // The partner was never called onto the field, and his being in reserve does not hold off the
  // defeat.
  for (const std::uint32_t fallen : {ANN, BOB}) vs_FindActor(fallen)->OnDie(0, 0, true, true);
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Fail);
}

TEST_F(UserWithPartner, TakesTurnsWithIt) {
  const auto onField = [] { return std::pair(vs_FindActor(ANN) != nullptr, vs_FindActor(PARTNER) != nullptr); };
  // Sends a move of the actor under the sender's id and tells whether it was announced to anyone.
  const auto move = [&](std::uint32_t actor, std::uint32_t sender) {
    stage.forget();
    stage.send(CPacket_MOVE_REQ{.m_UserUID = actor, .m_vCurPos = {500, 500}, .m_vDestPos = {700, 500}}, sender);
    stage.run(3000);
    return !stage.heard<CPacket_MOVE_NOTIFY>().empty();
  };
  EXPECT_EQ(onField(), std::pair(true, false));
  // Ann already stands on the field, and Bob has no partner to change with.
  EXPECT_FALSE(stage.server().takeTurn(ANN) || stage.server().takeTurn(BOB));
  ASSERT_TRUE(move(ANN, ANN));

  ASSERT_TRUE(stage.server().takeTurn(PARTNER));
  EXPECT_EQ(onField(), std::pair(false, true));
  // Ann walked from 500 to 700 before the change, and the partner appears where she stopped.
  EXPECT_EQ(vs_FindActor(PARTNER)->CurPos(), (kv_Vector3D{700, 500}));
  EXPECT_TRUE(move(PARTNER, ANN));
  // While she is off the field Ann cannot be moved even by herself, and Bob cannot move her
  // partner.
  EXPECT_FALSE(move(ANN, ANN) || move(PARTNER, BOB));

  stage.send(CPacket_MISSION_PORTAL_EX_REQ{0, 0}, BOB);
  stage.run(1000);
  EXPECT_EQ(onField(), std::pair(false, true)) << "as before the portal";
  stage.send(CPacket_MISSION_PORTAL_PREPARE_REQ{.m_bbOnStayed = false}, BOB);
  stage.step();

  for (const std::uint32_t fallen : {PARTNER, BOB}) vs_FindActor(fallen)->OnDie(0, 0, true, true);
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Start) << "she can still come back";
  ASSERT_TRUE(stage.server().takeTurn(ANN));
  // The partner fell during his turn, so he cannot be called back.
  EXPECT_FALSE(stage.server().takeTurn(PARTNER));
  stage.forget();
  stage.server().removeUser(ANN);
  EXPECT_EQ(stage.heard<CPacket_DELETE_OBJECT_NOTIFY>().size(), 2u);
  // Bob had fallen already, so with Ann gone nobody is left to fight on.
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Fail);
}

TEST_F(UserWithPartner, IsAnsweredForItAndItsChainsRewardIt) {
  ASSERT_TRUE(stage.server().takeTurn(PARTNER));
  vs_User& partner = *stage.server().findUser(PARTNER);
  partner.ResetPos(1500, 500);  // the song of a reward would not reach it from where Ann left the field
  const int wall = idOf<SkillCID>("shield_wall");
  ASSERT_EQ(partner.OnActiveSkill(PARTNER, wall), 0);
  // The skill was accepted but has not begun; forcing another state now makes it fail, which
  // brings the answer looked for below.
  partner.FSM()->TryChangeForce(StateType::IDLE);
  stage.step();
  const auto answer = std::ranges::find_if(stage.all(), [](const auto& one) { return one.packet.GetID() == 39; });
  ASSERT_NE(answer, stage.all().end()) << "the skill never began";
  // The partner has no connection of his own, so the refusal goes to the user he belongs to.
  EXPECT_EQ(answer->user, ANN);

  for (int links = 0; links < 4; ++links) stage.server().MissionStage()->SkillConnect_Connect(&partner, wall, 1);
  EXPECT_TRUE(partner.IsExistStateEffect(idOf<StateEffectCID>("rallied")));
}

}  // namespace

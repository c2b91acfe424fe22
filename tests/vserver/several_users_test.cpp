#include <gtest/gtest.h>

#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/battle_stage.h"

// As a game server hosts a fight: users without fellows, and every packet through its bytes.
namespace {

constexpr std::uint32_t ANN = BattleStage::PLAYER, BOB = ANN + 1;

struct SeveralUsers : testing::Test {
  void begin(std::string_view mission) {
    stage.passesBytes = true;
    stage.begin(mission, stage.party(4), {stage.party(4, {}, "witch", BOB)});
  }
  bool hasStruck(std::uint32_t user) {
    return std::ranges::any_of(stage.heard<CPacket_UPDATE_STATUS>(), [&](const auto& change) {
      return change.m_ReasonerUID == user && change.m_usType == UpdateStatusType::HP && change.m_nParam3 > 0;
    });
  }

  BattleStage stage;
};

TEST_F(SeveralUsers, WinTogetherThroughAPortal) {
  begin("forest_01");
  stage.addFighter(ANN), stage.addFighter(BOB);
  ASSERT_TRUE(stage.runUntil([&] { return stage.view.sector == 1; }, 300'000));
  EXPECT_TRUE(hasStruck(ANN) && hasStruck(BOB));
  stage.forget();
  EXPECT_EQ(stage.playOut(), MissionStateType::Success);
  EXPECT_TRUE(hasStruck(ANN) && hasStruck(BOB));
}

TEST_F(SeveralUsers, NeitherOrdersTheOther) {
  stage.makeArena();
  begin(stage.ARENA);
  const std::uint32_t wolf = stage.addMonster("wolf", 1900, 900).ID();
  stage.forget();
  stage.send(CPacket_MOVE_REQ{.m_UserUID = ANN, .m_vCurPos = {500, 500}, .m_vDestPos = {800, 500}}, BOB);
  stage.send(CPacket_ATTACK_BEGIN_REQ{ANN, wolf}, BOB);
  stage.send(CPacket_SKILL_BEGIN_REQ{ANN, ANN, idOf<SkillCID>("shield_wall")}, BOB);
  stage.run(1000);
  EXPECT_EQ(stage.ids(), "16 20 39");
  for (const auto& answer : stage.all()) EXPECT_EQ(answer.user, BOB) << answer.packet.GetID();
  EXPECT_EQ(stage.player().CurPos(), (kv_Vector3D{500, 500}));
}

TEST_F(SeveralUsers, OnlyTheLastDeathIsADefeat) {
  stage.makeArena();
  begin(stage.ARENA);
  vs_FindActor(ANN)->OnDie(0, 0, true, true);
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Start);
  vs_FindActor(BOB)->OnDie(0, 0, true, true);
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Fail);
}

TEST_F(SeveralUsers, TheLastLivingOnesLeavingIsADefeat) {
  stage.makeArena();
  begin(stage.ARENA);
  vs_FindActor(BOB)->OnDie(0, 0, true, true);
  stage.step();
  stage.server().removeUser(ANN);
  EXPECT_EQ(stage.playOut(10'000), MissionStateType::Fail);
}

}  // namespace

#include <gtest/gtest.h>

#include "protocol/messages/entity_messages.h"
#include "support/battle_stage.h"
#include "vserver/entities/entity_factory.h"

TEST(AttackTest, ThePlayerKillsOneWolf) {
  BattleStage stage;
  stage.beginArena(stage.party(3));
  stage.rules.countsHitPoints = true;
  const std::uint32_t wolf = stage.addMonster("wolf", 1000, 600).ID();
  stage.send(CPacket_ATTACK_BEGIN_REQ{stage.PLAYER, wolf});
  ASSERT_TRUE(stage.runUntil([&] { return !vs_FindActor(wolf); }));

  const auto deaths = stage.heard<CPacket_DIE_NOTIFY>();
  ASSERT_EQ(deaths.size(), 1u);
  EXPECT_EQ(deaths[0].m_UserUID, wolf);
  EXPECT_EQ(deaths[0].m_Attacker, stage.PLAYER);
  EXPECT_EQ(deaths[0].m_nActionKey, stage.view.find(stage.PLAYER)->attackKey);
  EXPECT_EQ(stage.heard<CPacket_DELETE_OBJECT_NOTIFY>().size(), 1u);
  EXPECT_TRUE(stage.player().IsInState(StateType::IDLE));
}

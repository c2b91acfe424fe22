/*
 * Calls the functions that send notices directly and looks at the packets that come out: how
 * positions and directions are rounded, what unset or odd stats turn into, who receives a notice
 * and how words are joined. The fixture begins an arena and switches the stage's rules off, since
 * these notices are sent by hand and do not follow from a fight. Each test then reads the recorded
 * packets back by type.
 */
#include "vserver/network/notices.h"

#include <gtest/gtest.h>

#include "protocol/messages/chat_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/fights/battle_stage.h"

namespace {

using namespace qdvs_NetworkHelper;

struct Notices : testing::Test {
  Notices() {
    stage.beginArena();
    stage.rules.isOn = false;
  }
  // If no such notice was heard, size() - 1 wraps to a huge index and at() throws, so the test
  // fails cleanly.
  template <class T>
  T last() {
    return stage.heard<T>().at(stage.heard<T>().size() - 1);
  }

  BattleStage stage;
};

TEST_F(Notices, DeedsCutThePositionAndArrivalsKeepIt) {
  vs_Monster& wolf = stage.addMonster("wolf", 10, 20);
  wolf.setCurPos({10.7, 20.2});
  BroadCastMove(wolf), BroadCastStopMove(wolf), BroadCastAttackBegin(wolf, wolf, 0, false, false, 0);
  BroadCastDie(wolf, 0, 0, 0);
  const kv_Point whole{10, 20}, exact{10.7, 20.2};
  EXPECT_EQ(last<CPacket_MOVE_NOTIFY>().m_vCurPos, whole);
  EXPECT_EQ(last<CPacket_STOP_MOVE_NOTIFY>().m_vCurPos, whole);
  EXPECT_EQ(last<CPacket_ATTACK_BEGIN_NOTIFY>().m_vUserCurPos, whole);
  EXPECT_EQ(last<CPacket_DIE_NOTIFY>().m_vCurPos, exact);
  // Direction 1 is announced as 0, and both 2 and 0 are announced as 1.
  for (const auto& [dir, announced] : {std::pair(1u, 0), {2u, 1}, {0u, 1}}) {
    wolf.setDIR(dir);
    BroadCastMonster(wolf, 0, 1, 1);
    const CActorBasicData basics = last<CPacket_MONSTER_NOTIFY>().m_MonsterData.m_ActorBasicInfo;
    EXPECT_EQ(std::pair(basics.m_vPos, basics.m_rDir), std::pair(exact, announced));
  }
}

TEST_F(Notices, RecycledPacketsKeepNothingOfTheirLastUse) {
  const int times[] = {100, 200};
  const CNotifySkillAffectTarget targets[] = {{.m_TargetUID = 7}};
  for (int round = 0; round < 2; ++round) {
    stage.forget();
    // Round 0 sends the full packet first and the empty one second, round 1 the other way about.
    // Values left over from an earlier use would show in the empty one, at index 1 - round.
    for (const bool isFull : {round == 0, round == 1}) {
      BroadCastSkillBegin(stage.player(), 1, 0, stage.PLAYER, 0, {}, 0, isFull, times);
      // The flag serves as the length of the span: one target or none.
      BroadCastSkillLaunch(stage.player(), 0, 1, {}, {}, std::span(targets, isFull), 0);
    }
    EXPECT_EQ(stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().at(round).m_TimeLineVec.size(), 2u);
    EXPECT_EQ(stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().at(1 - round).m_TimeLineVec.size(), 0u);
    EXPECT_EQ(stage.heard<CPacket_SKILL_LAUNCH_NOTIFY>().at(round).m_AffectTargetListVec.size(), 1u);
    EXPECT_EQ(stage.heard<CPacket_SKILL_LAUNCH_NOTIFY>().at(1 - round).m_AffectTargetListVec.size(), 0u);
  }
}

TEST_F(Notices, TheFullStatusTakesAnyStatsAndUnsetOnesAsZero) {
  kv_Parameter stats(kv_EStatsBasic::MAX);
  // NAN has no integer value, so it has to be caught before the conversion and sent as 0.
  stats.Set(kv_EStatsBasic::HP, NAN);
  stats.Set(kv_EStatsBasic::ATTACK, 12.9);
  stats.Set(kv_EStatsBasic::CRITICAL_VALUE, 15000);
  SendS2CUpdateStatusEx(stage.player(), stats);
  const auto status = last<CPacket_UPDATE_STATUS_EX>();
  EXPECT_EQ(std::tuple(status.m_nHP, status.m_nAttack, status.m_sMaxEnergy), std::tuple(0, 12, 0));
  // The stat counts in ten-thousandths, so 15000 becomes 1.5.
  EXPECT_DOUBLE_EQ(status.m_fCriticalValue, 1.5);
}

TEST_F(Notices, ARefusedMoveGoesOnlyToItsUser) {
  BroadCastMoveRes(stage.player(), -1);
  stage.player().OnChangeAllianceType(stage.player().Alliance());
  EXPECT_FALSE(BroadCastDragonForm(nullptr, 1, 1));
  // Two notices for three calls: the dragon form without an entity returns false and sends
  // nothing.
  ASSERT_EQ(stage.ids(), "16 107");
  EXPECT_EQ(stage.all()[0].user, stage.PLAYER);
  EXPECT_EQ(stage.all()[1].user, vs_Socket::ALL_USERS);
}

TEST_F(Notices, WordsAreJoinedBySpaces) {
  BroadCastingChatMessage(0, "system", "a", 7, std::string("b"), 0.5);
  BroadCastingSystemMessage();
  EXPECT_EQ(last<CPacket_CHAT_MESSAGE_RES>().m_wstrMessage, "a 7 b 0.5");
  EXPECT_EQ(last<CPacket_SYSTEM_MESSAGE_NOTIFY>().m_wstrMessage, "");
}

}  // namespace

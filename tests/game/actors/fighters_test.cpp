// Monsters, fellows and totems, as the server's notices bring and take them.

#include <climits>

#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/characters/fellow_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "game/actors/marks/mission_target_indicator.h"
#include "game/actors/net_fellow.h"
#include "game/actors/skills/skill_records.h"
#include "platform/pictures/bitmap.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "support/stages/actor_stage.h"
#include "ui/controls/image_material.h"

namespace {

// The uid for actors that the notices bring. The totem takes NEWCOMER + 1, as one uid can stand
// for only one living actor.
constexpr std::uint32_t NEWCOMER = 0x12000100;

// The maximum stays 10, so the default of 10 brings a whole wolf and anything less a wounded one:
// 9 of 10 skips the APPEAR state.
CPacket_MONSTER_NOTIFY wolfAt(kv_Point place, int hp = 10) {
  return {
      {{.m_cid = MonsterCID::names().value("wolf"), .m_uid = NEWCOMER, .m_nMaxHp = 10, .m_nHp = hp, .m_vPos = place}}};
}

TEST(Fighters, ComeOnceAppearUnlessWoundedAndGoWithTheirLockOns) {
  ActorStage stage;
  stage.open();
  stage.addMonster("wolf", {200, 0});  // its model is there
  stage.tell(wolfAt(stage.at({100, 0})));
  // Held by a kv_Ref, because the entity is still read after its delete notice and after another
  // actor has taken over its uid.
  const kv_Ref<Net_CoreEntity> first = stage.actor(NEWCOMER);
  stage.frame();
  EXPECT_EQ(first->GetCurStateType(), int(kv_FsmType::APPEAR));
  // A second notice for a uid that is present moves the entity already there: the pointer stays
  // the same and its place goes from 100 to 120.
  stage.tell(wolfAt(stage.at({120, 0})));
  EXPECT_EQ(stage.actor(NEWCOMER), first.get());
  EXPECT_EQ(first->OrgPos().x, stage.at({120, 0}).x);

  stage.player().SetLockOnTarget(NEWCOMER);
  // The lock-on is cleared with the notice itself, while the entity lives on, no longer alive, to
  // fade out.
  stage.tell(CPacket_DELETE_OBJECT_NOTIFY{NEWCOMER});
  EXPECT_EQ(stage.player().GetLockOnTarget(), 0u);
  EXPECT_FALSE(first->IsAlive());

  // The uid is needed again, so the fading entity is finished at once instead of playing out its
  // fade.
  stage.tell(wolfAt(stage.at({100, 0}), 9));  // while the first still fades
  EXPECT_TRUE(first->IsGone());
  stage.frame();
  EXPECT_TRUE(stage.actor(NEWCOMER)->isIdle());
  // Nothing left over from the first wolf's fade may take the second away, though both go by the
  // same uid.
  stage.run(700);
  EXPECT_TRUE(stage.actor(NEWCOMER)->IsAlive());
}

TEST(Fighters, AFellowAndATotemStandOnThePlayersSide) {
  ActorStage stage;
  stage.open();
  const kv_FellowNPCInfoType& bram = *kv_DataFactory::Fellow().Get(FellowCID::names().value("bram"));
  CPacket_FELLOW_NOTIFY notice{.m_FellowUID = 7};
  notice.m_UserData.m_ActorBasicInfo = {.m_cid = bram.m_cidKey, .m_uid = NEWCOMER, .m_vPos = stage.at({-50, 0})};
  notice.m_UserData.m_nClass = bram.m_cidFellow_Basic_Class;
  stage.tell(notice);
  stage.tell(CPacket_TOTEM_NOTIFY{{{.m_cid = TotemInfoCID::names().value("war_banner"), .m_uid = NEWCOMER + 1}}});
  const Net_Monster& wolf = stage.addMonster("wolf", {200, 0});
  // Fellows have two ids: 7 names the fellow itself, NEWCOMER the actor that plays it. The model
  // has to lead from the one to the other.
  EXPECT_EQ(kv_UserDB::FellowModel().PlayingUIDByFellowID()[7], NEWCOMER);

  for (const Net_CoreEntity* ally : {stage.actor(NEWCOMER), stage.actor(NEWCOMER + 1)}) {
    // ASSERT leaves the test here, before a missing actor could be dereferenced below.
    ASSERT_TRUE(ally && ally->IsModelReady());
    // Enmity is asked from both sides, since each actor answers from its own alliance.
    EXPECT_TRUE(ally->CheckEnemy(wolf) && wolf.CheckEnemy(*ally));
    EXPECT_FALSE(ally->CheckEnemy(stage.player()));
  }
  Net_CoreEntity& fellow = *stage.actor(NEWCOMER);
  fellow.Stats().Set(kv_EStatsBasic::BASIC_ELEMENTAL, 3);
  // Three sources in rising rank: the basic element 3 counts when nothing is passed, an argument
  // of 5 beats it, and the weapon's 2 set below beats both.
  EXPECT_EQ(std::pair(fellow.GetElemental(), fellow.GetElemental(5)), std::pair(3, 5));
  fellow.Stats().Set(kv_EStatsBasic::WEAPON_ELEMENTAL, 2);
  EXPECT_EQ(fellow.GetElemental(5), 2);
}

// How far the green of a gauge reaches over the picture; nothing else is as bright.
int greenWidth(const platform::Bitmap& picture) {
  // Both bounds start at the wrong end, so a picture without green gives minus its width, not 0.
  // The check that full exceeds 50 rules that case out.
  int left = picture.width(), right = 0;
  for (int y = 0; y < picture.height(); ++y)
    for (int x = 0; x < picture.width(); ++x) {
      const std::uint32_t pixel = picture.pixel(x, y);
      const int red = pixel >> 16 & 255, green = pixel >> 8 & 255, blue = pixel & 255;
      // Green has to lead red by more than 60 and blue by more than 90: (100, 200, 80) counts,
      // white and grey do not, as their lead is 0.
      if (green - red > 60 && green - blue > 90) left = std::min(left, x), right = std::max(right, x);
    }
  return right - left;
}

TEST(Fighters, WhatAMissionDefendsCarriesAGauge) {
  ActorStage stage({.isSeen = true});
  stage.open("mill_01");
  EXPECT_EQ(stage.addMonster("wolf", {-200, 0}).missionTargetIndicator(), nullptr);
  Net_Monster& gate = stage.addMonster("sluice_gate", {200, -60});
  ASSERT_TRUE(gate.missionTargetIndicator() && gate.missionTargetIndicator()->gauge());
  const kv_ImageMaterial& gauge = *gate.missionTargetIndicator()->gauge();
  const int full = greenWidth(*stage.picture("whole"));
  // 250 of the 1000 HP are lost, which leaves the rate of 0.75 expected below. No actor has the
  // uid 999, so there is no swing to wait for.
  stage.tell(stage.damage(gate, 999, 0x100, 250));
  stage.run(200);
  EXPECT_EQ(gauge.rates().u1, 0.75);
  EXPECT_NEAR(greenWidth(*stage.picture("wounded")), 0.75 * full, 2);
  EXPECT_GT(full, 50);
  // A maximum of 0 allows no rate at all, so the gauge has to hide rather than divide.
  stage.tell(CPacket_UPDATE_STATUS_EX{.m_ActorUID = gate.ID(), .m_nMAXHP = 0, .m_nHP = 5});
  stage.frame();
  EXPECT_FALSE(gauge.visible());
}

TEST(Fighters, SurviveHostileNotices) {
  ActorStage stage;
  stage.open();
  // The ids are copied, because the wolf itself is gone before its id is used for the last time.
  const std::uint32_t wolf = stage.addMonster("wolf", {100, 0}).ID(), player = stage.player().ID();
  const auto assault = [&](std::uint32_t uid) {
    for (const int n : {0, INT_MIN, INT_MAX}) {
      // The sign is turned in double: negating INT_MIN as an int would overflow.
      const kv_Point far{double(n), -1.0 * n};
      const CActorBasicData basics{.m_cid = n, .m_uid = uid, .m_nMaxHp = n, .m_nHp = n, .m_vPos = far};
      stage.tell(CPacket_MONSTER_NOTIFY{{basics, n, n, n}});
      stage.tell(CPacket_FELLOW_NOTIFY{{basics}, uid});
      stage.tell(CPacket_TOTEM_NOTIFY{{basics}});
      stage.tell(CPacket_MOVE_NOTIFY{uid, uid, far, {1e300, std::nan("")}, n, n});
      stage.tell(CPacket_MOVE_NOTIFY{uid, wolf, {1, 1}, far, n, n});
      stage.frame();
      // With n = 0 the actor is told to attack itself.
      stage.tell(CPacket_ATTACK_BEGIN_NOTIFY{uid, n ? wolf : uid, n, true, true, n, far});
      // ~n swaps the extremes, INT_MIN for INT_MAX, and makes -1 of 0, without the overflow that
      // -n would risk.
      for (const std::uint32_t type : {0u, 1u, 6u, 13u, ~0u})
        for (const std::uint32_t reason : {1u, 3u, 4u, 10u, 21u, ~0u})
          stage.tell(CPacket_UPDATE_STATUS{uid, wolf, type, reason, n, ~n, n, n});
      stage.tell(CPacket_ACTOR_INDICATE_NOTIFY{uid, uid, true});
      stage.tell(CPacket_ALLIANCE_CHANGE_NOTIFY{uid, n});
      stage.tell(CPacket_STOP_MOVE_NOTIFY{n, uid, far, n});
      stage.tell(CPacket_MOVE_RES{.m_UserUID = uid, .m_sErrorCode = n});
      stage.tell(CPacket_ATTACK_BEGIN_RES{n});
      stage.run(60);
    }
    stage.tell(CPacket_DIE_NOTIFY{uid, wolf, INT_MIN});
    stage.tell(CPacket_DELETE_OBJECT_NOTIFY{uid});
  };
  // Nobody's uids come first, then the player's own. The wolf comes last, as its removal is what
  // the test waits for.
  for (const std::uint32_t uid : {0u, 4711u, player, wolf}) assault(uid);
  EXPECT_EQ(stage.actor(4711), nullptr);
  EXPECT_TRUE(stage.runUntil([&] { return !stage.actor(wolf); }));
  EXPECT_TRUE(stage.player().pendingHits().isEmpty());
  // The same notices have to be survived once the client has left the running state.
  stage.client().LeaveRunning();
  assault(wolf);
}

TEST(SkillRecords, CountTheirTimes) {
  platform::TestClock clock;
  const kv_StateEffectInfoType row{.m_nDuration = 5};
  const kv_StateEffectGroupInfoType group;
  kv_StateEffectHandle handle({row, group}, 1, qd_TimeHelper::GetTickCount(), false);
  clock.advance(2000);
  // Durations are in seconds, the clock in milliseconds: 5 s less 2 s gone plus 3 s more leaves
  // 6000.
  handle.AddDuration(3);
  EXPECT_EQ(handle.GetRemainDuration(), 6000);
  // 7000 ms pass with 6000 left, and the rest stops at 0 instead of turning negative.
  clock.advance(7000);
  EXPECT_EQ(handle.GetRemainDuration(), 0);
  handle.ResetStartTick();
  handle.ResetDuration(INT_MAX);
  // INT_MAX seconds in milliseconds do not fit an int, so the product has to be 64 bits wide.
  EXPECT_EQ(handle.GetRemainDuration(), INT_MAX * 1000LL);

  const kv_SkillInfoType skill;
  const auto data = kv_Make<kv_SkillData>(skill, false);
  // Time before BeginSkill does not count: 20000 pass here, and the record still lasts 10000 from
  // its beginning. The next 1 ends it with -1.
  EXPECT_EQ(data->Update(20000), 1);
  data->SetNetResEnd(true);
  data->BeginSkill(0x100, 1);
  EXPECT_EQ(data->mSkillState, 96u);
  EXPECT_EQ(data->Update(10000), 1);
  EXPECT_EQ(data->Update(1), -1);
}

}  // namespace

/*
 * Feeds the fever gauge with points, taps and runes and checks its bars, its button and the
 * requests it sends. The fixture intercepts both request packets and counts them instead of
 * waiting for a server, so each test gives the server's answers itself by calling the gauge.
 * Points go through setPoints(), which changes the player's stat and raises the matching event.
 * The same button asks for the dragon form or, once the runes are lit, for a summoning, which is
 * why the two counters are kept apart.
 */
#include "game/battle/hud/fever_gauge.h"

#include "data/constants/constant_table.h"
#include "effect/effect_mgr.h"
#include "game/actors/players/player_field.h"
#include "player/progress/information_model.h"
#include "player/user_db.h"
#include "protocol/messages/dragon_messages.h"
#include "support/robot/middle.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/image_material.h"
#include "world/states/core_fsm_mgr.h"

namespace {

struct FeverGauge : PlayerField {
  FeverGauge() {
    kv_DefClientPacket& packets = kv_DefClientPacket::INST();
    packets.onSend<CPacket_DRAGON_FORM_REQ>([this](auto&) { return ++requests, true; });
    // Adds the status rather than 1, so the expected sums also check what was sent: a single
    // request with status 2 would give 2.
    packets.onSend<CPacket_SUMMON_DRAGON_REQ>([this](auto& request) { return summons += request.m_sStatus, true; });
    // STEP and the counters are declared further down, but member initialisers run before this
    // body, so they can be used here.
    player->Stats().Set(kv_EStatsUser::MAX_LIMIT_POINT, 3 * STEP);
    player->Stats().Set(kv_EStatsUser::LIMIT_POINT, 0);
    // The bar is closed and opened again so that it starts with the stats set above; the gauge is
    // looked up after that.
    kv_UIMgr::INST->ckey_deActive(UIFileCID::MissionLPBar);
    robot.wait(300);
    kv_UIMgr::INST->ckey_active(UIFileCID::MissionLPBar);
    gauge = kv_UIMgr::INST->ckey_find<BattleFeverGauge>(UIFileCID::MissionLPBar);
    robot.wait(300);
  }

  void setPoints(int points) {
    player->Stats().Set(kv_EStatsUser::LIMIT_POINT, points);
    player->dispatchEventNow(kv_EventType_NetEntity::UPDATE_LP, points);
  }
  // Tells whether the button is enabled, not whether a tap sends something at once: a tap during a
  // skill is held back.
  bool canTap() const { return gauge->FindCustomId<kv_BitmapButton>("btn_transform")->IsEnable(); }
  // Each share is rounded and followed by a space, so half of the first step reads "50 0 0 ", with
  // the space at the end.
  std::string bars() const {  // in percent
    std::string shares;
    for (const char* const id : {"img_step_0", "img_step_1", "img_step_2"})
      shares += fmt::format("{:.0f} ", 100 * gauge->FindCustomId<kv_ImageMaterial>(id)->rates().u1);
    return shares;
  }
  void tap() { robot.tap(UIFileCID::MissionLPBar, "btn_transform"), robot.step(); }

  const int STEP = kv_ConstantTable::INST().m_DragonForm_StepSize;
  BattleFeverGauge* gauge = nullptr;
  int requests = 0, summons = 0;
};

TEST_F(FeverGauge, OffersTheDragonFromTheFirstFullStep) {
  struct Case {
    int points, step;
    const char* bars;
  };
  // Points below zero count as none and points above three steps as three. With two and a half
  // steps the first two bars are full and the third is at 50.
  const Case cases[] = {{-5, 0, "0 0 0 "},
                        {0, 0, "0 0 0 "},
                        {STEP / 2, 0, "50 0 0 "},
                        {STEP, 1, "100 0 0 "},
                        {2 * STEP + STEP / 2, 2, "100 100 50 "},
                        {3 * STEP, 3, "100 100 100 "},
                        {9 * STEP, 3, "100 100 100 "}};
  for (const Case& one : cases) {
    SCOPED_TRACE(one.points);
    setPoints(one.points);
    EXPECT_EQ(gauge->Step(), one.step);
    EXPECT_EQ(bars(), one.bars);
    EXPECT_EQ(canTap(), one.step > 0);
  }
  // One point short of a step must switch the button off again after the full gauge of the last
  // case.
  setPoints(STEP - 1);
  EXPECT_FALSE(canTap());
  setPoints(2 * STEP);
  robot.wait(700);
  robot.picture("two steps");
}

TEST_F(FeverGauge, DrainsWhileTheFormLasts) {
  setPoints(3 * STEP);
  tap();
  tap();  // the first is unanswered
  EXPECT_EQ(requests, 1);
  // Stands in for the server's answer. From here the button stays off, although two full steps
  // would otherwise enable it.
  gauge->Recv_DRAGON_FORM_NOTIFY({});
  setPoints(2 * STEP);
  EXPECT_FALSE(canTap());

  player->SetDragonType(DragonFormCID::names().value("ashwing_2"));
  player->Transform([this] { gauge->SetDuration(3), gauge->StartDecrease(); });
  robot.wait(4100);
  const int before = gauge->Lp();
  setPoints(0);
  EXPECT_EQ(gauge->Lp(), before) << "the server's points do not count meanwhile";
  robot.wait(1500);
  EXPECT_LT(gauge->Lp(), before);
  EXPECT_FALSE(canTap());
  // About 7200 ms have passed since Transform() by the end of this wait, and the gauge must be
  // empty; after that the server's points count again.
  robot.wait(1600);
  EXPECT_EQ(gauge->Lp(), 0);
  setPoints(STEP);
  EXPECT_TRUE(canTap());
}

TEST_F(FeverGauge, KeepsATapForTheEndOfASkillAndTakesNoneWhileThePartnerFights) {
  setPoints(STEP);
  player->SetCurStateType(kv_FsmType::SKILL_LAUNCH, kv_FsmType::MakeAnimationType(kv_FsmType::IDLE, 0));
  robot.step();
  tap();
  EXPECT_EQ(requests, 0);
  // No second tap follows: the one made during the skill is sent once the player is idle.
  player->SetCurStateType(kv_FsmType::IDLE, kv_FsmType::MakeAnimationType(kv_FsmType::IDLE, 0));
  robot.wait(60);
  EXPECT_EQ(requests, 1);

  gauge->SetEnable(false);
  const kv_Point place = middleOf(robot, {UIFileCID::MissionLPBar, "btn_transform"});
  robot.wait(6000);  // the lock of the first request
  robot.tapAt(place);
  robot.wait(60);
  EXPECT_EQ(requests, 1);
  // The tap made while disabled must not be kept, so one fresh tap raises the count from 1 to 2.
  gauge->SetEnable(true);
  tap();
  EXPECT_EQ(requests, 2);
}

TEST_F(FeverGauge, SummonsOnceAllRunesAreLit) {
  gauge->ViewRealDragonRune(true);
  gauge->SetInitRuneNumber(2, 2, 2);
  const auto light = [&](int rune) {
    gauge->SetRuneOn(rune, 3 + rune, 9062, 9063);
    robot.wait(1500);
  };
  const auto glows = [&] { return kv_EffectMgr::INST->IsHasOwner(gauge->FindCustomId("group_effect_target_btn")); };
  setPoints(STEP);
  robot.wait(2000);
  light(0);
  EXPECT_TRUE(glows());
  light(0);
  EXPECT_FALSE(glows()) << "only a rune that is lit anew puts it out";
  // Without points the button can be enabled by the runes alone, and two of them are not enough.
  setPoints(0);
  light(1);
  EXPECT_FALSE(canTap());
  gauge->SetEnable(false);
  light(2);
  robot.wait(1500);
  EXPECT_FALSE(glows() || robot.sees(UIFileCID::MissionLPBar, "icon_summon")) << "the partner fights";
  gauge->SetEnable(true);
  EXPECT_TRUE(canTap() && robot.sees(UIFileCID::MissionLPBar, "icon_summon"));
  robot.picture("summon");
  tap(), tap();  // a double tap is one
  robot.wait(2000);
  EXPECT_EQ(summons, 1);
  EXPECT_EQ(requests, 0);
  {
    // The limit is shared by everything that uses the effect manager, so it is put back at the end
    // of the block; a failed EXPECT does not leave the block early.
    const int effects = std::exchange(kv_EffectMgr::MAX_EFFECT, 0);
    const kv_Point place = middleOf(robot, {UIFileCID::MissionLPBar, "btn_transform"});
    robot.tapAt(place), robot.tapAt(place);
    robot.wait(1000);
    EXPECT_EQ(summons, 2) << "also when there is no effect to wait for";
    kv_EffectMgr::MAX_EFFECT = effects;
  }
  tap();
  gauge->ViewRealDragonRune(false);
  gauge->UnViewRuneReady();
  EXPECT_FALSE(canTap());
  robot.wait(2000);
  EXPECT_EQ(summons, 2) << "another player has called the dragon meanwhile";
  light(0);
  robot.wait(1500);
  EXPECT_FALSE(canTap()) << "the next summoning needs three runes again";
}

}  // namespace

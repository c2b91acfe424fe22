/*
 * Checks how a damage mask and a value become number cells, a tint and an effect, then plays
 * numbers on a stage and reads back what is drawn. A number is taken from the manager's pool or
 * made anew, rises over its target, ends and returns to the pool, so shown() and pooled() together
 * tell where it is. play() has to run for a number to move or end.
 */
#include "data/constants/const_vars.h"
#include "effect/effect_mgr.h"
#include "game/actors/display/noti_effect.h"
#include "support/stages/marked_stage.h"

namespace {

using Bit = kv_EDamageMask;
using Mgr = kv_DamageEntityMgr;

TEST(DamageMasks, ChooseCellsColourAndEffectEachByItsOwnOrder) {
  struct Case {
    std::uint32_t mask;
    int value;
    std::vector<int> cells;
    std::array<double, 3> colour;
    int effect;
  };
  // Digits are cells 64 to 73, so 90 gives 73 and 64, and signs such as 59 for a critical come
  // before them. Cells, tint and effect rank the bits differently: immune with positive shows the
  // positive cells 62 and 65 but has the immune tint.
  const Case cases[] = {
      {0, 0, {64}, {1, 1, 1}, 131},
      {damageMask(Bit::BM_DAMAGE, Bit::BM_DAMAGE_TO_PC), 90, {73, 64}, {2, 0.25, 0}, 131},
      {damageMask(Bit::BM_DAMAGE_TO_MOB, Bit::BM_CONDITION), 1, {65}, {2, 1, 0}, 133},
      {damageMask(Bit::BM_DAMAGE_TO_PC, Bit::BM_CONDITION, Bit::BM_PERIODIC), 1, {65}, {2, 0.25, 0}, 133},
      {damageMask(Bit::BM_PERIODIC), 1, {65}, {1, 1, 1}, 137},
      {damageMask(Bit::BM_POSITIVE, Bit::BM_PERIODIC), 1, {62, 65}, {0.5, 2, 0}, 136},
      {damageMask(Bit::BM_CRITICAL, Bit::BM_POSITIVE), 1, {59, 65}, {0.5, 2, 0}, 132},
      {damageMask(Bit::BM_CRITICAL, Bit::BM_MISS),
       INT_MAX,
       {59, 66, 65, 68, 71, 68, 72, 67, 70, 68, 71},
       {2, 0.7, 0},
       132},
      {damageMask(Bit::BM_MISS), 7, {61}, {1, 1, 1}, 134},
      {damageMask(Bit::BM_IMMUNE, Bit::BM_MISS), 7, {60}, {1, 1, 2}, 134},
      {damageMask(Bit::BM_IMMUNE, Bit::BM_POSITIVE), 1, {62, 65}, {1, 1, 2}, 135},
      {~0u, 7, {85}, {1, 1, 1}, 138},
      {0, -1, {}, {1, 1, 1}, 131}};
  for (const auto& [mask, value, cells, colour, effect] : cases) {
    std::vector<int> made(12);
    // MakeNumber fills twelve cells at most and returns how many it used, and the resize cuts off
    // the rest.
    made.resize(std::size_t(Mgr::MakeNumber(mask, value, 12, made)));
    EXPECT_EQ(made, cells) << mask;
    EXPECT_TRUE(Mgr::MakeColor(mask) == kv_ColorMatrix::tint(colour[0], colour[1], colour[2], 1)) << mask;
    EXPECT_EQ(Mgr::MakeEffect(mask), effect) << mask;
  }
}

struct DamageNumbers : MarkedStage {
  DamageNumbers() { kv_ConstVars::DAMAGE_ENTITY_RADIUS_SPREAD = 0; }
  ~DamageNumbers() override { kv_ConstVars::DAMAGE_ENTITY_RADIUS_SPREAD = spread; }
  // The target is an entity too and is not counted.
  int shown() { return int(entities().TotalLength()) - 1; }

  // Members are set before the constructor's body runs, so this holds the old radius that the
  // destructor puts back.
  const int spread = kv_ConstVars::DAMAGE_ENTITY_RADIUS_SPREAD;
  const kv_Ref<PlainActor> target = add<PlainActor>(7);
};

TEST_F(DamageNumbers, OneRisesInItsColourAndGoesBackToThePool) {
  // White tinted by 2, 0.25 and 0: red is capped at FF, a quarter gives 40 and blue is gone.
  constexpr std::uint32_t HURT = 0xFFFF4000;
  numbers->PlayDamage(*target, damageMask(Bit::BM_DAMAGE_TO_PC), INT_MIN);
  play(40);
  const Seen early = coloured(HURT);
  play(400);
  const Seen later = coloured(HURT);
  EXPECT_GT(later.count, 500);
  EXPECT_LT(later.top, early.top - 10);
  play(500);
  EXPECT_EQ(std::pair(shown(), numbers->pooled()), std::pair(0, 1));

  numbers->PlayDamage(*target, 0, 1);
  play(200);
  EXPECT_EQ(std::pair(shown(), numbers->pooled()), std::pair(1, 0));
  // The number from the pool must not keep the tint of its last use.
  EXPECT_EQ(coloured(HURT).count, 0);
  EXPECT_GT(coloured(WHITE).count, 10);
}

// There are more than effects may have owners.
TEST_F(DamageNumbers, EveryOneOfAFloodEndsOnce) {
  for (int round = 0; round < 2; ++round) {
    for (int i = 0; i < 200; ++i) numbers->PlayDamage(*target, 0, i);
    play(100);
    EXPECT_EQ(shown(), kv_EffectMgr::MAX_OWNER);
    play(1000);
    EXPECT_EQ(std::pair(shown(), numbers->pooled()), std::pair(0, Mgr::POOL_SIZE));
  }
}

TEST_F(DamageNumbers, OneWithABrokenMaterialShowsNothingAndEnds) {
  write("broken.mat.xml", "no material");
  numbers->dispose();
  const std::string usual = std::exchange(kv_ConstVars::DAMAGE_ENTITY_MGR_MATERIAL, "broken.mat.xml");
  numbers = kv_Make<Mgr>();
  // This can be put back before loading ends, as the manager reads the name while it is made.
  kv_ConstVars::DAMAGE_ENTITY_MGR_MATERIAL = usual;
  game.waitForAll();
  numbers->PlayDamage(*target, 0, 5);
  play(40);
  EXPECT_EQ(std::pair(shown(), numbers->pooled()), std::pair(0, 1));
}

TEST_F(DamageNumbers, MayOutliveTheirTargetTheirMapOrTheirManager) {
  numbers->PlayDamage(*target, 0, 5);
  entities().Remove(target->ID())->dispose();
  play(100);
  EXPECT_GT(anything().count, 0);
  scene.openEmpty(2048, 2048);
  play(100);
  EXPECT_EQ(numbers->pooled(), 0);

  numbers->PlayDamage(*add<PlainActor>(8), 0, 5);
  numbers->dispose();
  play(1000);
  EXPECT_EQ(anything().count, 0);
}

TEST_F(DamageNumbers, ANoticeStandsOverTheHead) {
  NotiEffect::Show(12345, kv_ConstVars::NOTIEFFECT_DETECT_ENEMY);
  EXPECT_EQ(kv_EffectMgr::INST->Length(), 0);
  NotiEffect::Show(target->ID(), kv_ConstVars::NOTIEFFECT_DETECT_ENEMY);
  settle(), play(300);
  // Smaller values lie higher, so the notice has to reach more than 30 above the target's box.
  EXPECT_LT(anything().top, FOOT.y + target->ViewAABB()->y - 30);
  play(600);
  EXPECT_EQ(anything().count, 0);
}

}  // namespace

/*
 * Draws the gauge over an actor's head and judges it by counting pixels of certain colours in the
 * picture. The actor hands itself to its gauge each time it is rendered, so a test changes the HP,
 * lets time pass and looks again. The gauge finds changes by comparing with what it saw before,
 * which is why it is attached after the first HP is set. The mark that offers a revival is drawn
 * and tapped through the same object.
 */
#include "game/actors/marks/head_up_gauge.h"

#include "data/data_factory.h"
#include "data/tables/combat/skill_tables.h"
#include "game/actors/players/player.h"
#include "objects/result.h"
#include "support/stages/marked_stage.h"

namespace {

constexpr std::uint32_t BAR = 0xFFEE5F55, TRAIL = 0xFFFFE9B0, OFFERED = 0xFFF6BF4F;

struct Gauged : PlainActor {
  using PlainActor::PlainActor;
  void setHP(double hp, double most = 100) {
    Stats().Set(kv_EStatsBasic::HP, hp), Stats().Set(kv_EStatsBasic::MAXHP, most);
  }
  bool BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) override {
    gauge.Render(renderer, args, *this);
    return PlainActor::BeginRender(renderer, args);
  }
  void RenderGUI(kv_IRenderer& renderer, const kv_IRenderableArgs*) override { gauge.RenderMark(renderer, *this); }
  HeadUpGauge_DataRenderer gauge;
};

// Stands in for the player who taps the mark. Only a chase is recorded, by its target's id; plain
// moves and attacks are refused.
struct Helper : PlainActor, IPlayer {
  using PlainActor::PlainActor;
  void SetLockOnTarget(std::uint32_t) override {}
  PlayerCmd_Core* ReservedTop() override { return nullptr; }
  int Reserve_Move(kv_Vector3D&, bool, bool) override { return kv_E_FAIL; }
  void StopMove() override {}
  int Reserve_Attack(std::uint32_t, bool, bool) override { return kv_E_FAIL; }
  int Reserve_ChaseAction(std::uint32_t targetId, kv_Call<>, double) override { return chased = targetId, kv_S_OK; }
  void Reserve_Clear() override {}
  void Reserve_Flush() override {}
  std::uint32_t chased = 0;
};

struct HeadUpGauge : MarkedStage {
  // HP comes before the attaching, so the first frame has no change to show.
  HeadUpGauge() { actor->setHP(100), gauge.AttachTarget(*actor), step(); }
  const kv_Ref<Gauged> actor = add<Gauged>(7);
  HeadUpGauge_DataRenderer& gauge = actor->gauge;
  const int helpingHand = SkillCID::names().value("helping_hand");
};

TEST_F(HeadUpGauge, ShowsInTheFrameOfAChangeThenFades) {
  EXPECT_EQ(anything().count, 0);
  actor->setHP(50);
  EXPECT_GT(coloured(BAR).count, 0);
  // At 50 of 100 the part lost is as wide as the part left, so trail and bar cover equally many
  // pixels.
  EXPECT_EQ(coloured(BAR).count, coloured(TRAIL).count);
  step(4900);
  EXPECT_GT(coloured(BAR).count, 0);
  EXPECT_EQ(coloured(TRAIL).count, 0);
  // 5300 ms after the change the gauge is half faded: its colour no longer matches BAR, yet
  // something is still drawn. By 5800 it is gone.
  step(400);
  EXPECT_EQ(coloured(BAR).count, 0);
  EXPECT_GT(anything().count, 0);
  step(500);
  EXPECT_EQ(anything().count, 0);

  gauge.RemoveTarget(*actor);
  actor->setHP(30);
  EXPECT_EQ(anything().count, 0);
}

TEST_F(HeadUpGauge, StaysWhileLowButNotWhenEmptyOrFallen) {
  // What stays is low but above zero. An empty gauge, a maximum of 0 and NAN do not stay, and
  // 1e300 of 1 counts as full.
  for (const auto& [hp, most, stays] : {std::tuple{15., 100., true},
                                        {0, 100, false},
                                        {5, 0, false},
                                        {NAN, NAN, false},
                                        {1e300, 1, false},
                                        {1, 1e9, true}}) {
    actor->setHP(hp, most);
    game.picture();
    // Outlasts the 5800 ms for which a change is shown, so that what is left is there because the
    // HP is low.
    step(6000);
    EXPECT_EQ(coloured(BAR).count > 0, stays) << hp << " of " << most;
  }
  // The last case left a gauge that stays, so it is the fall that hides it here.
  gauge.DieHpgauge();
  EXPECT_EQ(anything().count, 0);
  gauge.onRevive();
  EXPECT_GT(anything().count, 0);
}

TEST_F(HeadUpGauge, TheReviveMarkIsOnOfferAgainAfterAFailure) {
  gauge.ReviveSkiilView(*actor, helpingHand);
  EXPECT_GT(coloured(OFFERED).count, 0);
  for (const int state : {ReviveState::BEING_REVIVED, ReviveState::FAILED}) {
    gauge.ResurrectSkill(state);
    EXPECT_EQ(coloured(OFFERED).count, 0);
    EXPECT_GT(anything().count, 0);
  }
  // A failure is shown for about a second, then the offer returns by itself.
  step(1100);
  EXPECT_GT(coloured(OFFERED).count, 0);
  gauge.ResurrectSkill(ReviveState::REVIVED);
  step(1100);
  EXPECT_EQ(anything().count, 0);
}

TEST_F(HeadUpGauge, ATapOnTheMarkCastsFromNearAndWalksFromAfar) {
  const auto helper = add<Helper>(8, SPOT + kv_Vector3D{600, 0, 0});
  helper->SetCreateTag();
  int casts = 0;
  const auto tap = [&] { return gauge.tapReviveMark(*actor, *helper, {actor.get(), [&] { ++casts; }}); };
  EXPECT_FALSE(tap());
  gauge.ReviveSkiilView(*actor, helpingHand);
  // From 600 away the tap is accepted but merely starts a chase; from 90 it casts at once. With a
  // revival under way it is refused, and casts stays at 1.
  EXPECT_TRUE(tap());
  EXPECT_EQ(std::pair(casts, helper->chased), std::pair(0, actor->ID()));
  helper->ResetPos(SPOT + kv_Vector3D{90, 0, 0});
  EXPECT_TRUE(tap());
  gauge.ResurrectSkill(ReviveState::BEING_REVIVED);
  EXPECT_FALSE(tap());
  EXPECT_EQ(casts, 1);
}

}  // namespace

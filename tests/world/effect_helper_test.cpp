/*
 * Plays hit flashes, shakes, zooms, colour turns and property tweens on a small stage and checks
 * them at chosen moments. A test starts an effect, moves the clock on with step or play, then
 * reads matrices, colours, pixels or the log. Callbacks made by note append a letter to the
 * fixture's log, so its text tells which listeners ran, how often and in what order. Tween
 * durations are in seconds, while play takes milliseconds.
 */
#include "world/effect_helper.h"

#include <fmt/format.h>

#include "base/align_type.h"
#include "base/time/tween.h"
#include "data/enums/screen_types.h"
#include "data/tables/combat/hit_tables.h"
#include "effect/effect_mgr.h"
#include "engine/core_engine.h"
#include "engine/tween_mgr.h"
#include "render/render_stacks.h"
#include "render/renderer2d.h"
#include "support/stages/figure_stage.h"

namespace {

using namespace qd_EffectHelper;

struct EffectHelper : FigureStage {
  kv_Ref<PlainEntity> add(const kv_Vector3D& at) {
    const auto figure = scene.addFigure(EntityType::NPC, MAN, at);
    return settle(), figure;
  }
  kv_Call<> note(char letter) {
    return [this, letter] { log += letter; };
  }
  std::string log;
};

TEST_F(EffectHelper, AHitFlashesAndKnocksAway) {
  const auto victim = add(SPOT), attacker = add({SPOT.x - 50, SPOT.y});
  // Five samples 50 ms apart, the first before any time has passed. The critical hit swings 20,
  // -10, 5, -2.5, halving and changing sides, and its colour shows in the first sample alone.
  for (const auto& [isCritical, frames] :
       {std::pair(false, "3+0.3 -1.5+0 0+0 0+0 0+0 "), {true, "20+0.5 -10+0 5+0 -2.5+0 0+0 "}}) {
    PlayDamageEffectOne(victim.get(), attacker->ID(), true, isCritical, false);
    std::string seen;
    for (int i = 0; i < 5; ++i, step(50)) {
      const kv_Pushed pushed;
      victim->renderEffects(*game.engine().Renderer(), DepthType::back);
      // Adding 0.0 turns a negative zero into a plain one, which would otherwise print as "-0".
      seen += fmt::format("{:g}+{:g} ", kv_MatrixStack::Current().origin()[0] + 0.0, kv_ColorStack::Current().OR());
    }
    EXPECT_EQ(seen, frames);
    EXPECT_EQ(kv_EffectMgr::INST->Length(), 0);
  }
}

TEST_F(EffectHelper, AShakeSwingsAndLeavesNothingAskew) {
  const auto still = add(SPOT);
  PlayShaking(&scene, still.get(), true, false, 4, 0.2);
  std::vector<double> offsets;
  for (int i = 0; i < 4; ++i) {
    step();
    offsets.push_back(scene.LocalMatrix()[12]);
    // The figure is moved against the scene by the same amount, so it seems to stand still while
    // the rest shakes.
    EXPECT_EQ(still->LocalMatrix(), kv_Matrix3D::translation(-offsets.back(), 0));
  }
  EXPECT_NEAR(offsets[0], -offsets[2], 1e-9);
  // Neighbouring samples lie a quarter swing apart, so their hypotenuse is the amplitude: 4 *
  // sqrt(2), about 5.66.
  EXPECT_NEAR(std::hypot(offsets[0], offsets[1]), 4 * std::sqrt(2), 1e-9);
  // Its end comes in the middle of the shake, which must still bring the scene back to the
  // identity.
  still->dispose();
  play(200);
  EXPECT_EQ(scene.LocalMatrix(), kv_Matrix3D());
}

TEST_F(EffectHelper, OneZoomRunsAndEachListenerHearsOnce) {
  TweenSceneScale(1, 2, nullptr, 1, note('a'));
  // Refused while the first zoom runs, so 'x' is not heard and the scale is halfway from 1 to 2
  // after 500 ms.
  TweenSceneScale(1, 9, nullptr, 1, note('x'));
  play(500);
  EXPECT_NEAR(scene.SceneScale(), 1.5, 1e-9);
  // The last argument makes the new zoom replace the running one, whose listener is told at once,
  // before 'b'.
  TweenSceneScale(1.5, 0.7, nullptr, 0.1, note('b'), true);
  EXPECT_EQ(log, "a");
  play(1000);
  EXPECT_EQ(scene.SceneScale(), 0.7);

  TweenSceneScale(1, 2, nullptr, 1, note('x'));
  kv_Juggler::INST->clear();  // a change of place
  // The cleared zoom never reported its end, yet it must not block this one.
  TweenSceneScale(1, 3, nullptr, 0.1, note('c'));
  play(1200);
  EXPECT_EQ(log, "abc");
}

TEST_F(EffectHelper, AZoomsListenerMayZoomBack) {
  for (const bool isStopOnNew : {false, true}) {
    TweenSceneScale(1, 2, nullptr, 0.1,
                    [&] { log += 'a', TweenSceneScale(2, 1, nullptr, 0.1, note('b'), isStopOnNew); });
    play(400);
    EXPECT_EQ(std::exchange(log, {}), "ab");
    EXPECT_EQ(scene.SceneScale(), 1);
  }
}

TEST_F(EffectHelper, TheAmbientColourTurnsFromWhereItIs) {
  TweenAmbientColor(3, kv_ColorMatrix::tint(0, 1, 1, 1), nullptr, 1, nullptr, nullptr, note('x'));
  play(500);
  std::uint32_t mask = 0;
  kv_ColorMatrix before;
  TweenAmbientColor(1, kv_ColorMatrix::IDENTITY, nullptr, 1, &mask, &before, note('a'));
  // Red had gone from 1 to 0.5 when the second tween took over, so halfway from there to 1 is
  // 0.75.
  play(500);
  EXPECT_EQ(mask, 3u);
  EXPECT_NEAR(before.MR(), 0.5, 1e-9);
  EXPECT_NEAR(game.engine().AmbientColor().MR(), 0.75, 1e-9);
  play(600);
  EXPECT_EQ(log, "a");
}

TEST_F(EffectHelper, ANewTweenReplacesThatOfItsPropertyOnly) {
  struct Point : kv_IBase {
    double x = 0, y = 0;
  };
  const auto point = kv_Make<Point>();
  kv_TweenMgr& tweens = kv_TweenMgr::INST();
  tweens.To<&Point::x>(point.get(), 1, 100, nullptr, note('x'));
  tweens.To<&Point::y>(point.get(), 1, 100);
  tweens.To<&Point::x>(kv_Make<Point>().get(), 1, 100);  // whose target is gone at once
  play(500);
  // Replaces the tween of x at its middle without telling 'x'; that of y goes on and passes its
  // full second in the next 600 ms.
  tweens.To<&Point::x>(point.get(), 0.1, 7, nullptr, note('a'));
  play(600);
  EXPECT_EQ(std::tuple(point->x, point->y, log), std::tuple(7, 100, "a"));
}

TEST_F(EffectHelper, SampleEffectsFadeAFigureAndStandWhereTheScreenIsAligned) {
  using Table = kv_VcommonEffectTable;
  const auto figure = add(SPOT);
  kv_EffectMgr::INST->RegistCaching_FromScope(UIInstanceScope::MISSION);
  game.waitForAll();
  const auto head = [&] { return game.picture()->pixel(int(FOOT.x), int(FOOT.y) - 80); };
  EXPECT_FALSE(isColour(head(), BLACK));
  kv_EffectMgr::INST->PlayFromKey(figure.get(), Table::FADE_IN_EFFECT, DepthType::back);
  EXPECT_TRUE(isColour(head(), BLACK));

  // Shifts the effect 30 to the left, in from the right edge that it is aligned to.
  const kv_Matrix3D inwards = kv_Matrix3D::translation(-30, 0);
  kv_EffectMgr::INST->PlayScreenFromKey(Table::HIT_EFFECT, DepthType::top, kv_EAlignType::RIGHT_MIDDLE,
                                        {.matrix = &inwards});
  EXPECT_TRUE(isColour(game.picture()->pixel(370, 150), WHITE));
}

}  // namespace

/*
 * Checks that nothing of a fight lives on when the place is left or all resources are destroyed in
 * the midst of it. enterAndFight() sets two fighters in an empty scene and starts an attack,
 * projectiles, a shake, a zoom and a change of light. The test breaks this off twice, in either
 * order, and then lets a third fight run on, which shows that the hit and the two tweens do arrive
 * when undisturbed.
 */
#include <gtest/gtest.h>

#include "effect/effect_mgr.h"
#include "gallery/small_scene.h"
#include "support/reports.h"
#include "support/robot/robot.h"
#include "support/stages/shown_fighter.h"
#include "world/bullets/entity_effect_pool.h"
#include "world/effect_helper.h"

namespace {

constexpr int FIREBALL = 9003, SHADOW = 9004, BLAST = 9005;
constexpr std::uint32_t ATTACK = kv_FsmType::MakeAnimationType(kv_FsmType::ATTACK, 0);

struct ChangeOfPlace : testing::Test {
  void frames(int count) {
    while (count-- > 0) robot.step();
  }

  kv_Ref<ShownFighter> stand(std::string_view model, const kv_Vector3D& place) {
    const auto fighter = kv_MakeEntity<ShownFighter>(EntityType::MONSTER);
    fighter->Load(model);
    fighter->ResetPos(place);
    scene->EntityFactory()->Register(fighter, true);
    return fighter;
  }

  // Leaves one of every kind under way, beside a bog sprite's own missile, a shake, a zoom and a change of light.
  void enterAndFight() {
    scene = kv_Make<SmallScene>();
    robot.client().EnterRunning(scene, true);
    scene->openEmpty(1024, 1024);
    const auto sprite = stand("media/model/bog_sprite.bin", {100, 100});
    wolf = stand("media/model/wolf.bin", {400, 200});
    frames(3);
    const int key = sprite->newKey();
    sprite->act(ATTACK, wolf->ID(), key);
    // The damage carries the key of the sprite's attack and does not show at once: the wolf still
    // shows FULL_HP after the 20 frames below, and 30 less after 40 more.
    wolf->takeDamage(sprite->ID(), key, 30);

    kv_EntityEffectPool& pool = *kv_EntityEffectPool::INST;
    const kv_MissileLaunch shot{.init_veloc = 1, .eff_ing = FIREBALL, .eff_shadow = SHADOW, .eff_end = BLAST};
    pool.Fire_Missile(*sprite, wolf->CurPos(), shot);
    pool.Fire_Howitzer(*sprite, wolf->CurPos(), 1, shot);
    pool.Fire_GroundMissile(*sprite, wolf->CurPos(), 0, 20, shot);
    pool.Fire_Blizzard(*sprite, {wolf->CurPos(), 30, 1, 200, 20, 100}, shot);
    pool.Play_OnGround(5, BLAST, wolf->CurPos(), 0);
    qd_EffectHelper::PlayShaking(scene.get(), sprite.get(), true, true, 4, 1);
    qd_EffectHelper::TweenSceneScale(1, 2, nullptr, 1, [this] { ++finished; });
    qd_EffectHelper::TweenAmbientColor(8, kv_ColorMatrix::tint(1, 0, 0, 1), nullptr, 1, nullptr, nullptr,
                                       [this] { ++finished; });
    frames(20);
    // Without this, the zero counts after the teardown would prove nothing.
    EXPECT_GT(pool.GetAliveCounter(), 8);
    EXPECT_EQ(wolf->shownHp(), ShownFighter::FULL_HP);
  }

  Robot robot{{.width = 480, .height = 270}};
  kv_Ref<SmallScene> scene;
  kv_Ref<ShownFighter> wolf;
  int finished = 0;
};

TEST_F(ChangeOfPlace, LeavesNothingUnderWayInEitherOrder) {
  robot.start();
  Reports reports;
  for (const bool isSceneFirst : {true, false}) {
    enterAndFight();
    if (isSceneFirst) robot.client().LeaveRunning();
    robot.client().DestoryResourceAll();
    EXPECT_EQ(kv_EntityEffectPool::INST->GetTotalCounter() + kv_EntityEffectPool::INST->effectCount(), 0);
    // Leaving the scene removes its entities. Destroying the resources alone keeps both fighters,
    // hence 2.
    EXPECT_EQ(scene->EntityFactory()->TotalLength(), isSceneFirst ? 0u : 2u);
    frames(2);
    // In the first turn this is the second call, so leaving twice is covered too.
    robot.client().LeaveRunning();
    // With the 20 and 2 frames before, this makes 82, more than the 60 in which both tweens end in
    // the last fight. A callback that had survived would have been counted.
    frames(60);
    EXPECT_EQ(finished, 0);
    EXPECT_EQ(kv_EffectMgr::INST->Length(), 0);
  }

  enterAndFight();
  frames(40);
  EXPECT_EQ(wolf->shownHp(), ShownFighter::FULL_HP - 30);
  // The counter is not reset between fights: it was 0 after both turns, so these are the zoom and
  // the light of this one.
  EXPECT_EQ(finished, 2);
  EXPECT_EQ(reports.take(), "");
  robot.end();  // in the midst of the blizzard
}

}  // namespace

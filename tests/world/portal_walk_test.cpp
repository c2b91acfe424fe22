/*
 * Lets a hero walk through a city's portal into the next sector and back again, on a clock that
 * moves by hand. It checks that the portal plays its moving animation, goes away with its sector,
 * and that the hero arrives as the same object.
 */
#include <gtest/gtest.h>

#include "gallery/small_game.h"
#include "platform/clock.h"
#include "world/entities/portal.h"

namespace {

TEST(PortalWalk, TheHeroCrossesTheCityAndComesBack) {
  platform::TestClock clock;
  SmallGame game;
  SmallScene& scene = game.scene();
  const auto hero = scene.addHero({});
  ASSERT_TRUE(scene.openSector("lanternport"));

  for (const int next : {1, 0}) {
    game.waitForAll();
    const auto portals =
        scene.EntityFactory()->Find_All([](kv_CoreEntity& entity) { return entity.EType() == EntityType::PORTAL; });
    ASSERT_FALSE(portals.empty());
    const auto& portal = static_cast<kv_Portal&>(*portals[0]);
    hero->walkTo(portal.CurPos(), 600);
    bool hasPlayed = false;
    // At most 300 frames of 50 ms, 15 seconds, for each crossing.
    for (int frame = 0; frame < 300 && scene.sector() != next; ++frame) {
      // Read before the update, since that may change the sector and dispose of the portal.
      hasPlayed |= kv_FsmType::GetFsmType(portal.GetCurAnimationType()) == kv_FsmType::MOVE;
      clock.advance(50), game.update();
    }
    ASSERT_EQ(scene.sector(), next);
    EXPECT_TRUE(hasPlayed);
    EXPECT_TRUE(portal.IsGone());
    EXPECT_EQ(scene.EntityFactory()->Find(hero->ID()), hero.get());
  }
}

}  // namespace

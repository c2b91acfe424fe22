/*
 * Plays the range page with simulated clicks and a test clock, and checks what each deed takes
 * from a wolf and where the hero ends up. Time moves only inside the click helper, and the wolf's
 * health carries over from one deed to the next, so their order matters.
 */
#include <gtest/gtest.h>

#include "gallery/range_page.h"
#include "gallery/small_game.h"
#include "support/reports.h"
#include "world/action_events/battle_event_factory.h"
#include "world/action_events/battle_event_helper.h"

namespace {

TEST(Range, EveryDeedCostsTheClickedWolfAQuarter) {
  platform::TestClock clock;
  const auto range = kv_Make<RangePage>();
  SmallGame game({.scene = range});
  Reports reports;
  kv_BattleEventHelper::reset();
  range->open();
  game.settle();

  const auto click = [&](const kv_Vector3D& place, int thenMs) {
    // Worked out anew for each click, because the fighters move in between.
    const kv_Point screen = *range->World()->ConvLogicToScreen(place);
    const double x = screen.x * range->SceneScale(), y = screen.y * range->SceneScale();
    // The updates between press and release let the game see both states.
    game.input().press(platform::MouseButton::Left, x, y), game.update();
    game.input().release(platform::MouseButton::Left, x, y), game.update();
    for (; thenMs > 0; thenMs -= 20) clock.advance(20), game.update();
    game.frame();
  };
  const kv_Vector3D body{0, 40};
  Fighter &hero = range->hero(), &far = *range->wolves()[0];
  // Each deed takes 30 of 120. The fourth would leave 30 - 30 = 0, and by the time it is checked
  // the wolf shows its full 120 again.
  for (const auto& [key, left] : {std::pair{'1', 90}, {'2', 60}, {'3', 30}, {'4', 120}, {'5', 90}, {'L', 60}}) {
    range->key(key);
    click(far.CurPos() + body, 2500);
    EXPECT_EQ(far.shownHp(), left) << key;
  }
  // A copy, since the later walk is measured from here.
  const kv_Vector3D landed = hero.CurPos();
  EXPECT_LT(qd_Vector3DHelper::Dist(landed, far.CurPos()), 80);
  click(far.CurPos() + body, 300);
  EXPECT_EQ(far.shownHp(), 30);
  click(landed + kv_Vector3D{150, 0}, 2000);
  EXPECT_NEAR(hero.CurPos().x, landed.x + 150, 32);
  EXPECT_EQ(kv_BattleEventFactory::rescuedEvents, 0);
  EXPECT_EQ(reports.take(), "");
}

}  // namespace

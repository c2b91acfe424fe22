/*
 * Lets a hero walk over a small grid with a wall, and checks which way he takes, where he stops
 * and what state he is left in. walkTo() or the state's InitData() gives the target, and walk()
 * moves the time on until he stands. The grid loads in the background, so tests that need it call
 * waitForAll() first.
 */
#include <fmt/format.h>

#include "support/stages/grids.h"
#include "support/stages/map_game.h"
#include "world/states/core_fsm_mgr.h"

namespace {

struct Walking : MapGame {
  Walking() {
    // A character is a cell of 32 by 32, and the last line of text lies at y 0. The wall thus
    // covers x 192 to 256 and y 0 to 192, and (300, 70) lies in the cell whose centre is (304,
    // 80).
    writeMap(gridOf({"..............",  //
                     "..............",  //
                     "..............",  //
                     "..............",  //
                     "......##......",  //
                     "......##......",  //
                     "......##...###",  //
                     "......##...#..",  //
                     "......##...#..",  //
                     "......##...#.."}));
    scene.openMap("test.map");
    scene.setSceneScale(1);
    hero = scene.addHero(START);
  }
  State_MoveDijk& state() const { return static_cast<State_MoveDijk&>(*hero->FSM()->Get(kv_FsmType::MOVE_PATH)); }

  // Gives the highest y on the way.
  double walk(int stepMs) {
    double highest = 0;
    // The limit on frames lets a walker who does not arrive fail the test instead of hanging it.
    for (int frames = 0; hero->isWalking() && frames < 2000; ++frames) {
      step(stepMs);
      highest = std::max(highest, hero->CurPos().y);
    }
    return highest;
  }

  static constexpr kv_Vector3D START{80, 80}, BEHIND_THE_WALL{300, 70}, ITS_CELL{304, 80};
  kv_Ref<PlainEntity> hero;
};

TEST_F(Walking, ADressedFigureWalksRoundAWall) {
  game.waitForAll();
  step();
  const auto isDrawnAtHisPlace = [&] {
    return colourAt(*game.picture(), hero->CurPos() + kv_Vector3D{0, 40}) != BLACK;
  };
  EXPECT_TRUE(hero->GetEquipID() != 0 && isDrawnAtHisPlace());

  hero->walkTo(BEHIND_THE_WALL);
  double highest = 0;
  for (int frame = 0; hero->isWalking() && frame < 1000; ++frame) {
    step();
    const kv_Vector3D at = hero->CurPos();
    highest = std::max(highest, at.y);
    ASSERT_FALSE(at.x > 200 && at.x < 248 && at.y < 184) << "in the wall at " << at.x << ',' << at.y;
    if (frame != 40) continue;
    EXPECT_EQ(hero->GetCurAnimationType(), kv_FsmType::MakeAnimationType(kv_FsmType::MOVE, 0));
    EXPECT_TRUE(isDrawnAtHisPlace());
  }
  EXPECT_EQ(hero->CurPos(), ITS_CELL);
  // 208 is the centre of the first row of cells beyond the wall, 6 * 32 + 16, so he makes no wider
  // detour than needed.
  EXPECT_EQ(highest, 208);
  EXPECT_EQ(hero->GetCurStateType(), kv_FsmType::IDLE);
  EXPECT_TRUE(hero->DijkPaths().empty() && isDrawnAtHisPlace());
}

// Among them are many whose legs end exactly with a frame.
TEST_F(Walking, WalkersArriveAtEverySpeed) {
  game.waitForAll();
  for (const int stepMs : {16, 17, 50})
    for (int speed = 100; speed <= 1000; speed += 20) {
      hero->ResetPos(START);
      // At 400 a second and 16 ms he covers 6.4 a frame, so five frames are exactly one cell; at
      // 1000 and 50 ms a single frame is longer than a cell.
      hero->walkTo(BEHIND_THE_WALL, speed);
      walk(stepMs);
      ASSERT_EQ(hero->CurPos(), ITS_CELL) << speed << " a second, in steps of " << stepMs;
    }
}

TEST_F(Walking, WithoutAWayHeStaysAndWithoutAGridHeWalksStraight) {
  state().InitData(false, BEHIND_THE_WALL, 400);
  ASSERT_TRUE(state().Enter(*hero, nullptr));  // the grid is still on its way
  EXPECT_EQ(hero->TargetPos(), BEHIND_THE_WALL);
  state().Leave(*hero);
  EXPECT_FALSE(hero->IsMoving());
  game.waitForAll();

  // In order: a pocket closed off by walls, a cell in the wall, his own cell, a point outside the
  // grid, and no number at all. Just the point outside is walked to, in a straight line and to the
  // exact spot.
  const std::pair<kv_Vector3D, kv_Vector3D> cases[] = {
      {{420, 40}, START}, {{220, 80}, START}, {{90, 90}, START}, {{80, -20}, {80, -20}}, {{NAN, 0}, START}};
  for (const auto& [target, end] : cases) {
    hero->ResetPos(START);
    hero->walkTo(target);
    EXPECT_LE(walk(16), START.y);
    EXPECT_EQ(hero->CurPos(), end) << target.x << ',' << target.y;
    EXPECT_FALSE(hero->isWalking());
  }
}

TEST_F(Walking, AWalkThatTheRemoteSideKnowsOfIsFinishedFirst) {
  game.waitForAll();
  for (const bool isKnown : {false, true}) {
    hero->ResetPos(START);
    state().InitData(isKnown, BEHIND_THE_WALL, 300);
    hero->FSM()->TryChangeState(kv_FsmType::MOVE_PATH);
    step(), step();
    // The order to stand comes after two frames. It takes effect at once if the walk is not known,
    // and otherwise waits until he has arrived.
    hero->FSM()->TryChangeState(kv_FsmType::IDLE);
    walk(16);
    EXPECT_EQ(hero->CurPos() == ITS_CELL, isKnown);
    EXPECT_FALSE(hero->IsMoving());
  }
}

}  // namespace

/*
 * Sends orders to move, stop, attack and cast, and checks where the player goes and what is told
 * about it. An order is answered or carried out only as the stage steps, so the helpers send first
 * and then step. watch() takes the place of stage.run() where walls matter, because it checks
 * every single step and notes the highest y reached. The later tests turn to chases: how they
 * follow, how they end and how several chasers divide the places round one target.
 */
#include "data/tables/combat/skill_tables.h"
#include "sparring.h"
#include "vserver/mission/map_helper.h"
#include "vserver/states/chase_registry.h"

namespace {

// A wall from x = 320 to 384 with a gap at the top, and a closed cell at 560,48.
kv_CollisionGrid walledGrid() {
  // Cells are 32 wide and the first string is the highest row: ten rows reach up to y = 320, and
  // the wall fills the lower eight. The gap therefore lies from 256 to 320, the number the tests
  // compare the highest y with.
  return gridOf({"....................", "....................", "..........##........", "..........##........",
                 "..........##........", "..........##........", "..........##........", "..........##....###.",
                 "..........##....#.#.", "..........##....###."});
}

class WalkingTest : public Sparring {
 protected:
  // Fails when the player is ever in a wall, or faster than it may be.
  void watch(int ms) {
    // Goes in whole steps, so any time above 0 gives at least one. A failed ASSERT leaves only
    // this function, and the calling test runs on.
    for (; ms > 0; ms -= BattleStage::STEP_MS) {
      const kv_Vector3D before = player().CurPos();
      stage.step();
      ASSERT_TRUE(qdvs_Helper::IsCan_MovePosition(player().CurPos().x, player().CurPos().y));
      ASSERT_LT((player().CurPos() - before).length(), 45);
      highest = std::max(highest, player().CurPos().y);
    }
  }
  void cast(const char* skill, std::uint32_t target) {
    stage.send(CPacket_SKILL_BEGIN_REQ{PLAYER, target, idOf<SkillCID>(skill)});
    stage.step();
  }
  int answer() {
    stage.step();
    return last<CPacket_MOVE_RES>().m_sErrorCode;
  }

  // Grows over all calls of watch() in a test; whoever wants the height of one walk must set it
  // back to 0.
  double highest = 0;
};

}  // namespace

TEST_F(WalkingTest, AMoveIsToldWalkedAndStopped) {
  stage.beginArena();
  move(900.4, 500);
  stage.run(1008);
  // Starts at x = 500 and covers about 200 in a second. The tolerance allows for the length of a
  // step.
  EXPECT_NEAR(player().CurPos().x, 700, 5);
  EXPECT_EQ(last<CPacket_MOVE_NOTIFY>().m_vDestPos, (kv_Point{900, 500}));
  stop();
  stage.run(1000);
  EXPECT_EQ(stage.ids(), "17 19 16");
  // The notice gives the place where he stands, not the one he was heading for.
  EXPECT_EQ(last<CPacket_STOP_MOVE_NOTIFY>().m_vCurPos, (kv_Point{player().CurPos().x, 500}));

  move(100, 500);
  stage.run(100);
  // Comes in the middle of a walk, so the walk must be broken off with a reason at the next step,
  // and a new order refused with the same one.
  player().SkillManager().Restriction().AddOfSkill(SkillRestrictionType::Move);
  stage.step();
  EXPECT_EQ(last<CPacket_STOP_MOVE_NOTIFY>().m_sErrorCode, vs_Result::CANNOT_MOVE);
  move(100, 500);
  EXPECT_EQ(answer(), vs_Result::CANNOT_MOVE);
}

TEST_F(WalkingTest, WallsAreWalkedRoundWhateverCameBefore) {
  stage.beginArena(stage.party(), walledGrid(), {100, 50});
  move(100, 200);
  watch(100);
  move(450, 50);  // out of a move
  watch(100);
  // In turn: inside the wall, a free cell that nothing leads to, off the map, and two numbers that
  // are no place at all. None may replace the order to 450,50, which is still reached below.
  for (const kv_Point refused : {kv_Point{350, 50}, {560, 48}, {-5, 50}, {NAN, 50}, {1e300, 50}}) {
    move(refused.x, refused.y);  // and it keeps its way
    EXPECT_EQ(answer(), vs_Result::NOT_WALKABLE) << refused.x;
  }
  watch(5000);
  EXPECT_EQ(player().CurPos(), (kv_Vector3D{450, 50}));
  EXPECT_GE(highest, 256);

  stage.send(CPacket_ATTACK_BEGIN_REQ{PLAYER, addWolf(30, 300).ID()});
  watch(100);
  // The first walk already went above 256, so without this the last check would hold whatever way
  // he took.
  highest = 0;
  move(100, 50);  // out of a chase
  watch(5000);
  EXPECT_EQ(player().CurPos(), (kv_Vector3D{100, 50}));
  EXPECT_GE(highest, 256);
}

TEST_F(WalkingTest, NoOrderEndsInAWall) {
  kv_CollisionGrid grid = randomGrid(24, 16, 0.2, 5);
  // Opens the column from x = 96 to 128 up to y = 128, so that the start at 100,100 and the way
  // down to 110,0 are free whatever the random grid holds.
  for (int row = 0; row <= 3; ++row) grid.setCell(3, row, kv_CollisionGrid::FREE);
  stage.beginArena(stage.party(), grid, {100, 100});
  // The fraction is cut towards zero, which gives 0; rounding would give -1 and leave the map.
  move(110, -0.6);  // still the first pixel
  watch(3000);
  EXPECT_EQ(player().CurPos(), (kv_Vector3D{110, 0}));
  std::mt19937 random(1);
  int walks = 0;
  // Stops at the first failure, since watch() cannot end the test by itself.
  for (int i = 0; i < 300 && !HasFailure(); ++i) {
    const kv_Vector3D before = player().CurPos();
    // The grid is 24 * 32 = 768 by 16 * 32 = 512, so every target is on the map, though it may be
    // in a wall.
    move(double(random() % 7680) / 10, double(random() % 5120) / 10);
    watch(int(random() % 1200));
    if (i % 3 == 0) stop();
    watch(16);
    walks += !(player().CurPos() == before);
  }
  // Makes sure that most orders led to a walk; if all were refused, no wall would ever be touched.
  EXPECT_GT(walks, 200);
}

TEST_F(WalkingTest, AMoveWaitsForTheCastUnlessItIsCalledOff) {
  stage.beginArena();
  auto& skill = stage.edit(kv_DataFactory::Skill().Get(idOf<SkillCID>("shield_wall")));
  // The skill is cast twice in a row and must not be held back the second time.
  skill.m_nCoolDown_Time = 0;
  for (const bool isCalledOff : {true, false}) {
    cast("shield_wall", PLAYER);
    move(600, 500);
    stage.run(100);
    EXPECT_TRUE(player().isCasting());
    if (isCalledOff) stop();
    stage.run(4000);
    // The stop takes back only the waiting move; the cast goes on. The first round leaves him at
    // 500, from where the second sets out.
    EXPECT_EQ(player().CurPos().x, isCalledOff ? 500 : 600);
  }
  EXPECT_EQ(count<CPacket_SKILL_CANCEL_NOTIFY>(), 0u);
}

TEST_F(WalkingTest, AChaseGetsAtATargetBehindAWall) {
  stage.beginArena(stage.party(), walledGrid(), {50, 50});
  for (const int x : {450, 490}) {  // the place in front of it lies in the wall, or just behind
    player().ResetPos(50, 50);
    stage.send(CPacket_ATTACK_BEGIN_REQ{PLAYER, addWolf(x, 60, 90).ID()});
    watch(5000);
    EXPECT_GT(count<CPacket_ATTACK_BEGIN_NOTIFY>(), 0u) << x;
  }
}

TEST_F(WalkingTest, AChaseFollowsItsTargetAndOutlastsAPause) {
  stage.beginArena();
  vs_Monster& wolf = addWolf(1200, 500, 90);
  cast("cleave", wolf.ID());
  // The wolf stood at 1200. Shifted by 50 there is one move notice in all, and at 1251, shifted by
  // 51, there are two: small shifts do not start a new way.
  wolf.ResetPos(1250, 500);
  stage.step();
  EXPECT_EQ(count<CPacket_MOVE_NOTIFY>(), 1u);
  wolf.ResetPos(1251, 500);
  stage.step();
  EXPECT_EQ(count<CPacket_MOVE_NOTIFY>(), 2u);

  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_Information);
  stage.run(200);
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_Information);
  stage.run(5000);
  EXPECT_EQ(count<CPacket_SKILL_BEGIN_NOTIFY>(), 1u);
  EXPECT_EQ(count<CPacket_SKILL_CANCEL_NOTIFY>(), 0u);
}

TEST_F(WalkingTest, AChaseForASkillIsCancelledOnceHoweverItEnds) {
  stage.beginArena();
  const std::function<void(vs_Monster&)> ends[] = {
      [&](vs_Monster&) { move(500, 600); },
      [&](vs_Monster&) { stop(); },
      [&](vs_Monster&) { player().FSM()->TryChangeForce(StateType::IDLE); },
      [&](vs_Monster& wolf) { stage.server().EntityFactory()->destroy(wolf.ID()); },
      [&](vs_Monster&) {
        player().SkillManager().PhysicalRestriction().UpdateRestriction(qd_TimeHelper::GetTickCount(), 99);
      },
      [&](vs_Monster& wolf) {
        // Out of reach at a speed of 1, so only the time limit of the chase can end it. It stands
        // last because the speed is not set back.
        player().ResetPos(0, 0), wolf.ResetPos(2000, 1000), set(player(), {{Stat::NORMAL_MOVE_SPEED, 1}});
      },
  };
  for (const auto& end : ends) {
    player().ResetPos(500, 500);
    vs_Monster& wolf = addWolf(1500, 500);
    cast("cleave", wolf.ID());
    ASSERT_TRUE(player().IsInState(StateType::CHASE));
    end(wolf);
    // Long enough for the slowest end, and in the quicker cases it would also show a second cancel
    // that came late.
    stage.run(31000);
    EXPECT_EQ(count<CPacket_SKILL_CANCEL_NOTIFY>(), 1u) << "case " << &end - ends;
    EXPECT_TRUE(player().IsInState(StateType::IDLE));
    EXPECT_FALSE(player().movement().IsMoving());
  }
}

TEST_F(WalkingTest, ChasersShareFourPlaces) {
  stage.beginArena();
  vs_Monster& wolf = addWolf(900, 500);
  vs_VirtualServer& server = stage.server();
  std::vector<vs_User*> users{&player()};
  for (std::uint32_t i = 1; i < 5; ++i) {
    users.push_back(server.addUser(stage.party(1, {}, "swordsman", PLAYER + i)));
    stage.view.addUser(PLAYER + i, {500, 500});
  }
  const auto offsets = [&] {
    std::vector<int> all;
    for (const vs_User* user : users) all.push_back(server.GetValidChaseOffset_Y(*user, wolf));
    return all;
  };
  for (vs_User* user : users) {
    // The wider second user gets a place from the same row as the others, so his own radius does
    // not count.
    user->setCollisionRadius(user == users[1] ? 50 : 32);
    user->SetLockOnTarget(wolf.ID());
    server.RegistChasePawn(user, vs_ChaseRegistry::TO_ATTACK, &wolf, 0);
  }
  // The places are 25 apart, at 12.5 and 37.5 on either side, rounded down: -13, -38, 12 and 37.
  // The fifth finds none free and gets -1.
  EXPECT_EQ(offsets(), (std::vector{-13, -38, 12, 37, -1}));

  // Letting go of the target is enough to free a place; nothing is signed off. The fifth then asks
  // again and gets the -38, and the one who left now has -1.
  users[1]->SetLockOnTarget(0);
  server.RegistChasePawn(users[4], vs_ChaseRegistry::TO_ATTACK, &wolf, 0);
  EXPECT_EQ(offsets(), (std::vector{-13, -1, 12, 37, -38}));
  for (vs_User* user : users) user->SetLockOnTarget(0);
  // When nobody chases the wolf any more the answer is 0, not -1.
  EXPECT_EQ(offsets(), std::vector(5, 0));
}

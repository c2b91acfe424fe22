/*
 * Checks which orders come of taps, holds and drags on the battlefield, for the player alone or
 * for the whole party. Places in the world are turned into points on the screen, the robot touches
 * those points, and orders sums up what was sent since the last look. That look uses the orders
 * up, so a bare call to orders or sent throws away what a step has caused on the side. Pauses
 * between touches matter as much as the points, because a quick second tap and a long hold mean
 * something else than a single tap.
 */
#include "game/actors/entities/actor_create_helper.h"
#include "game/actors/net_monster.h"
#include "game/actors/players/player_field.h"
#include "game/battle/prologue/step_prologue.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "world/maps/world.h"

namespace {

struct MissionInput : PlayerField {
  MissionInput() { placeWolf(WOLF, 250); }

  void placeWolf(std::uint32_t id, double dx) {
    const int cid = MonsterCID::names().value("wolf");
    Net_CoreEntity& wolf =
        add(ActorCreateHelper::CreateMonster(id, cid, 1, AllianceType::Red, MonsterSpawnGradeType::Normal), dx);
    // A wolf without its model could not be hit by a finger. What was sent while it was placed is
    // read away at the end.
    robot.until([&] { return wolf.IsModelReady() && !qd_LoadingBarHelper::NowLoading(); });
    robot.wait(1000);
    sent();
  }
  // On the screen, at the height of a wolf's belly.
  static kv_Point spot(const kv_Vector3D& place) {
    const auto& scene = *Step_MissionPlay::running();
    const kv_Point point = scene.loadedWorld()->ConvLogicToScreen(place + kv_Vector3D{0, 20, 0}).value();
    // The projection knows nothing of the scene's scale, so it is applied here to get the point
    // that the robot touches. A place without a projection makes value throw.
    return {point.x * scene.SceneScale(), point.y * scene.SceneScale()};
  }
  // The orders by their kind, each kind once in a row.
  std::string orders() {
    robot.wait(100);
    std::string kinds;
    const std::string all = sent();
    // For example "player to 1,2; player to 3,4; player attacks 11; " becomes "player moves;
    // player attacks 11; ". Just neighbours are merged, so a change back and forth stays visible.
    for (std::size_t begin = 0, end; (end = all.find("; ", begin)) != std::string::npos; begin = end + 2) {
      const std::string order = all.substr(begin, end - begin);
      const std::string kind =
          order.find(" to ") == std::string::npos ? order : order.substr(0, order.find(" to ")) + " moves";
      if (!kinds.ends_with(kind + "; ")) kinds += kind + "; ";
    }
    return kinds;
  }
};

TEST_F(MissionInput, TapsHoldsAndDragsOrderThePlayerOrItsParty) {
  const kv_Point wolf = spot(at(250)), ground = spot(at(100)), beside = spot(at(160));
  robot.tapAt(ground);
  EXPECT_EQ(orders(), "player moves; ");
  robot.tapAt(wolf);
  EXPECT_EQ(orders(), "player attacks 11; ");

  robot.wait(500);
  robot.tapAt(wolf);
  robot.wait(100);
  // The second tap lands 40 below the wolf, as if the view had moved under the finger, and still
  // counts for the wolf.
  robot.tapAt({wolf.x, wolf.y + 40});
  EXPECT_EQ(orders(), "player attacks 11; ") << "a double tap while the view moves on";
  robot.wait(100);
  robot.tapAt({wolf.x, wolf.y + 40});
  EXPECT_NE(orders(), "") << "who goes on tapping there wants to go there";

  robot.wait(500);
  robot.tapAt(wolf);
  robot.wait(100);
  orders();
  robot.pressAt({wolf.x, wolf.y + 40});
  robot.moveTo({wolf.x - 100, wolf.y + 40}, 300);
  EXPECT_EQ(orders(), "player moves; ") << "whoever drags from there leads the player";
  robot.release();
  orders();

  robot.wait(500);
  robot.pressAt(wolf);
  // After 400 ms the hold counts for the player, after 800 ms for the party. The two looks catch
  // one order each.
  robot.wait(400);
  EXPECT_EQ(orders(), "player attacks 11; ") << "a hold on an enemy moves nobody";
  robot.wait(400);
  EXPECT_EQ(orders(), "party attacks 11; ");
  robot.release();
  orders();

  robot.pressAt(ground);
  robot.moveTo(beside, 800);
  EXPECT_EQ(orders(), "player moves; party moves; ");
  robot.moveTo(wolf, 200);
  // Throws away the moves on the way to the wolf, so that what remains is the order given by
  // letting go.
  orders();
  robot.release();
  EXPECT_EQ(orders(), "party attacks 11; ");

  Step_MissionPlay::running()->revival().DoResurrect(true);
  robot.tapAt(ground), robot.tapAt(wolf);
  EXPECT_EQ(orders(), "") << "whoever revives another is busy";
}

TEST_F(MissionInput, AQuickTapOnTheNextWolfIsForThatOne) {
  placeWolf(FAR_WOLF, 310);
  const kv_Point spots[] = {spot(at(250)), spot(at(310))};
  // The wolves stand 60 apart, yet closer on the screen than a finger is wide. Without this the
  // second tap could not be mistaken for a repeated one, and the test would prove nothing.
  EXPECT_LT(qd_PointHelper::Dist(spots[0], spots[1]), kv_SecondTap::FINGER_WIDTH);
  for (const kv_Point spot : spots) robot.tapAt(spot), robot.wait(100);
  EXPECT_EQ(orders(), "player attacks 11; player attacks 12; ");

  const auto prologue = kv_Make<Step_Prologue>();  // it lies over all, and takes no tap
  kv_EngineINST->Enter(prologue, true);
  robot.wait(500);
  for (const kv_Point spot : spots) robot.tapAt(spot), robot.wait(100);
  EXPECT_EQ(orders(), "player attacks 11; player attacks 12; ");
  kv_EngineINST->Leave(prologue.get());
  prologue->dispose();
}

}  // namespace

/*
 * Checks which of the player's orders reach the server, and when. An order is first reserved and
 * goes out with a later step, unless a send lock holds back its kind of request; until then a
 * newer order can replace or drop it. The lock is shared by all requests and is set here by hand,
 * as if an answer were still due. What went out is compared as text, with places relative to the
 * start.
 */
#include "game/actors/players/player_field.h"
#include "game/actors/players/remote_pos_sync.h"

namespace {

constexpr int MOVE = CPacket_MOVE_REQ::ID.number, ATTACK = CPacket_ATTACK_BEGIN_REQ::ID.number;

class Orders : public PlayerField {
 protected:
  Orders() : PlayerField(GAUGE) {}
  kv_NetSendLocker& locks = kv_NetSendLocker::INST();
};

TEST_F(Orders, OfADragUnderTheMoveLockOnlyTheNewestPointGoes) {
  kv_Vector3D fractional{10.5, -10.5};
  EXPECT_EQ(player->Reserve_Move(fractional, false, true), 0);
  // The point is rounded in place, halves upwards: 10.5 becomes 11 and -10.5 becomes -10.
  EXPECT_EQ(fractional, (kv_Vector3D{11, -10}));
  move(100);
  robot.step();
  EXPECT_EQ(sent(), "player to 100,0; ");

  // From here a move request counts as unanswered. The three drags overwrite each other while they
  // wait, and 160 alone is left when the lock opens.
  locks.OnSend(MOVE);
  for (const double dx : {120, 140, 160}) move(dx, true), robot.wait(40);
  EXPECT_EQ(sent(), "");
  EXPECT_TRUE(player->IsInCommander(PlayerCmdType::Move));
  locks.ForceUnLock(MOVE);
  robot.wait(100);
  EXPECT_EQ(sent(), "party to 160,0; ");
  EXPECT_EQ(player->ReservedTop(), nullptr);

  kv_NetworkUtil::SwitchRealServer();  // which knows no party orders
  move(180, true);
  robot.step();
  EXPECT_EQ(sent(), "player to 180,0; ");
}

TEST_F(Orders, AnAttackOrAStopGoesAtOnceAndDropsTheMoveThatWaits) {
  move(100);
  EXPECT_EQ(player->Reserve_Attack(WOLF, false, true), 0);
  EXPECT_EQ(player->Reserve_Attack(WOLF, true, true), 0);
  robot.step();
  move(100);
  player->StopMove();
  robot.step();
  // Neither move to 100 appears: the attack dropped the first, the stop the second. The stop
  // itself goes out as a move to the player's own place.
  EXPECT_EQ(sent(), "player attacks 11; party attacks 11; player to 0,0; ");

  locks.OnSend(ATTACK);
  move(50);
  // An attack refused by its lock must leave the waiting move alone, so the move to 50 still goes.
  EXPECT_EQ(player->Reserve_Attack(WOLF, true, true), -1);
  robot.step();
  EXPECT_EQ(sent(), "player to 50,0; ");

  move(100);
  // Death drops the move that waits, refuses new ones and silences the stop. Coming back to life
  // must not bring any of them back.
  player->SetDeadTag();
  robot.step();
  EXPECT_EQ(move(100), -1);
  player->StopMove();
  player->SetCreateTag();
  robot.step();
  EXPECT_EQ(sent(), "");
}

TEST_F(Orders, AChaseWalksUpToItsTargetAndActsOnce) {
  Net_CoreEntity& wolf = addWolf(WOLF, 300);
  // The action gives an order of its own, to show that the finished chase does not clear it away.
  int runs = 0;
  const kv_Call<> action = [&] { ++runs, move(5); };
  // Measured between centres, hence both radii on top of the 10. The chase aims this far short of
  // the wolf, and aims anew when the wolf moves from 300 to 400.
  const double reach = 10 + player->CollisionRadius() + wolf.CollisionRadius();

  player->Reserve_ChaseAction(WOLF, action, 10);
  robot.wait(200);
  EXPECT_EQ(sent(), fmt::format("player to {},0; ", 300 - reach));
  wolf.ResetPos(at(400));
  robot.step();
  EXPECT_EQ(sent(), fmt::format("player to {},0; ", 400 - reach));
  EXPECT_EQ(runs, 0);
  walkAsAsked();
  robot.wait(2000);
  EXPECT_EQ(runs, 1);
  EXPECT_EQ(sent(), "player to 5,0; ") << "what the action orders stays";

  wolf.ResetPos(at(0));
  player->Reserve_ChaseAction(WOLF, action);
  // A chase that makes no headway is given up in the end, without running its action.
  robot.until([&] { return !player->ReservedTop(); });  // the server never lets it walk
  player->Reserve_ChaseAction(WOLF, action);
  robot.step();
  wolf.dispose();
  robot.step();
  EXPECT_EQ(player->ReservedTop(), nullptr);
  EXPECT_EQ(runs, 1);
}

TEST_F(Orders, TheTargetGaugeFollowsTheLockOnWhichIsNeverAUser) {
  addWolf(WOLF, 100), addWolf(FAR_WOLF, 200), add(makeUser(STRANGER, GenderType::Male, "Bob"), 50);
  // The order matters: the player's own id and the stranger's are refused, so the WOLF chosen
  // before them stays held.
  const std::pair<std::uint32_t, std::uint32_t> choices[] = {
      {WOLF, WOLF}, {player->ID(), WOLF}, {STRANGER, WOLF}, {FAR_WOLF, FAR_WOLF}, {0, 0}};
  for (const auto& [chosen, held] : choices) {
    player->SetLockOnTarget(chosen);
    EXPECT_EQ(player->GetLockOnTarget(), held) << chosen;
    EXPECT_EQ(TargetGauge::shown, held) << chosen;
  }
}

TEST_F(Orders, BeforeATeleportEverybodyStopsForGood) {
  Net_CoreEntity& wolf = addWolf(WOLF, 100);
  wolf.Recv_MOVE({at(400).x, start.y}, 200, 0);
  player->Recv_MOVE({at(400).x, start.y}, 200, 0);
  robot.wait(200);
  player->Recv_MOVE({at(300).x, start.y}, 200, 0);  // not begun yet
  const kv_Vector3D wolfPlace = wolf.CurPos(), playerPlace = player->CurPos();

  // The player is out of the factory while everybody is stopped, so his stop cannot depend on his
  // being found there.
  const auto traveller = kv_EntityFactory::Running()->Remove(player->ID());
  EntityHelper::StopAllRemotePosSync();
  kv_EntityFactory::Running()->Register(traveller, true);
  // Time enough for a forgotten move to show, also the one to 300 that had not begun.
  robot.wait(2500);
  EXPECT_EQ(wolf.CurPos(), wolfPlace);
  EXPECT_EQ(player->CurPos(), playerPlace);
}

}  // namespace

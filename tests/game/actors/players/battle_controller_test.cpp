/*
 * Lets the battle controller play against wolves and compares the orders it sends, as text, within
 * a given time. Deaths, failed attacks, notices and mission events push it from one target to the
 * next. In assist mode it starts from a lock-on and stops at a manual move; in full mode it starts
 * by itself, resumes after such a move, and goes to places and portals as well. The mode is a
 * shared variable that has to be set before the controller is stepped.
 */
#include "game/actors/entities/portal_manager.h"
#include "game/actors/players/player_field.h"
#include "player/progress/mission_events.h"
#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "vserver/actors/monster.h"
#include "vserver/entities/entity_factory.h"
#include "vserver/entities/entity_helper.h"
#include "vserver/virtual_server.h"
#include "world/entities/portal.h"

namespace {

class AutoBattleTest : public PlayerField {
 protected:
  // The comma orders the two: the wait first, then whatever was sent by its end.
  std::string sentWithin(int ms) { return robot.wait(ms), sent(); }
  static void kill(Net_CoreEntity& actor) { actor.OnDie(1, actor.ID(), false); }
  static void notify(int type) {
    kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::EVENTNOTIFY, 0, type, 0, 0);
  }
};

TEST_F(AutoBattleTest, AssistGoesFromALockOnToTheNearestEnemyUntilAManualMove) {
  // The distances decide the order of targets: 11 at 200, 12 at 300, 14 at 320. 15 is nearest of
  // all at 40, but being Blue it is never chosen.
  Net_CoreEntity &chosen = addWolf(13, 80), &far = addWolf(FAR_WOLF, 300), &near = addWolf(WOLF, 200);
  addWolf(14, 320);
  addWolf(15, 40).setAlliance(AllianceType::Blue);
  EXPECT_EQ(sentWithin(700), "");

  player->SetLockOnTarget(chosen.ID());
  EXPECT_EQ(player->GetLockOnTarget(), chosen.ID()) << "also without a target gauge";
  EXPECT_EQ(sentWithin(700), "");
  kill(chosen);
  EXPECT_EQ(sentWithin(200), "player attacks 11; ");
  kill(near);  // before the server's notice has made it the lock-on
  EXPECT_EQ(sentWithin(200), "player attacks 12; ");
  // A failed attack does not rule the target out: 12 is still the nearest enemy alive and is
  // attacked again.
  player->OnFailedAttack();
  EXPECT_EQ(sentWithin(200), "player attacks 12; ");

  // The manual move ends the assistance, so the death of 12 brings no attack on 14.
  move(10);
  kill(far);
  EXPECT_EQ(sentWithin(700), "player to 10,0; ");

  player->SetLockOnTarget(999);  // nobody: after the pause it looks for itself
  EXPECT_EQ(sentWithin(400), "");
  EXPECT_EQ(sentWithin(300), "player attacks 14; ");
  notify(MissionNotifyType::End);
  robot.step();
  EXPECT_FALSE(player->battleController().isActive());

  kv_Vars::AutoBattleMode = AutoBattle::OFF;
  player->SetLockOnTarget(14);
  robot.step();
  EXPECT_FALSE(player->battleController().isActive());
}

TEST_F(AutoBattleTest, WhoeverComesOverToThePlayersSideIsFoughtNoMore) {
  addWolf(WOLF, 80), addWolf(FAR_WOLF, 300);
  player->SetLockOnTarget(WOLF);
  EXPECT_EQ(sentWithin(700), "");
  // The lock-on now points at a friend, which counts like a dead target: the next enemy takes its
  // place.
  robot.push(CPacket_ALLIANCE_CHANGE_NOTIFY{WOLF, AllianceType::Blue});
  EXPECT_EQ(sentWithin(200), "player attacks 12; ");
}

TEST_F(AutoBattleTest, FullAutoVisitsWhatItCannotAttackOnceAndThenTakesThePortal) {
  kv_Vars::AutoBattleMode = AutoBattle::FULL;
  vs_VirtualServer& server = vs_VirtualServer::INST();
  ASSERT_TRUE(server.CreateFromMission(std::uint32_t(MissionCID::names().value("forest_01")), 0, 0, 2));
  server.Stop();
  const auto addToServer = [&](const kv_MonsterExInfoType& row, double dx) {
    const auto monster = qdvs_EntityHelper::CreateMonster(0, row.m_cidKey, 1, AllianceType::Red, 0, 0, int(at(dx).x),
                                                          int(start.y), 2, 0, 0);
    server.EntityFactory()->Register(monster, false);
    return monster;
  };
  const kv_MonsterExInfoType& wolfRow = *kv_DataFactory::Monster().Get(MonsterCID::names().value("wolf"));
  const auto wolf = addToServer(wolfRow, 900);
  // The wolf exists twice, on the server and on the client, and the shared id makes the two one.
  addWolf(wolf->ID(), 900);

  // A manual move only pauses the full mode: nothing more for 400 ms, then the attack within the
  // next 300.
  move(10);
  EXPECT_EQ(sentWithin(400), "player to 10,0; ");
  EXPECT_EQ(sentWithin(300), fmt::format("player attacks {}; ", wolf->ID()));

  // The row belongs to the shared tables and outlives this test, so the flag is put back below.
  const_cast<kv_MonsterExInfoType&>(wolfRow).m_Targeting = false;
  player->OnFailedAttack();
  EXPECT_EQ(sentWithin(200), "party to 900,0; ");
  // A place already visited is not ordered again. The teleport event clears that memory, and the
  // same order goes out once more.
  player->OnFailedAttack();
  EXPECT_EQ(sentWithin(200), "");
  kv_UserDB::MissionModel().DispatchEventWith(kv_EventType_Mission::TELEPORT, 0, 0);
  EXPECT_EQ(sentWithin(200), "party to 900,0; ");
  const_cast<kv_MonsterExInfoType&>(wolfRow).m_Targeting = true;

  server.EntityFactory()->destroy(wolf->ID());
  // An open portal alone is not enough; the party leaves when the sector is reported clear.
  PortalManager::SetEnableAll(true);
  EXPECT_EQ(sentWithin(200), "");
  notify(MissionNotifyType::SectorClear);
  // Orders are printed relative to the start, so the portal's place is too.
  const kv_Vector3D portal = PortalManager::GetMultiPortal()->CurPos() - start;
  EXPECT_EQ(sentWithin(200), fmt::format("party to {},{}; ", portal.x, portal.y));
}

}  // namespace

/*
 * Joins the player's side to the virtual server: the party built from the login data, a fight
 * ordered through the client's socket, and the request that closes a mission. The user database
 * and the server are shared single instances, so tests clear or reset them.
 */
#include <gtest/gtest.h>

#include "player/progress/mission_model.h"
#include "player/user_db.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/sockets/virtual_socket.h"
#include "support/fights/battle_ground.h"
#include "support/stages/player_stage.h"
#include "support/wire.h"
#include "vserver/network/notices.h"

namespace {

TEST(PlayersParty, IsACopyOfWhatTheLoginBrought) {
  PlayerStage stage;
  ASSERT_TRUE(stage.logIn());
  const vs_Party party = vs_Party::ofPlayer();
  // The party is read after the database is emptied, so anything it merely pointed to there would
  // be gone.
  kv_UserDB::ClearAll();

  EXPECT_EQ(party.uid(), stage.account().uid());
  EXPECT_EQ(party.weaponCid(), idOf<ItemCID>("notched_sword"));
  const kv_EquipItemBase& sword = *party.items[ItemEquipSlotType::Weapon];
  EXPECT_EQ(std::pair(sword.Sharpness(), sword.addATK_Random()), std::pair(80, 3.0));
  EXPECT_EQ(party.buffs.size(), stage.account().m_vecBuff.size());
  EXPECT_EQ(party.formation.value().size(), stage.account().m_vecFormation.size());
}

// The client's way: the party from the database, and both ends of the socket.
TEST(PlayersParty, FightsThroughTheClientsSocket) {
  PlayerStage client;
  ASSERT_TRUE(client.logIn());
  vs_VirtualServer& server = vs_VirtualServer::INST();
  ASSERT_TRUE(server.CreateFromMission(idOf<MissionCID>("bridge_at_dusk"), 0, 0, MissionDifficultyType::Easy));
  server.Loaded_Event();
  EXPECT_EQ(server.FellowList().size(), client.account().m_vecFormation.size());
  server.MissionTimerStart();
  server.Start();
  // From here on the client's current socket leads to the virtual server, which the order below
  // depends on.
  kv_NetworkUtil::SwitchVirtualServer();

  const kv_Ref<vs_CoreEntity> wolf = qdvs_EntityHelper::Find_ByEntityType(EntityType::MONSTER).at(0);
  CPacket_ATTACK_FOR_READER_REQ order{wolf->ID()};
  EXPECT_TRUE(kv_NetworkUtil::CurrentSocket().Send(order));
  // One frame moves the clock, lets the server act, then flushes the events and the network. The
  // limit of 1000 frames ends a fight that gets nowhere.
  for (int frames = 0; frames < 1000 && wolf->IsAlive(); ++frames) {
    client.clock.advance(BattleGround::STEP_MS);
    server.Loop();
    qd_EventHelper::ForceFlush();
    kv_NetworkUtil::Flush();
  }
  EXPECT_FALSE(wolf->IsAlive());
  // Every notice the server sent must have been fetched by the client's flush.
  EXPECT_EQ(server.Socket().AvailableS2C(), 0u);
  vs_VirtualServer::reset();
}

TEST(PlayersParty, ItsRetireRequestCountsTheKillsByGrade) {
  Wire wire;
  kv_Make<kv_UserDB>();
  kv_MissionModel& mission = kv_UserDB::MissionModel();
  mission.BeginMission(3);
  mission.MissionMobClear(1, 5, MonsterSpawnGradeType::Boss);
  // Three different monsters of the same kind make one entry with a count of 3. It stands ahead of
  // the boss in the request, although the boss fell first.
  for (const std::uint32_t uid : {2, 3, 4}) mission.MissionMobClear(uid, 9, MonsterSpawnGradeType::Normal);
  mission.AddDragonTransformCount(true), mission.AddDragonTransformCount(false);

  EXPECT_TRUE(qdvs_NetworkHelper::Send_PS_RetireReq(MissionEndReasonType::PCGiveUp, 3));
  kv_NetworkUtil::Flush();
  EXPECT_EQ(wire.read(), framesOf(CPacket_MISSION_RETIRE_REQ{
                             MissionEndReasonType::PCGiveUp, 0, 2, {{9, 3, false}, {5, 1, true}}, 3}));
  kv_UserDB::reset();
}

}  // namespace

/*
 * Creates missions on a battle stage, spoils them or tears them down, and compares what the server
 * holds with what the stage's view was told. The fixture hands out writable mission and zone rows,
 * so a test changes a row first and then creates the mission from it. The first test takes
 * creation and the end of loading one by one, while the others mostly let beginArena do the whole
 * start. The later tests have users join and leave, fill the field with monsters and search paths
 * on a drawn grid.
 */
#include <gtest/gtest.h>

#include "data/tables/characters/fellow_formation.h"
#include "data/tables/characters/monster_tables.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/system_messages.h"
#include "support/fights/battle_stage.h"
#include "vserver/mission/map_helper.h"
#include "vserver/network/sending.h"

namespace {

constexpr std::uint32_t SECOND = BattleStage::PLAYER + 1;

struct MissionSetup : testing::Test {
  kv_MissionExInfoType& mission() { return stage.edit(kv_DataFactory::MissionEx().Get(idOf<MissionCID>(stage.ARENA))); }
  // Found through the mission's row, so it follows m_cidZone: with that set to 9999 it would look
  // for a zone of that number.
  kv_ZoneExInfoType& zone() { return stage.edit(kv_DataFactory::ZoneEx().Get(mission().m_cidZone)); }

  BattleStage stage;
  // Bound to the stage above, so it has to stay declared after it.
  vs_VirtualServer& server = stage.server();
};

TEST_F(MissionSetup, ThePartyEntersInFormationWithFullHitPoints) {
  vs_Party party = stage.party(5, {"odile", "bram", "tamsin"});
  // The login claims 1 of 1 hit points and 200 limit points. Further down the actors have more
  // than 1 and the gauge stands at 0, so neither claim is taken over.
  party.login.m_UserBasicInfo.m_ActorBasicInfo.m_nHp = party.login.m_UserBasicInfo.m_ActorBasicInfo.m_nMaxHp = 1;
  party.login.m_StatusInfo.m_sLimitPoint = 200;
  stage.makeArena();
  ASSERT_TRUE(stage.create(stage.ARENA, party));
  stage.view.addUser(stage.PLAYER, {});
  EXPECT_EQ(stage.ids(), "");
  server.Loaded_Event();
  // A second report of the same loading must not announce the fellows again: three notices are
  // expected, not six.
  server.Loaded_Event();
  EXPECT_TRUE(server.IsPause());

  const auto fellows = stage.heard<CPacket_FELLOW_NOTIFY>();
  ASSERT_EQ(fellows.size(), 3u);
  EXPECT_EQ(fellows[0].m_FellowUID, 2u) << "the wrestler stands in front";
  for (int index = 0; const auto& fellow : server.FellowList()) {
    const auto place = kv_FellowFormationTable::INST().Find({500, 500}, 2, server.CurrentFellowFormationType(), index);
    EXPECT_EQ(fellow->CurPos(), place);
    // The index moves on only here, so the place above and the number compared here belong to the
    // same fellow.
    EXPECT_EQ(fellow->iFormation(), index++);
  }
  ASSERT_EQ(stage.view.actors.size(), 4u);
  for (const auto& [uid, actor] : stage.view.actors) {
    EXPECT_GT(actor.maxHp, 1);
    EXPECT_EQ(actor.hp, actor.maxHp);
  }
  EXPECT_EQ(stage.player().Stats().Get(kv_EStatsUser::LIMIT_POINT), 0);
}

TEST_F(MissionSetup, TheFormationTypeTellsNoFormationFromAnEmptyOne) {
  vs_Party party = stage.party(1, {}, "witch");
  stage.beginArena(party);
  EXPECT_EQ(server.CurrentFellowFormationType(), kv_FellowFormationType::NONE);
  // Now the optional holds a formation without members, where before it held none at all.
  party.formation.emplace();
  stage.beginArena(party);
  EXPECT_EQ(server.CurrentFellowFormationType(), kv_FellowFormationType::BACK_ALL);
}

TEST_F(MissionSetup, NoFellowIsPutIntoAWall) {
  // Only the middle cell is open, so any place beside or behind the player would lie in a wall.
  stage.beginArena(stage.party(1, {"bram", "odile", "tamsin"}), gridOf({"###", "#.#", "###"}), {48, 48});
  ASSERT_EQ(server.FellowList().size(), 3u);
  for (const auto& fellow : server.FellowList())
    EXPECT_TRUE(qdvs_Helper::IsCan_MovePosition(fellow->CurPos().x, fellow->CurPos().y));
}

TEST_F(MissionSetup, AFellowWithoutARowEndsTheFormation) {
  vs_Party party = stage.party(1, {"bram", "odile"});
  // The first fellow keeps his row and still comes; the second is left out without failing the
  // mission.
  party.formation->at(1).m_FellowCID = 9999;
  stage.beginArena(party);
  EXPECT_EQ(server.FellowList().size(), 1u);
}

TEST_F(MissionSetup, WhatCannotBeLoadedLeavesNoMission) {
  using Spoil = std::function<void(vs_Party&)>;
  const std::pair<const char*, Spoil> cases[] = {
      {"no zone", [&](vs_Party&) { mission().m_cidZone = 9999; }},
      {"no such sector", [&](vs_Party&) { zone().m_nStart_SectorIndex = 7; }},
      {"no map", [&](vs_Party&) { zone().m_vecZoneSector.front().m_Resource = "None"; }},
      {"cut layers", [&](vs_Party&) { stage.writeFile("arena.entities", "ITEM"); }},
      {"no destination", [&](vs_Party&) { zone().m_nStart_DestinationIndex = 3; }},
      {"no class", [&](vs_Party& party) { party.login.m_UserBasicInfo.m_nClass = 9999; }},
      {"nobody", [&](vs_Party& party) { party = {}; }},
  };
  const int arenaZone = mission().m_cidZone;
  for (const auto& [name, spoil] : cases) {
    // The first case leaves 9999 here, and zone() in the later ones would then look up a row that
    // does not exist.
    mission().m_cidZone = arenaZone;
    // A working mission goes first, so the failed creation must not leave that one standing
    // either.
    stage.beginArena();
    vs_Party party = stage.party();
    spoil(party);
    EXPECT_FALSE(stage.create(stage.ARENA, party)) << name;
    EXPECT_FALSE(server.MissionStage() || server.EntityFactory() || server.Player()) << name;
    // Without a mission these calls must simply return; there is no result to compare.
    server.Loaded_Event(), server.MissionTimerStart(), server.ForceClearMission(), server.KillAll();
    stage.step();
    stage.reports.take();
  }
  EXPECT_FALSE(server.CreateFromMission(9999, 0, 0, 1, stage.party()));
}

TEST_F(MissionSetup, NothingOfAnOldMissionReachesTheNext) {
  stage.beginArena(stage.party(1, {"bram"}));
  // Holding the reference lets the fellow be asked about himself after his mission is destroyed.
  const kv_Ref<vs_Fellow> fellow = server.FellowList()[0];
  const std::uint32_t fellowId = fellow->ID();
  stage.addMonster("wolf", 900, 900);
  // Still waiting when the mission ends, so it must not be answered afterwards.
  stage.send(CPacket_LOGIN_REQ{});
  server.ForceClearMission();
  server.DestoryMission();
  EXPECT_TRUE(fellow->IsGone());
  stage.step();
  EXPECT_EQ(stage.ids(), "");

  stage.beginArena(stage.party(1, {"bram"}));
  stage.run(2000);
  EXPECT_EQ(stage.view.state, MissionStateType::Start);
  // The ids count on across missions, so an id kept from the old one cannot name an actor of the
  // new one.
  EXPECT_GT(server.FellowList()[0]->ID(), fellowId);
}

TEST_F(MissionSetup, UsersComeAndGoAndOrderOnlyTheirOwn) {
  stage.beginArena(stage.party(1, {"bram"}));
  stage.view.addUser(SECOND, {});
  const vs_User* const second = server.addUser(stage.party(1, {"odile"}, "witch", SECOND));
  ASSERT_TRUE(second);
  EXPECT_FALSE(server.addUser(stage.party(1, {}, "witch", SECOND)));
  const std::uint32_t bram = server.FellowList()[0]->ID(), odile = second->fellows().at(0)->ID();

  std::string mayOrder;
  // For the sender of each heartbeat, writes one mark per actor: x if he may order it, a dot if
  // not.
  vs_DefVServerPacket::INST().TableC2S().Regist<CPacket_HEARTBEAT_REQ>([&](auto&) {
    for (const std::uint32_t uid : {stage.PLAYER, bram, SECOND, odile})
      mayOrder += server.actorOfSender(uid) ? 'x' : '.';
    mayOrder += ' ';
    vs_Answer(CPacket_LOGIN_RES{});
  });
  stage.forget();
  for (const std::uint32_t sender : {vs_Socket::FIRST_USER, SECOND, bram}) stage.send(CPacket_HEARTBEAT_REQ{}, sender);
  stage.step();
  // The first user orders himself and bram, the second herself and odile, and a fellow's id as
  // sender orders nobody.
  EXPECT_EQ(mayOrder, "xx.. ..xx .... ");
  EXPECT_EQ(stage.all().at(0).user, stage.PLAYER);
  EXPECT_EQ(stage.all().at(1).user, SECOND);

  server.removeUser(stage.PLAYER);
  stage.run(1000);
  EXPECT_EQ(server.Player(), second);
  EXPECT_FALSE(stage.view.find(stage.PLAYER) || stage.view.find(bram));
  EXPECT_TRUE(stage.view.find(odile));
}

TEST_F(MissionSetup, MonstersAreMadeWithinTheLimit) {
  stage.beginArena();
  // Asking takes an id too. The unknown monster below takes none, so the wolf gets the very next
  // one.
  const std::uint32_t before = vs_UIDUtil::NextEmptyUID();
  EXPECT_FALSE(qdvs_EntityHelper::CreateMonster(0, 9999, 1, AllianceType::Red, 0, 0, 9, 9, 1, 0, 0));
  EXPECT_EQ(stage.addMonster("wolf", 900, 900).ID(), before + 1);
  // Makes 97 wolves, 98 with the first. The one after them dies at once and no longer counts, so
  // one more would make 99, which is allowed, and two would make 100, which is not.
  for (int count = 1; count < 98; ++count) stage.addMonster("wolf", 900, 900);
  stage.addMonster("wolf", 900, 900).OnDie(0, 0, true, false);
  EXPECT_FALSE(qdvs_Helper::IsLimitMonsterPopulation(1));
  EXPECT_TRUE(qdvs_Helper::IsLimitMonsterPopulation(2));
  EXPECT_EQ(qdvs_EntityHelper::Find_ByEntityType(EntityType::MONSTER).size(), 98u);
}

TEST_F(MissionSetup, AnUnreachableGoalHasNoPath) {
  stage.beginArena(stage.party(), gridOf({".......#..", "...#...#..", "...#...#.."}), {16, 16});
  kv_DijkPath path;
  EXPECT_TRUE(qdvs_Helper::findPath({16, 16}, {200, 16}, path));
  EXPECT_GT(path.size(), 1u);
  // The eighth column is walled in all three rows, so nothing leads to its right side.
  EXPECT_FALSE(qdvs_Helper::findPath({16, 16}, {310, 16}, path));
  EXPECT_TRUE(qdvs_Helper::findPath({16, 16}, {80, 80}, path));
  // An empty path comes with success here, so only the returned value tells whether the goal can
  // be reached.
  EXPECT_TRUE(path.empty());
}

}  // namespace

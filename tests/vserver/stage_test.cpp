// What decides a mission, on small maps of its own. Nobody fights here: the test says who dies.

#include <gtest/gtest.h>

#include "data/tables/characters/monster_tables.h"
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "protocol/messages/system_messages.h"
#include "support/fights/battle_stage.h"
#include "vserver/mission/map_helper.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/mission/sector.h"
#include "vserver/results.h"
#include "vserver/vars.h"

namespace {

using Prepared = CPacket_MISSION_PORTAL_PREPARE_RES;
using State = MissionStateType;

// One group of wolves for addSector. By default it is a single wolf on layer 1 that is not
// replaced when it dies, since a cycle of 0 ms brings nobody back.
struct Den {
  int count = 1, cycleMs = 0, layer = 1, alliance = -1, rate = -1;
};

struct MissionStage : testing::Test {
  // The members are built before this body runs, so zone already refers to the arena's row here.
  // Its sectors are cleared because each test adds its own with addSector, and those count from
  // index 0.
  MissionStage() {
    stage.makeArena();
    stage.rules.countsHitPoints = false;
    zone.m_vecZoneSector.clear();
    stage.edit(kv_DataFactory::Monster().Get(wolf)).m_AI_Info = {.m_nCorpse_Time = 100};
  }

  // Its destination 0 is at 500,500, its wolves come around 1500,500, and its portal leads to the other sector. The
  // second link is none: tables fill the list up.
  kv_ZoneSectorExType& addSector(SectorClearType rule, std::vector<Den> dens, int value = 0) {
    kv_MapEntityLayerPack layers;
    for (const Den& den : dens) {
      auto entry = std::make_unique<kv_MapSpawnInfo>(idOf<MonsterSpawnCID>("wolf_den"));
      entry->m_PosX = 1500, entry->m_PosY = 500, entry->m_nRadius = 150;
      entry->m_nSpawn_LimitPopulation = den.count, entry->m_nSpawn_CycleMs = den.cycleMs;
      entry->m_eSpawn_Generate_Alliance = den.alliance, entry->m_nSpawn_Generate_Rate = den.rate;
      layers.Get(std::uint32_t(den.layer))->m_list.push_back(std::move(entry));
    }
    layers.Get(kv_MapEntityLayerPack::COMMON)->m_list.push_back(kv_MapEntityInfo::make(EntityType::PORTAL, 0));
    // Taken before the push, so it is the new sector's own index. It names the map, and 1 - index
    // links sector 0 to 1 and sector 1 to 0, so the portals pair up for two sectors only.
    const int index = int(zone.m_vecZoneSector.size());
    zone.m_vecZoneSector.push_back(
        {.m_Resource = stage.writeMap("sector" + std::to_string(index), grid, {500, 500}, std::move(layers)),
         .m_ePortalOpenCondition = SectorPortalOpenConditionType::Clear,
         .m_eSectorClearCondition_Type = rule,
         .m_nSectorClearCondition_Value = value,
         .m_cidSectorClearCondition_CID = wolf,
         .m_vecPortalLinker = {{1 - index, 0}, {}}});
    // The reference points into the vector, and the next addSector may move its elements. Use it
    // at once, as the tests do to change a single field.
    return zone.m_vecZoneSector.back();
  }

  void begin(vs_Party party = BattleStage::party(), std::vector<vs_Party> others = {}) {
    stage.begin(BattleStage::ARENA, std::move(party), std::move(others));
  }
  static vs_MissionStage& mission() { return *BattleStage::server().MissionStage(); }
  static vs_EntityList monsters() { return qdvs_EntityHelper::Find_ByEntityType(EntityType::MONSTER); }
  static void kill(vs_CoreEntity& entity) { entity.asServerActor()->OnDie(BattleStage::PLAYER, 0, true, true); }
  // Kills at most count monsters, in the order in which monsters() lists them, and all of them if
  // fewer are there. The step afterwards lets the server act on the deaths.
  void killMonsters(std::size_t count) {
    for (const auto& monster : monsters())
      if (count > 0) kill(*monster), --count;
    stage.step();
  }
  // Plays a client that changes sector: it asks for destination 0, gives the party 200 ms to
  // arrive, and then reports with m_bbOnStayed = false that it has loaded. Without that report the
  // server stays paused. The report is itself answered, which is the "portal2" that stories show
  // after a teleport.
  void teleport(int sector) {
    stage.send(CPacket_MISSION_PORTAL_EX_REQ{sector, 0});
    stage.run(200);
    stage.send(CPacket_MISSION_PORTAL_PREPARE_REQ{.m_bbOnStayed = false});
    stage.run(32);
  }

  // What the clients have heard of the mission since the last call: events with the parameters that they have.
  std::string story() {
    std::string text;
    for (const BattleStage::Heard& one : stage.all()) {
      if (const auto* n = one.packet.as<CPacket_MISSION_STATE_NOTIFY>())
        text += "=" + std::string(State::names().name(n->m_scurrentState)) + " ";
      if (const auto* n = one.packet.as<Prepared>()) text += "portal" + std::to_string(n->m_sStatus) + " ";
      if (const auto* n = one.packet.as<CPacket_MISSION_EVENT_NOTIFY>()) {
        text += MissionNotifyType::names().name(n->m_seventType);
        // Parameters are left out only when both are 0, so a counter that reaches 0 reads
        // "StageObject" while a 1 reads "StageObject:1,0".
        if (n->m_sParam1 || n->m_sParam2)
          text += ":" + std::to_string(n->m_sParam1) + "," + std::to_string(n->m_sParam2);
        text += " ";
      }
    }
    // This forgets all packets, not just those told here. Look at stage.heard before calling
    // story() if a test needs both.
    stage.forget();
    return text;
  }
  // Checks that the end comes within 100 ms of ms: for 3000, nothing may be heard up to 2900, and
  // the whole end must be there by 3100. Call story() first, or older events break the silence.
  // Any state but Success is taken as a failure.
  void expectEndAfter(int ms, int state) {
    stage.run(ms - 100);
    EXPECT_EQ(story(), "");
    stage.run(200);
    EXPECT_EQ(story(), state == State::Success ? "=Success End:0,1 " : "=Fail End ");
  }

  BattleStage stage;
  const int wolf = idOf<MonsterCID>("wolf");
  // The order of these members matters: row needs stage, control refers into row, and zone is
  // looked up by the row's m_cidZone. Changes made through them apply from the next begin().
  kv_MissionExInfoType& row = stage.edit(kv_DataFactory::MissionEx().Get(idOf<MissionCID>(BattleStage::ARENA)));
  kv_MissionClearControlType& control = row.m_Control;
  kv_ZoneExInfoType& zone = stage.edit(kv_DataFactory::ZoneEx().Get(row.m_cidZone));
  // addSector uses the grid as it stands at the call, so cells blocked between two calls are walls
  // in the later sector only.
  kv_CollisionGrid grid{{2048, 1024}};
};

TEST_F(MissionStage, IsWonWhenEverySectorIsClearWhateverItsRule) {
  control.m_eClear_Type = MissionClearType::AllSectorClear;
  // Three monsters stand here, but two deaths clear the sector: the one on the Blue side need not
  // die.
  addSector(SectorClearType::AllKill, {{2}, {.alliance = AllianceType::Blue}});
  addSector(SectorClearType::TargetKill, {{3}}, 2);
  zone.m_vecZoneSector.resize(4);  // as a file fills it
  begin();
  EXPECT_EQ(story(), "Begin =Start MissionTimerStart ");
  killMonsters(1);
  EXPECT_EQ(story(), "");
  killMonsters(1);
  EXPECT_EQ(story(), "SectorClear All_Kill ");
  teleport(1);
  story();
  // Two of the three wolves are enough, as the rule's value is 2.
  killMonsters(2);
  EXPECT_EQ(story(), "TargetKill:1,1 TargetKill:1,2 SectorClear ");
  expectEndAfter(3000, State::Success);
}

TEST_F(MissionStage, ASectorWithoutARuleMustBeSeenToo) {
  control.m_eClear_Type = MissionClearType::AllSectorClear;
  addSector(SectorClearType::AllKill, {{1}});
  addSector(SectorClearType::None, {{1}});
  begin();
  killMonsters(1);
  EXPECT_EQ(stage.playOut(5000), State::Start);
  teleport(1);
  // Being there does not settle it while the sector's wolf lives. Its death does, although the
  // sector has no rule.
  EXPECT_EQ(stage.playOut(5000), State::Start);
  killMonsters(1);
  EXPECT_EQ(stage.playOut(5000), State::Success);
}

TEST_F(MissionStage, AKillThatSectorAndMissionBothCountIsToldOnce) {
  control = {MissionClearType::TargetKill, 2, wolf};
  addSector(SectorClearType::TargetKill, {{4}}, 1);
  begin();
  story();
  // The flag is read from the table when a wolf dies, so it also affects wolves that already stand
  // there. This first death counts for neither the sector nor the mission.
  stage.edit(kv_DataFactory::Monster().Get(wolf)).m_Behavior_Info.m_Die_Check = false;
  killMonsters(1);
  EXPECT_EQ(story(), "");
  stage.edit(kv_DataFactory::Monster().Get(wolf)).m_Behavior_Info.m_Die_Check = true;
  // The first counted death clears the sector (1) and the second meets the mission's target (2).
  // The third adds nothing, and each counted death is told once although both keep a tally.
  killMonsters(3);
  EXPECT_EQ(story(), "SectorClear TargetKill:1,1 TargetKill:1,2 ");
  expectEndAfter(3000, State::Success);
}

TEST_F(MissionStage, TheZoneCounterCountsDownAndASectorCanFollowIt) {
  control = {MissionClearType::ZoneCounter, 2};
  addSector(SectorClearType::ZoneCount, {});
  begin();
  story();
  // The counter starts at the control's 2, so setting 2 is no change and stays silent. The first 1
  // is told and the repeated 1 is not.
  for (const int count : {2, 1, 1}) mission().SetZoneCount(count);
  EXPECT_EQ(story(), "StageObject:1,0 ");
  mission().SetZoneCount(0);
  stage.step();
  EXPECT_EQ(story(), "StageObject SectorClear ");
  expectEndAfter(3000, State::Success);
}

TEST_F(MissionStage, TheTargetSectorIsClearedByItsCounter) {
  control = {MissionClearType::TargetSectorClear, 0};
  addSector(SectorClearType::SectorCount, {}, 2);
  begin();
  story();
  // This counter goes up to the rule's value, unlike the zone's, which goes down to 0. At 2 the
  // sector is cleared within the call itself, without a step, and the 3 that follows is no longer
  // told.
  for (const int count : {1, 2, 3}) mission().CurrentSector()->SetSectorCount(count);
  EXPECT_EQ(story(), "SectorCount:1,0 SectorCount:2,0 SectorClear ");
  expectEndAfter(3000, State::Success);
}

TEST_F(MissionStage, SectorsWithNothingToDoOpenAndTheAiHasTheLastWord) {
  control = {MissionClearType::TargetSectorClear, 1};
  addSector(SectorClearType::AllKill, {});
  addSector(SectorClearType::None, {{1}});
  begin();
  // With no monsters to kill, the AllKill rule is met as soon as the mission starts.
  EXPECT_EQ(story(), "Begin =Start MissionTimerStart All_Kill SectorClear ");
  teleport(1);
  stage.run(4000);
  // The sector opens although its wolf lives, yet 4 seconds pass without an end. Being the target
  // sector, it wins the mission only through the event posted next.
  EXPECT_EQ(story(), "portal2 SectorClear ");
  mission().PostNotifyEvent(MissionNotifyType::SectorClear, 0, 100, 0, 1);
  expectEndAfter(3100, State::Success);
}

TEST_F(MissionStage, WithNobodyThereToSayAWordReachingTheTargetWins) {
  control = {MissionClearType::TargetSectorClear, 1};
  addSector(SectorClearType::None, {});
  addSector(SectorClearType::None, {});
  begin();
  // The party starts in sector 0, and the target is sector 1, so an open first sector wins
  // nothing.
  EXPECT_EQ(stage.playOut(5000), State::Start);
  teleport(1);
  EXPECT_EQ(stage.playOut(5000), State::Success);

  // Replaces sector 1 by one with two wolves. Their deaths are then what wins, since the sector
  // still has no rule of its own.
  zone.m_vecZoneSector.pop_back();
  addSector(SectorClearType::None, {{2}});
  begin();
  teleport(1);
  killMonsters(2);
  EXPECT_EQ(stage.playOut(5000), State::Success);

  row.m_FellowAI_Info.m_cidAIEventGroupID = 1;
  zone.m_vecZoneSector.pop_back();
  addSector(SectorClearType::None, {});
  begin();
  teleport(1);
  EXPECT_EQ(stage.playOut(5000), State::Start) << "the mission's own AI may bring monsters yet";
}

TEST_F(MissionStage, TheAiClearsTheSectorOfItsWordAlsoBehindAPortal) {
  control = {MissionClearType::TargetSectorClear, 1};
  for (int i = 0; i < 2; ++i) addSector(SectorClearType::AllKill, {{1}});
  begin();
  // The event is posted while the party is in sector 0, and the party leaves before the checks. It
  // must count for the sector where it was posted: if it cleared sector 1, the target, the mission
  // would be won without a kill.
  mission().PostNotifyEvent(MissionNotifyType::SectorClear, 0, 100, 0, 1);
  teleport(1);
  stage.run(4000);
  EXPECT_EQ(mission().GetState(), State::Start);
  EXPECT_FALSE(mission().CurrentSector()->IsSubMissionClear());
  EXPECT_TRUE(mission().FindSector(vs_UIDUtil::MISSION_SECTOR_BEGIN)->IsSubMissionClear());
}

TEST_F(MissionStage, FallenFriendsFailItAndTheFirstEndStands) {
  control = {.m_eClear_Type = MissionClearType::AllSectorClear,
             .m_eFail_Type = MissionFailType::FailureCount,
             .m_nFail_TargetValue = 2};
  // The two Blue wolves are the friends whose deaths count towards the failure value of 2. The
  // third wolf is the one enemy.
  addSector(SectorClearType::AllKill, {{.count = 2, .alliance = AllianceType::Blue}, {1}});
  begin();
  story();
  // All three die before the same step, so the failure target and the clear condition are both
  // met. The failure is told first, and the end after 5 seconds is a Fail.
  killMonsters(3);
  EXPECT_EQ(story(), "FailureCount:2,1 FailureCount:2,2 SectorClear All_Kill ");
  expectEndAfter(5000, State::Fail);
}

TEST_F(MissionStage, TheTimeRunsFromTheTimersStartAndNotInAPause) {
  control = {
      .m_eClear_Type = MissionClearType::TimerWin, .m_eFail_Type = MissionFailType::TimeLose, .m_nLimit_TimeSec = 2};
  addSector(SectorClearType::TimerWin, {});
  begin();
  story();
  qd_TimeHelper::PauseTick(qd_TimeHelper::Key_MissionBrief);
  // Longer than the 2 second limit, so the mission would be over if the pause counted. The 1900 ms
  // after it are still within the limit, and the next 1200 pass it.
  stage.run(3000);
  qd_TimeHelper::ResumeTick(qd_TimeHelper::Key_MissionBrief);
  stage.run(1900);
  EXPECT_EQ(story(), "");
  stage.run(1200);
  EXPECT_EQ(story(), "SectorClear TimeOver ");
  EXPECT_EQ(stage.playOut(3100), State::Success);

  control.m_nLimit_TimeSec = 4'294'968;  // its milliseconds are 704 in 32 bits
  begin();
  // A limit cut to 32 bits would run out after 704 ms, and the success about 3 seconds later would
  // fall within these 6.
  EXPECT_EQ(stage.playOut(6000), State::Start);
}

TEST_F(MissionStage, IsLostWhenNoUserLives) {
  addSector(SectorClearType::AllKill, {{1}});
  begin(stage.party(1, {"bram"}), {stage.party(1, {}, "witch", 77)});
  story();
  // The fellow bram is still alive after this, but the checks below show that only users count:
  // nothing is told while user 77 lives, and the mission is lost once that user is removed.
  kill(stage.player());
  stage.step();
  EXPECT_EQ(story(), "");
  // Leaving counts like dying, and it is judged within the call, since no step runs before the
  // story is read.
  stage.server().removeUser(77);
  EXPECT_EQ(story(), "PC_Dead ");
  expectEndAfter(5000, State::Fail);
}

TEST_F(MissionStage, RetiringFailsItAtOnceEvenWithASuccessOnItsWay) {
  addSector(SectorClearType::AllKill, {{1}});
  begin();
  story();
  stage.server().ForceClearMission();
  stage.send(CPacket_VS_MISSION_RETIRE_REQ{});
  stage.run(2000);
  EXPECT_EQ(stage.heard<CPacket_VS_MISSION_RETIRE_RES>().size(), 1u);
  // Neither the success that was on its way nor an End event follows the Fail.
  EXPECT_EQ(story(), "=Fail ");
}

TEST_F(MissionStage, TheStatusReportListsTheConditionsOfMissionAndCurrentSector) {
  control = {MissionClearType::ZoneCounter, 3};
  addSector(SectorClearType::AllKill, {{1}});
  addSector(SectorClearType::SectorCount, {});
  begin();
  mission().OnCheatShowStatus();
  std::string report;
  // The report may come in several chat messages, so they are joined before anything is searched
  // for.
  for (const auto& line : stage.heard<CPacket_CHAT_MESSAGE_RES>()) report += line.m_wstrMessage;
  EXPECT_TRUE(report.starts_with("[ ZoneCounter ] ZC 3\tSC 0\r\n[")) << report;
  EXPECT_NE(report.find("[All_Kill]"), report.npos);
  // The second sector's rule is not listed, because the party is in the first.
  EXPECT_EQ(report.find("[SectorCount]"), report.npos);
  // The first and the last place found are the same, so the condition is not listed twice for
  // mission and sector.
  EXPECT_EQ(report.find("[StageObject]"), report.rfind("[StageObject]"));
}

TEST_F(MissionStage, ADevelopersCommandsRestartTheTimerFillTheGaugeAndClearIt) {
  control = {.m_eFail_Type = MissionFailType::TimeLose, .m_nLimit_TimeSec = 2};
  addSector(SectorClearType::AllKill, {{1}});
  begin();
  story();
  // A global switch that outlives the fixture, so the test turns it off again at its end.
  vs_Vars::BuilderCommands = true;
  const auto type = [&](const char* command, int ms) {
    stage.send(CPacket_BUILDER_COMMAND_REQ{.m_wstrCommand = command});
    stage.run(ms);
  };
  type("/fever", 1500);
  EXPECT_EQ(stage.view.find(stage.PLAYER)->limitPoints, 300);
  // By the end of this run 3400 ms have passed since the start, well over the 2 second limit. No
  // failure is heard because the timer began anew here.
  type("/timer", 1900);
  EXPECT_EQ(story(), "MissionTimerStart ");
  // Restarts the timer once more, since 1900 ms are already used and the 1100 ms after /clear
  // would otherwise run into the limit.
  type("/timer", 16);
  type("/clear", 1100);
  EXPECT_EQ(story(), "MissionTimerStart =Success End:0,1 ");
  vs_Vars::BuilderCommands = false;
}

// --- Spawners ---

TEST_F(MissionStage, ALayerComesOnceAVisitUnlessItIsCalled) {
  addSector(SectorClearType::AllKill, {{1}, {.count = 2, .layer = 2}, {.count = 4, .layer = 5}});
  begin();
  EXPECT_EQ(monsters().size(), 1u);
  // The higher layer 2 joins only at this difficulty: 1 wolf before, 1 + 2 = 3 now. Layer 5 with
  // its 4 wolves does not come by itself in either case.
  row.m_eDifficulty = MissionDifficultyType::Normal;
  begin();
  EXPECT_EQ(monsters().size(), 3u);
  vs_Sector& sector = *mission().CurrentSector();
  // Called with true, a layer comes again even if it is already there: 3 + 4 + 4 = 11. With false
  // it is not repeated, but the call still returns true.
  for (const bool again : {true, true, false}) EXPECT_TRUE(sector.SpawnLayer(5, again));
  EXPECT_EQ(monsters().size(), 11u);
  for (const int layer : {-1, 14}) EXPECT_FALSE(sector.SpawnLayer(layer, true));
  // Going to the same sector is a new visit: the layers that come by themselves return once, and
  // the 8 called wolves are gone.
  teleport(0);
  EXPECT_EQ(monsters().size(), 3u);
}

TEST_F(MissionStage, ASpawnerReplacesOneACycleUntilTheSectorsRuleIsMet) {
  addSector(SectorClearType::TargetKill, {{.count = 2, .cycleMs = 1000}, {1}, {.cycleMs = 100, .rate = 0}}, 5);
  begin();
  // All four dens' wolves (2 + 1 + 1) die, which is one short of the rule's 5. The rate of 0 does
  // not keep the third den's first wolf away, only its replacements.
  killMonsters(4);
  // Only the first den refills, by one wolf a second up to its limit of 2. The second den has no
  // cycle.
  for (const std::size_t living : {1, 2, 2}) {
    stage.run(1000);
    EXPECT_EQ(monsters().size(), living);
  }
  // The fifth kill meets the rule, so nobody replaces this wolf in two further cycles.
  killMonsters(1);
  stage.run(2000);
  EXPECT_EQ(monsters().size(), 1u);
}

TEST_F(MissionStage, MonstersComeOnFreeGroundAndNoMoreThanAHundred) {
  // Blocks x from 1536 to 1600, inside the wolves' circle of 1350 to 1650. The ground behind the
  // wall is free, but no wolf may appear there either. This must come before addSector, which
  // writes the map.
  for (int row = 0; row < grid.rows(); ++row)
    for (const int column : {48, 49}) grid.setCell(column, row, kv_CollisionGrid::BLOCKED);
  addSector(SectorClearType::None, {{.count = 30'000, .cycleMs = 16}});
  begin();
  stage.run(100);
  EXPECT_EQ(monsters().size(), 100u);
  for (const auto& monster : monsters()) {
    EXPECT_LT(monster->CurPos().x, 48 * 32);
    EXPECT_LE(std::hypot(monster->CurPos().x - 1500, monster->CurPos().y - 500), 150 + 30);  // they already spread
  }
}

// --- Portals ---

TEST_F(MissionStage, APortalLetsThroughWhoStaysOnItOnceTheSectorIsClear) {
  addSector(SectorClearType::AllKill, {{1}});
  addSector(SectorClearType::AllKill, {{1}}).m_ePortalOpenCondition = SectorPortalOpenConditionType::Always;
  // Steps on or off a portal and returns the answers. In the stories, portal1 answers stepping on,
  // portal2 stepping off, and portal3 lets the party through.
  const auto step = [&](bool isOn, int sector, int destination = 0) {
    stage.send(CPacket_MISSION_PORTAL_PREPARE_REQ{isOn, sector, destination});
    stage.run(32);
    return story();
  };
  begin();
  story();
  EXPECT_EQ(step(true, 1), "portal1 ");
  EXPECT_EQ(step(false, 1), "portal2 ");
  killMonsters(1);
  stage.step();
  EXPECT_EQ(story(), "All_Kill SectorClear ");
  EXPECT_EQ(step(true, 1, 1), "portal1 ") << "that is none of its links";
  EXPECT_EQ(step(true, 0), "portal1 ") << "no portal has that link";
  EXPECT_EQ(step(true, 1), "portal1 portal3 ");
  teleport(1);
  story();
  // The wolf here is alive, but this sector's portal is set to open Always.
  EXPECT_EQ(step(true, 0), "portal1 portal3 ");

  begin();
  // Steps on before the sector is clear and sends no further request. The GO must then come by
  // itself once the wolf is dead. step() has forgotten its own answers, so the first one heard
  // below is that GO.
  step(true, 1);
  killMonsters(1);
  stage.step();
  const Prepared go = stage.heard<Prepared>().at(0);
  EXPECT_EQ(std::tuple(go.m_sStatus, go.m_sZoneSectorIdx, go.m_sDestinationIdx), std::tuple(Prepared::GO, 1, 0));
}

TEST_F(MissionStage, TheLivingPartyArrivesAMomentLaterAndWaitsForTheClient) {
  addSector(SectorClearType::AllKill, {{2}});
  // Blocks the column from x = 384 to 416. The first map is already written, so only the second
  // sector has this wall.
  for (int row = 0; row < grid.rows(); ++row) grid.setCell(400 / 32, row, kv_CollisionGrid::BLOCKED);
  addSector(SectorClearType::AllKill, {{3}});
  begin(stage.party(1, {"bram", "odile", "tamsin"}), {stage.party(1, {}, "witch", 77)});
  const auto fellows = stage.player().fellows();
  const auto oldWolf = monsters().at(0);
  // The dead fellow must stay behind, so two users and two fellows travel. The second user is
  // moved far off to show that the whole party arrives wherever it stood.
  kill(*fellows[2]);
  stage.server().users()[1]->ResetPos(900, 900);
  stage.step();
  stage.forget();

  // The second request comes while the first is under way and is refused. The client's report
  // follows at once, before the party has arrived, and must be remembered without ending the pause
  // early.
  for (int twice = 0; twice < 2; ++twice) stage.send(CPacket_MISSION_PORTAL_EX_REQ{1, 0});
  stage.send(CPacket_MISSION_PORTAL_PREPARE_REQ{.m_bbOnStayed = false});
  stage.run(64);
  const auto answers = stage.heard<CPacket_MISSION_PORTAL_EX_RES>();
  ASSERT_EQ(answers.size(), 2u);
  EXPECT_EQ(std::tuple(answers[0].m_sErrorCode, answers[0].m_ZoneCID, answers[0].m_vDestPos.x),
            std::tuple(0, row.m_cidZone, 500));
  EXPECT_EQ(answers[1].m_sErrorCode, vs_Result::BAD_PORTAL);
  EXPECT_TRUE(oldWolf->IsGone() && fellows[2]->IsGone());
  // Between the sectors there is a moment when the old entities are gone and the new ones have not
  // come yet.
  EXPECT_TRUE(qdvs_EntityHelper::IsEmptyInFactory([](auto&) { return true; }));
  EXPECT_TRUE(stage.server().IsPause()) << "a quick client must wait for the party";
  EXPECT_EQ(stage.server().users()[1]->CurPos().x, 500);
  // So it is put 100 to the right of the destination at 500 instead of 100 to the left.
  EXPECT_EQ(fellows[1]->CurPos().x, 600) << "its place at 400 is in the wall";

  stage.run(64);
  EXPECT_FALSE(stage.server().IsPause());
  EXPECT_EQ(monsters().size(), 3u);
  EXPECT_EQ(stage.heard<CPacket_FELLOW_NOTIFY>().size(), 2u);
  // One for each of the two users and two living fellows.
  EXPECT_EQ(stage.heard<CPacket_SKILL_STATUS_NOTIFY>().size(), 4u);
  EXPECT_EQ(stage.heard<CPacket_DELETE_OBJECT_NOTIFY>().size(), 0u);
  EXPECT_FALSE(qdvs_EntityHelper::IsEmptyInFactory([](auto& entity) { return entity.EType() == EntityType::None; }))
      << "the mission's AI comes along";

  // This time no report of having loaded is sent, so even a full second does not end the pause.
  stage.send(CPacket_MISSION_PORTAL_EX_REQ{0, 0});
  stage.run(1000);
  stage.server().Start();  // as after a reconnection
  EXPECT_TRUE(stage.server().IsPause()) << "and the party for a slow client";
}

TEST_F(MissionStage, OnlyTheUserWhoLoadsEndsTheWaitAndSoDoesItsLeaving) {
  constexpr std::uint32_t OTHER = 77;
  addSector(SectorClearType::AllKill, {{1}});
  begin(stage.party(), {stage.party(1, {}, "witch", OTHER)});
  stage.send(CPacket_MISSION_PORTAL_EX_REQ{0, 0}, OTHER);
  // This report comes from the arena's own player, not from OTHER, who asked for the portal, so it
  // must not end the wait.
  stage.send(CPacket_MISSION_PORTAL_PREPARE_REQ{.m_bbOnStayed = false});
  stage.run(200);
  EXPECT_TRUE(stage.server().IsPause());
  stage.server().removeUser(OTHER);
  EXPECT_FALSE(stage.server().IsPause());
}

TEST_F(MissionStage, WhoComesBackHearsAfterLoadingThatTheSectorIsStillClear) {
  addSector(SectorClearType::AllKill, {{1}});
  addSector(SectorClearType::AllKill, {{1}});
  begin();
  killMonsters(1);
  story();
  teleport(1);
  EXPECT_EQ(story(), "portal2 ");
  teleport(0);
  // The sector keeps its clear state while the party is away. The event comes after portal2, the
  // answer to the loading report, so the client is ready to hear it.
  EXPECT_EQ(story(), "portal2 SectorClear ");
}

TEST_F(MissionStage, ATeleportToNowhereChangesNothing) {
  addSector(SectorClearType::AllKill, {{2}});
  addSector(SectorClearType::AllKill, {}).m_Resource = "lost.map";
  begin();
  // Sector 2 is past the end and -1 before the start, sector 1 has a map that cannot be found, and
  // sector 0 has no destination 1 or -1. Each must be refused before anything is torn down, so
  // both wolves remain and no pause begins.
  const CPacket_MISSION_PORTAL_EX_REQ requests[] = {{2, 0}, {-1, 0}, {1, 0}, {0, 1}, {0, -1}};
  for (const auto& request : requests) {
    stage.forget();
    stage.send(request);
    stage.run(200);
    EXPECT_EQ(stage.heard<CPacket_MISSION_PORTAL_EX_RES>().at(0).m_sErrorCode, vs_Result::BAD_PORTAL);
    EXPECT_EQ(monsters().size(), 2u);
    EXPECT_FALSE(stage.server().IsPause());
  }
  EXPECT_NE(stage.reports.take().find("lost.map"), std::string::npos);
}

}  // namespace

// The sample's missions, played from start to end through requests and notices. The stage holds each to its rules.

#include <gtest/gtest.h>

#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/fights/battle_stage.h"

namespace {

struct Hero {
  const char *classKey, *weapon;  // as a new player has them
};
// Tests pick heroes by index, so the order matters: 0 is the swordsman and 2 the witch.
constexpr Hero HEROES[] = {{"swordsman", "notched_sword"}, {"ruffian", "barn_beam"}, {"witch", "hazel_staff"}};

// The fellows have fixed names and share the hero's level; without them the party is the hero
// alone.
vs_Party partyOf(const Hero& hero, int level, bool hasFellows) {
  vs_Party party = hasFellows ? BattleStage::party(level, {"bram", "odile", "tamsin"}, hero.classKey)
                              : BattleStage::party(level, {}, hero.classKey);
  BattleStage::arm(party, hero.weapon);
  return party;
}

// Looks only at what the stage has recorded since it last forgot its notices.
bool heardOf(BattleStage& stage, int notifyType) {
  return std::ranges::count(stage.heard<CPacket_MISSION_EVENT_NOTIFY>(), notifyType,
                            &CPacket_MISSION_EVENT_NOTIFY::m_seventType) > 0;
}

// Fellows are rewards of later missions, so the story must be won without them.
struct Mission {
  const char* key;
  int level;
  bool needsFellows = false;
};
// A new mission needs a row here with the level it is to be won at, or NoneGoesUnplayed fails. A
// key listed twice fails there too.
constexpr Mission MISSIONS[] = {{"bridge_at_dusk", 1}, {"first_flames", 1}, {"forest_01", 2}, {"bog_01", 4},
                                {"mill_01", 6},        {"dragon_01", 8},    {"wolf_moon", 5}, {"old_thirst", 12, true},
                                {"forest_02", 3},      {"forest_03", 4},    {"forest_04", 5}, {"forest_05", 9},
                                {"night_watch", 3},    {"long_drought", 8}};
// GoogleTest finds this overload by its signature and names the mission in a failure instead of
// dumping the bytes of the struct.
void PrintTo(const Mission& mission, std::ostream* out) { *out << mission.key; }

using SampleMission = testing::TestWithParam<Mission>;

TEST_P(SampleMission, IsWonAtItsLevelByEachClassAndWithFellows) {
  const Mission& mission = GetParam();
  // Runs one round more than there are heroes. Seeds 0 to 2 take each class in turn, and seed 3
  // wraps round to the swordsman, this time with fellows. A mission that needs fellows has them in
  // all four rounds.
  for (unsigned seed = 0; seed <= std::size(HEROES); ++seed) {
    const Hero& hero = HEROES[seed % std::size(HEROES)];
    const bool hasFellows = mission.needsFellows || seed == std::size(HEROES);
    SCOPED_TRACE(testing::Message() << hero.classKey << (hasFellows ? " with fellows" : ""));
    BattleStage stage(seed);
    stage.begin(mission.key, partyOf(hero, mission.level, hasFellows));
    stage.addFighter();
    // The limit makes a fight that never ends fail the test rather than hang it.
    EXPECT_EQ(stage.playOut(180'000), MissionStateType::Success);
  }
}

INSTANTIATE_TEST_SUITE_P(All, SampleMission, testing::ValuesIn(MISSIONS));

TEST(SampleMissions, NoneGoesUnplayed) {
  // No call is made on the stage, but the names and tables are read while it exists.
  const BattleStage stage;
  MissionCID::names().forEach([](std::string_view key, int cid) {
    const kv_MissionExInfoType* const row = kv_DataFactory::MissionEx().Get(cid);
    // Names without a row, and missions whose zone is of another type, are not meant to be played
    // here. The row is tested first because the zone is looked up through it.
    if (!row || kv_DataFactory::ZoneEx().Get(row->m_cidZone)->m_eType != ZoneType::Mission) return;
    EXPECT_EQ(std::ranges::count(MISSIONS, key, &Mission::key), 1) << key;
  });
}

TEST(SampleMissions, EveryPlayerHasADragonWhateverTheWeapon) {
  BattleStage stage;
  for (const char* const classKey : {"swordsman", "ruffian", "witch", "pikewoman"})
    for (const std::string_view weapon : {"", "notched_sword", "brook_sword"}) {
      vs_Party party = stage.party(1, {}, classKey);
      // The empty name stands for a party left as it was built, so each of the four classes is
      // tried in three ways.
      if (!weapon.empty()) stage.arm(party, weapon);
      ASSERT_TRUE(stage.create("forest_01", party));
      EXPECT_NE(stage.player().GetDragonCid(), 0) << classKey << ' ' << weapon;
    }
}

TEST(SampleMissions, WhoStaysIdleLosesByDeathByTheGateOrByTime) {
  const std::tuple<const char*, int, int> cases[] = {{"bridge_at_dusk", 1, MissionNotifyType::PC_Dead},
                                                     {"mill_01", 6, MissionNotifyType::TargetDead},
                                                     {"bog_01", 4, MissionNotifyType::TimeOver}};
  for (const auto& [key, level, cause] : cases) {
    SCOPED_TRACE(key);
    BattleStage stage;
    // No fighter is added, so nobody gives orders for the player, and there are no fellows to win
    // the fight in its place.
    stage.begin(key, partyOf(HEROES[2], level, false));
    // At most 3200 × 100 ms = 320 seconds of play, which has to outlast the time limit of the
    // mission that ends by TimeOver.
    for (int steps = 0; steps < 3200 && stage.view.state == MissionStateType::Start; ++steps) stage.step(100);
    EXPECT_EQ(stage.view.state, MissionStateType::Fail);
    EXPECT_TRUE(heardOf(stage, cause));
    // Only the first case kills the player. In the other two the mission is lost although it still
    // stands.
    EXPECT_EQ(stage.player().IsAlive(), cause != MissionNotifyType::PC_Dead);
  }
}

TEST(SampleMissions, APartyThatFleesThroughAPortalInMidFightFightsOn) {
  BattleStage stage;
  stage.begin("forest_01", partyOf(HEROES[2], 2, true));
  stage.addFighter();
  for (int flights = 1; flights <= 8; ++flights) {
    // Without this the wait below would end at once on a skill notice from an earlier flight.
    stage.forget();
    stage.runUntil([&] { return !stage.heard<CPacket_SKILL_BEGIN_NOTIFY>().empty(); }, 3000);
    // The delay grows from 50 to 400 ms, so that each flight cuts into the skill at a different
    // moment.
    stage.run(flights * 50);
    // The first number alternates between 1 and 0, beginning with 1.
    stage.send(CPacket_MISSION_PORTAL_EX_REQ{flights % 2, 0});
    stage.run(800);
  }
  EXPECT_EQ(stage.playOut(), MissionStateType::Success);
}

TEST(SampleMissions, TheSameSeedGivesTheSameNotices) {
  const auto play = [](unsigned seed) {
    BattleStage stage(seed);
    vs_Party party = partyOf(HEROES[0], 2, true);
    party.login.m_StatusInfo.m_sMaxLimitPoint = 60;
    stage.begin("forest_01", party);
    stage.addFighter();
    EXPECT_EQ(stage.playOut(), MissionStateType::Success);
    // Equal bytes say little about a dull run, so this makes sure that portals, the dragon form,
    // linked skills and items all took part.
    for (const std::size_t count :
         {stage.heard<CPacket_MISSION_PORTAL_EX_RES>().size(), stage.heard<CPacket_DRAGON_FORM_NOTIFY>().size(),
          stage.heard<CPacket_SKILL_CONNECT_NOTIFY>().size(), stage.heard<CPacket_INSTANCE_ITEM_RES>().size()})
      EXPECT_GT(count, 0u) << "the run should have a bit of everything";
    return stage.bytes();
  };
  const std::string first = play(5);
  // Compared inside EXPECT_TRUE because EXPECT_EQ would print both recordings in full when it
  // fails. The run with seed 6 comes between the two with seed 5, so anything it left behind would
  // show in the last line.
  EXPECT_TRUE(play(6) != first);
  EXPECT_TRUE(play(5) == first);
}

}  // namespace

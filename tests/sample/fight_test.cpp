/*
 * Plays whole fights with two clients against the server, on a clock that moves by one frame at
 * each server turn. The fixture begins a mission, loads it for both and then turns the loop until
 * a condition holds, so minutes of fighting pass without real waiting. Tests look at the fight
 * from two sides: what each client has been told, through view and heard, and the server's own
 * state, through vs_VirtualServer. When a fight ends, its callback stores the outcome in result.
 */
#include "server/game/missions/fight.h"

#include <fmt/format.h>

#include <sstream>

#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/enums/world_types.h"
#include "data/tables/characters/class_tables.h"
#include "data/tables/combat/state_effect_tables.h"
#include "data/tables/world/mission_tables.h"
#include "data/tables/world/zone_tables.h"
#include "protocol/messages/dragon_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/skill_messages.h"
#include "support/changed_row.h"
#include "support/fights/fight_peer.h"
#include "support/sample_missions.h"
#include "vserver/actors/user.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/virtual_server.h"

namespace {

struct ServedFight : testing::Test {
  // Ties time to the server's turns: whoever lets the server turn also moves the clock by 16 ms.
  ServedFight() {
    server.onTurn = [this] { clock.advance(FRAME_MS); };
  }
  // The virtual server is one shared instance, so a fight left in it would reach into the next
  // test.
  ~ServedFight() override { vs_VirtualServer::reset(); }

  // Returns once both clients see more than two actors, that is, more than the players themselves.
  // Both must load, as the fight otherwise waits for the missing one.
  void begin(std::string_view name) {
    const MissionCID mission = missionNamed(name);
    server->fight->begin({mission, {"ann", "bob"}, [this](bool won) { result = won; }});
    for (FightPeer* const peer : {&ann, &bob}) peer->load(mission);
    ASSERT_TRUE(playUntil([&] { return ann.view.actors.size() > 2 && bob.view.actors.size() > 2; }));
  }
  // One round is a server turn, then both clients hear what came of it, then they act on what they
  // heard. The limit is game time: 300'000 ms are 18'750 rounds. The condition is asked again
  // after the loop, so one that holds after the last round still counts; it must therefore bear
  // being called once more after it was true.
  bool playUntil(const std::function<bool()>& condition, int limitMs = 300'000) {
    for (; limitMs > 0 && !condition(); limitMs -= FRAME_MS) {
      server.turn();
      for (FightPeer* const peer : {&ann, &bob}) peer->hear();
      if (!arePassive) ann.act(), bob.act();
    }
    return condition();
  }
  // Time passes, and nobody acts.
  void wait(int ms) {
    // Nothing here stops the clients from acting; tests set arePassive before they call this.
    const std::int64_t end = platform::nowMs() + ms;
    playUntil([&] { return platform::nowMs() >= end; });
  }
  void kill(std::uint32_t user) {
    // By the notices: a portal may let the fallen stand up in the same frame.
    const auto deathsSeenBy = [&](const FightPeer& peer) {
      return std::ranges::count(peer.heard<CPacket_DIE_NOTIFY>(), user, &CPacket_DIE_NOTIFY::m_UserUID);
    };
    // Counted before the blow, because the same user may have fallen earlier and those notices are
    // still kept.
    const auto byAnn = deathsSeenBy(ann), byBob = deathsSeenBy(bob);
    vs_VirtualServer::INST().findUser(user)->OnDie(0, 0, true, true);
    ASSERT_TRUE(playUntil([&] { return deathsSeenBy(ann) > byAnn && deathsSeenBy(bob) > byBob; }));
  }

  static constexpr int FRAME_MS = 16;
  // Declared ahead of the server and the clients, so that it is there when they are built and
  // outlasts them.
  platform::TestClock clock;
  SampleServer server;
  FightPeer ann{server, "ann"}, bob{server, "bob"};
  // Keeps both clients from acting in playUntil, while the server and its clock go on.
  bool arePassive = false;
  // Empty while the fight lasts, then whether it was won.
  std::optional<bool> result;
};

// Who lives with how many hit points.
std::string standingOf(const BattleView& view) {
  // As text, two views can be compared at once, and a mismatch prints both in full.
  std::string text;
  for (const auto& [uid, actor] : view.actors)
    text += fmt::format("{:x} {} {}/{}, ", uid, actor.isDead ? "dead" : "alive", actor.hp, actor.maxHp);
  return text;
}

bool hasSeenBlowOf(const FightPeer& witness, const FightPeer& striker) {
  // A blow is recognised by the change of hit points it causes, with the striker named as the
  // reason.
  return std::ranges::any_of(witness.heard<CPacket_UPDATE_STATUS>(), [&](const CPacket_UPDATE_STATUS& change) {
    return change.m_ReasonerUID == striker.uid() && change.m_usType == UpdateStatusType::HP && change.m_nParam3 > 0;
  });
}

TEST_F(ServedFight, TwoWinTogetherAndSeeTheSame) {
  begin("bridge_at_dusk");
  EXPECT_TRUE(playUntil([&] { return standingOf(ann.view) == standingOf(bob.view); }));
  ASSERT_TRUE(playUntil([&] { return result.has_value(); }));
  // The result is set on the server while the last notices may still be on their way, so they are
  // delivered before the views are compared.
  server.settle();
  ann.hear(), bob.hear();
  EXPECT_EQ(result, true);
  EXPECT_EQ(ann.view.state, MissionStateType::Success);
  EXPECT_EQ(standingOf(ann.view), standingOf(bob.view));
}

TEST_F(ServedFight, AllGoThroughAPortalAndTheFallenStandUp) {
  begin("night_watch");
  ASSERT_TRUE(playUntil([&] { return !ann.view.clearSectors.empty(); }));
  // He falls when the sector is already clear, so it is the portal that has to raise him.
  kill(bob.uid());
  ASSERT_TRUE(playUntil([&] { return ann.view.sector == 1 && bob.view.sector == 1 && ann.view.actors.size() > 2; }));
  for (const FightPeer* const peer : {&ann, &bob}) EXPECT_GT(peer->view.find(bob.uid())->hp, 0);
  for (const auto& [striker, witness] : {std::pair(&bob, &ann), std::pair(&ann, &bob)}) {
    // Forgets the blows struck before the portal; those behind it are what is checked.
    witness->all.clear();
    witness->fighter().fights = false;  // or there might be no monster left for the other
    EXPECT_TRUE(playUntil([&] { return hasSeenBlowOf(*witness, *striker); }));
    witness->fighter().fights = true;
  }
  ASSERT_TRUE(playUntil([&] { return result.has_value(); }));
  EXPECT_EQ(result, true);
}

// One that gives hit points lasts three seconds, and is renewed by the fight.
TEST_F(ServedFight, AurasOutlastTheWaitForWhoeverLoads) {
  const ChangedRow singer(kv_DataFactory::Class().Get(server.account("ann").m_User.m_UserBasicInfo.m_nClass));
  const ChangedRow song(kv_DataFactory::StateEffectGroup().Get(StateEffectGroupCID::names().value("courage")));
  // The rows are changed before begin, so that the fight starts with the song already in them.
  singer->m_vecClass_Passive_Skill_Info = {{SkillCID::names().value("marching_song")}};
  song->m_vecParam_Type = {{SkillFunctionType::MAXHP_A_CONSTANT}};
  begin("night_watch");
  arePassive = true;
  wait(1000);
  const auto hitPoints = [&] {
    return vs_VirtualServer::INST().findUser(ann.uid())->Stats().GetInt(kv_EStatsBasic::HP);
  };
  const int before = hitPoints();
  auto& portals = vs_VirtualServer::INST().MissionStage()->portals();
  // Makes the fight wait as if ann were loading. Six seconds are twice what the aura lasts, so it
  // would have run out if the wait did not spare it.
  portals.waitFor(ann.uid());
  wait(6000);
  portals.forget(ann.uid());
  // About a dozen frames in which the fight runs again and an expired aura would be removed.
  wait(200);
  EXPECT_GT(hitPoints(), before / 2);  // a monster may have struck
}

TEST_F(ServedFight, TheFallenAreHelpedUpUnlessTheirHelperFalls) {
  begin("night_watch");
  arePassive = true;
  // Joins the status digits in the order of arrival, so that a whole sequence can be checked as
  // one string.
  const auto statuses = [](const FightPeer& peer) {
    std::string text;
    for (const auto& notice : peer.heard<CPacket_RESURRECTION_CAST_NOTIFY>()) text += std::to_string(notice.m_sStatus);
    return text;
  };
  // Nobody has to help a player who still stands, so the sign is refused.
  EXPECT_NE(bob.ask<CPacket_RESURRECTION_SIGN_RES>(CPacket_RESURRECTION_SIGN_REQ{}).m_sErrorCode, 0);
  kill(bob.uid());
  bob.send(CPacket_RESURRECTION_SIGN_REQ{});
  ASSERT_TRUE(playUntil([&] { return !ann.heard<CPacket_RESURRECTION_SIGN_NOTIFY>().empty(); }));

  ann.send(CPacket_RESURRECTION_CAST_REQ{bob.uid()});
  wait(2000);
  // After two seconds the help has begun but not ended. The 4 that follows comes from the fall of
  // the helper.
  EXPECT_EQ(statuses(bob), "2");
  kill(ann.uid());
  EXPECT_EQ(statuses(bob), "24");
}

TEST_F(ServedFight, APartnerChangesPlacesWithItsPlayer) {
  // Set before the fight begins, as the partner is announced at its start.
  server.account("ann").m_unPartnerUID = server.account("ann").m_vecFellow.at(0).m_FellowUID;
  begin("night_watch");
  arePassive = true;
  const auto partners = bob.heard<CPacket_PARTNER_NOTIFY>();
  // One notice for each player, ann's first. Bob has no partner, which shows as uid 0.
  ASSERT_EQ(partners.size(), 2u);
  EXPECT_EQ(partners[1].m_PartnerData.m_PartnerUID, 0u);
  const std::uint32_t partner = partners[0].m_PartnerData.m_PartnerUID;
  EXPECT_GT(partners[0].m_PartnerData.m_PartnerBasicInfo.m_nHp, 0);
  // Tells whether the server lets ann move this actor. It forgets all she has heard, so that the
  // first answer found belongs to this request; tests that call it lose her earlier messages.
  const auto orders = [&](std::uint32_t actor) {
    ann.all.clear();
    ann.send(CPacket_MOVE_REQ{.m_UserUID = actor, .m_vCurPos = {1, 1}, .m_vDestPos = {1, 1}});
    playUntil([&] { return !ann.heard<CPacket_MOVE_RES>().empty(); });
    return ann.heard<CPacket_MOVE_RES>().at(0).m_sErrorCode == 0;
  };
  EXPECT_FALSE(orders(partner));

  // Empties the log after all pending messages are through, so that it holds just the exchange
  // that follows.
  server.settle(), bob.hear(), server.log();
  ann.send(CPacket_SWITCH_PARTNER_SHOW_REQ{partner});
  ASSERT_TRUE(playUntil([&] { return !ann.heard<CPacket_SWITCH_PARTNER_SHOW_RES>().empty(); }));
  std::string order;
  std::istringstream log(server.log());
  // Other messages of the running fight fall in between, so only those about the change and the
  // skills are compared.
  for (std::string name; log >> name;)
    if (name.starts_with("SWITCH") || name.starts_with("SKILL_STATUS")) order += name + ' ';
  EXPECT_EQ(order,
            "SWITCH_PARTNER_SHOW_REQ SWITCH_PARTNER_HIDE_NOTIFY SWITCH_PARTNER_SHOW_NOTIFY SWITCH_PARTNER_SHOW_NOTIFY "
            "SKILL_STATUS_NOTIFY SKILL_STATUS_NOTIFY SKILL_STATUS_NOTIFY SKILL_STATUS_NOTIFY SWITCH_PARTNER_SHOW_RES ");
  // Control goes with the place: ann now moves the partner and no longer herself.
  EXPECT_TRUE(orders(partner));
  EXPECT_FALSE(orders(ann.uid()));
  bob.send(CPacket_SWITCH_PARTNER_SHOW_REQ{ann.uid()});  // which is not for him to say
  ann.send(CPacket_SWITCH_PARTNER_SHOW_REQ{ann.uid()});  // too early
  // Ann's accepted answer from before is not found here, because orders has cleared her messages
  // since.
  for (FightPeer* const peer : {&ann, &bob}) {
    ASSERT_TRUE(playUntil([&] { return !peer->heard<CPacket_SWITCH_PARTNER_SHOW_RES>().empty(); }));
    EXPECT_NE(peer->heard<CPacket_SWITCH_PARTNER_SHOW_RES>().at(0).m_sErrorCode, 0);
  }

  // Asks again in each round until the server no longer finds it too early. The second argument
  // merely names the type of the answer. isDone is kept because playUntil calls its condition
  // again at the end, which would otherwise send the request once more.
  const auto changeWhenReady = [&]<class Answer>(kv_MessageView request, const Answer&) {
    bool isDone = false;
    return playUntil([&] { return isDone || (isDone = ann.ask<Answer>(request).m_sErrorCode == 0); });
  };
  ASSERT_TRUE(changeWhenReady(CPacket_SWITCH_PARTNER_HIDE_REQ{partner}, CPacket_SWITCH_PARTNER_HIDE_RES{}));
  EXPECT_TRUE(orders(ann.uid()));
  ASSERT_TRUE(changeWhenReady(CPacket_SWITCH_PARTNER_SHOW_REQ{partner}, CPacket_SWITCH_PARTNER_SHOW_RES{}));

  // Clears the notices of the changes above, so that the next one seen comes from the partner's
  // death.
  server.settle(), ann.hear(), ann.all.clear();
  vs_VirtualServer::INST().findUser(partner)->OnDie(0, 0, true, true);
  ASSERT_TRUE(playUntil([&] { return !ann.heard<CPacket_SWITCH_PARTNER_SHOW_NOTIFY>().empty(); }));
  EXPECT_EQ(ann.heard<CPacket_SWITCH_PARTNER_HIDE_NOTIFY>().at(0).m_ActorUID, partner);
  EXPECT_TRUE(orders(ann.uid())) << "she is back";
}

TEST_F(ServedFight, AFallenPartnerIsWellAgainBehindThePortal) {
  server.account("ann").m_unPartnerUID = server.account("ann").m_vecFellow.at(0).m_FellowUID;
  begin("night_watch");
  const std::uint32_t partner = ann.heard<CPacket_PARTNER_NOTIFY>().at(0).m_PartnerData.m_PartnerUID;
  // Judged by what bob is shown, and by the latest notice, since the two take turns.
  const auto comes = [&](std::uint32_t actor) {
    return playUntil([&] {
      const auto shown = bob.heard<CPacket_SWITCH_PARTNER_SHOW_NOTIFY>();
      return !shown.empty() && shown.back().m_ActorUID == actor;
    });
  };
  ann.send(CPacket_SWITCH_PARTNER_SHOW_REQ{partner});
  ASSERT_TRUE(comes(partner));
  vs_VirtualServer::INST().findUser(partner)->OnDie(0, 0, true, true);
  ASSERT_TRUE(comes(ann.uid()));

  // The notice from the start of the fight would otherwise meet the next condition and be taken
  // for the new one.
  bob.all.clear();
  ASSERT_TRUE(playUntil([&] { return bob.view.sector == 1 && !bob.heard<CPacket_PARTNER_NOTIFY>().empty(); }));
  EXPECT_GT(bob.heard<CPacket_PARTNER_NOTIFY>().at(0).m_PartnerData.m_PartnerBasicInfo.m_nHp, 0);
  ann.send(CPacket_SWITCH_PARTNER_SHOW_REQ{partner});
  EXPECT_TRUE(comes(partner));
}

TEST_F(ServedFight, KillsLightTheRunesOfADragonThatHurtsAllMonsters) {
  begin("night_watch");
  // No rune is lit yet, so the first call is refused. The same request is made again after enough
  // kills.
  ann.send(CPacket_SUMMON_DRAGON_REQ{1});
  ASSERT_TRUE(playUntil([&] { return !ann.heard<CPacket_SUMMON_DRAGON_RES>().empty(); }));
  EXPECT_NE(ann.heard<CPacket_SUMMON_DRAGON_RES>().at(0).m_sErrorCode, 0);
  ASSERT_TRUE(playUntil([&] {
    const auto runes = ann.heard<CPacket_SUMMON_DRAGON_INFO_NOTIFY>();
    return !runes.empty() && runes.back().m_sRuneC == 2;
  }));
  ann.send(CPacket_SUMMON_DRAGON_REQ{1});
  ASSERT_TRUE(playUntil([&] { return !bob.heard<CPacket_SUMMON_DRAGON_NOTIFY>().empty(); }));
  // From here nobody strikes, so that monsters do not lose their hit points to the players.
  arePassive = true;
  wait(3000);
  // Leaves just the answers and rune notices that come from here on, which the counts below rely
  // on.
  bob.all.clear();
  for (const int status : {1, 2}) bob.send(CPacket_SUMMON_DRAGON_REQ{status});  // too late: it comes by ann's call
  ASSERT_TRUE(playUntil([&] { return bob.heard<CPacket_SUMMON_DRAGON_RES>().size() == 2; }));
  for (const auto& answer : bob.heard<CPacket_SUMMON_DRAGON_RES>()) EXPECT_EQ(answer.m_sErrorCode, 0);
  ann.send(CPacket_SUMMON_DRAGON_REQ{2});
  ASSERT_TRUE(playUntil([&] { return !bob.heard<CPacket_SUMMON_DRAGON_INFO_NOTIFY>().empty(); }));
  // The call has used up the rune.
  EXPECT_EQ(bob.heard<CPacket_SUMMON_DRAGON_INFO_NOTIFY>().back().m_sRuneA, 0);
  // At most half is left, rounded up: of 101 hit points, 51 may remain.
  for (const auto& [uid, actor] : bob.view.actors)
    if (actor.type == EntityType::MONSTER) EXPECT_LE(actor.hp, (actor.maxHp + 1) / 2);
}

TEST_F(ServedFight, WhoeverStaysFinishesAlone) {
  begin("bridge_at_dusk");
  bob.send(CPacket_GOTO_HOMETOWN_REQ{});
  ASSERT_TRUE(playUntil([&] { return !ann.view.find(bob.uid()); }));
  ASSERT_TRUE(playUntil([&] { return result.has_value(); }));
  EXPECT_EQ(result, true);

  // Otherwise the victory just won would still stand here when the second fight is judged.
  result.reset();
  // Not by begin, which would load the mission for bob too.
  server->fight->begin({missionNamed("night_watch"), {"ann", "bob"}, [this](bool won) { result = won; }});
  ann.load(missionNamed("night_watch"));
  arePassive = true;
  // The fight waits for a missing player for more than 19 seconds and, as the check after two more
  // shows, not beyond 21.
  wait(19'000);
  EXPECT_LE(ann.view.actors.size(), 1u) << "only herself";
  wait(2000);
  EXPECT_GT(ann.view.actors.size(), 2u) << "it starts without him";
  // With no player left the fight ends, and it counts as lost.
  server->dropAll();
  server.settle();
  EXPECT_EQ(result, false);
}

TEST_F(ServedFight, WhoeverLoadsLateHearsWhoFights) {
  server.account("ann").m_unPartnerUID = server.account("ann").m_vecFellow.at(0).m_FellowUID;
  const MissionCID mission = missionNamed("night_watch");
  // The zone tells where the portals of the first sector lead, which ann needs below for her
  // request.
  const auto& zone = *kv_DataFactory::ZoneEx().Get(kv_DataFactory::MissionEx().Get(mission)->m_cidZone);
  server->fight->begin({mission, {"ann", "bob"}, [this](bool won) { result = won; }});
  ann.load(mission);
  arePassive = true;
  // Both are passive, so ann is made to act inside the condition, after it was found false and
  // once there is someone to fight. The comma discards her action and yields false, so that play
  // goes on.
  const auto annPlaysUntil = [&](const std::function<bool()>& condition) {
    return playUntil([&] { return condition() || (ann.view.actors.size() > 2 && (ann.act(), false)); });
  };
  ASSERT_TRUE(annPlaysUntil([&] { return !ann.view.clearSectors.empty(); }));
  const std::uint32_t partner = ann.heard<CPacket_PARTNER_NOTIFY>().at(0).m_PartnerData.m_PartnerUID;
  // Done before bob is there, so he cannot have heard this change when it happened.
  ann.send(CPacket_SWITCH_PARTNER_SHOW_REQ{partner});
  ASSERT_TRUE(playUntil([&] { return !ann.heard<CPacket_SWITCH_PARTNER_SHOW_NOTIFY>().empty(); }));
  for (const auto& link : zone.m_vecZoneSector[0].m_vecPortalLinker)
    if (link.m_nTarget_SectorIndex == 1)
      ann.send(CPacket_MISSION_PORTAL_PREPARE_REQ{true, 1, link.m_nTarget_DestinationIndex});
  ASSERT_TRUE(annPlaysUntil([&] { return ann.view.sector == 1; }));

  // Ann is already in sector 1, so bob has to be brought there and told what went before: who
  // stands in for ann, and the state of the runes.
  bob.load(mission);
  ASSERT_TRUE(playUntil([&] { return bob.view.sector == 1; }));
  bob.send(CPacket_MISSION_PORTAL_PREPARE_REQ{.m_bbOnStayed = false});
  ASSERT_TRUE(playUntil([&] { return !bob.heard<CPacket_SWITCH_PARTNER_SHOW_NOTIFY>().empty(); }));
  EXPECT_EQ(bob.heard<CPacket_SWITCH_PARTNER_SHOW_NOTIFY>().back().m_ActorUID, partner);
  EXPECT_FALSE(bob.heard<CPacket_SUMMON_DRAGON_INFO_NOTIFY>().empty());
}

TEST_F(ServedFight, WhoeverStillLoadsHearsOfItsEnd) {
  const MissionCID mission = missionNamed("night_watch");
  server->fight->begin({mission, {"ann", "bob"}, [this](bool won) { result = won; }});
  arePassive = true;
  ann.load(mission);
  // Ann's own start request must be through first, or it would be the one ignored by the next
  // line.
  server.settle();
  // Swallows bob's request, so that for the server he is still loading when the fight begins and
  // ends.
  server.next<CPacket_MISSION_START_REQ>().ignore();
  bob.load(mission);
  ASSERT_TRUE(playUntil([&] { return ann.view.actors.size() > 2; }));
  vs_VirtualServer::INST().ForceClearMission();
  ASSERT_TRUE(playUntil([&] { return result.has_value(); }));
  // One second is enough for the notice to arrive; the usual limit would hide a long delay.
  EXPECT_TRUE(playUntil([&] { return bob.view.state == MissionStateType::Success; }, 1000));
}

TEST_F(ServedFight, WhoeverFallsIsNoDragonAnyMore) {
  begin("night_watch");
  arePassive = true;
  vs_User& user = *vs_VirtualServer::INST().findUser(bob.uid());
  // Fills the gauge to its maximum directly, instead of fighting for it.
  user.Stats().Set(kv_EStatsUser::LIMIT_POINT, user.Stats().GetInt(kv_EStatsUser::MAX_LIMIT_POINT));
  bob.send(CPacket_DRAGON_FORM_REQ{});
  // The change takes some time, so the state is awaited before he is made to fall as a dragon.
  ASSERT_TRUE(playUntil([&] { return user.isDragon(); }, 20'000));
  kill(bob.uid());
  EXPECT_FALSE(user.isDragon()) << "or no item would fill his gauge";
}

}  // namespace

#include "server/game/fight.h"

#include <fmt/format.h>

#include "data/enums/character_types.h"
#include "data/enums/world_types.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/fight_peer.h"
#include "vserver/virtual_server.h"

namespace {

MissionCID missionNamed(std::string_view name) { return MissionCID::names().value(name); }

struct ServedFight : testing::Test {
  ServedFight() {
    server.onTurn = [this] { clock.advance(FRAME_MS); };
  }
  ~ServedFight() override { vs_VirtualServer::reset(); }

  void begin(std::string_view name) {
    const MissionCID mission = missionNamed(name);
    server->fight->begin({mission, {"ann", "bob"}, [this](bool won) { result = won; }});
    for (FightPeer* const peer : {&ann, &bob}) peer->load(mission);
  }
  bool playUntil(const std::function<bool()>& condition, int limitMs = 300'000) {
    for (; limitMs > 0 && !condition(); limitMs -= FRAME_MS) {
      server.turn();
      for (FightPeer* const peer : {&ann, &bob}) peer->hear(), peer->act();
    }
    return condition();
  }

  static constexpr int FRAME_MS = 16;
  platform::TestClock clock;
  SampleServer server;
  FightPeer ann{server, "ann"}, bob{server, "bob"};
  std::optional<bool> result;
};

// Who lives with how many hit points.
std::string standingOf(const BattleView& view) {
  std::string text;
  for (const auto& [uid, actor] : view.actors)
    text += fmt::format("{:x} {} {}/{}, ", uid, actor.isDead ? "dead" : "alive", actor.hp, actor.maxHp);
  return text;
}

bool hasSeenBlowOf(const FightPeer& witness, const FightPeer& striker) {
  return std::ranges::any_of(witness.heard<CPacket_UPDATE_STATUS>(), [&](const CPacket_UPDATE_STATUS& change) {
    return change.m_ReasonerUID == striker.uid() && change.m_usType == UpdateStatusType::HP && change.m_nParam3 > 0;
  });
}

TEST_F(ServedFight, TwoWinTogetherAndSeeTheSame) {
  begin("bridge_at_dusk");
  ASSERT_TRUE(playUntil([&] { return ann.view.actors.size() > 2; }));
  EXPECT_EQ(standingOf(ann.view), standingOf(bob.view));
  ASSERT_TRUE(playUntil([&] { return result.has_value(); }));
  server.settle();
  ann.hear(), bob.hear();
  EXPECT_EQ(result, true);
  EXPECT_EQ(ann.view.state, MissionStateType::Success);
  EXPECT_EQ(standingOf(ann.view), standingOf(bob.view));
  EXPECT_TRUE(hasSeenBlowOf(ann, bob) && hasSeenBlowOf(bob, ann));
}

TEST_F(ServedFight, AllGoThroughAPortal) {
  begin("night_watch");
  ASSERT_TRUE(playUntil([&] { return ann.view.sector == 1 && bob.view.sector == 1 && ann.view.actors.size() > 2; }));
  ASSERT_TRUE(playUntil([&] { return result.has_value(); }));
  EXPECT_EQ(result, true);
}

}  // namespace

/*
 * Sends veterans into the shared city and checks where they stand, what they show of their gear
 * and where a walk ends. Positions are read from the notices each player gets of the others, after
 * the server has settled.
 */
#include "server/game/metropolis.h"

#include "protocol/messages/entity_messages.h"
#include "protocol/messages/mission_messages.h"
#include "support/peer.h"

namespace {

// Where the others stand, by the latest news of each.
std::map<std::uint32_t, kv_Point> othersSeenBy(Peer& peer) {
  std::map<std::uint32_t, kv_Point> spots;
  // Goes through the notices in order, so a later one overwrites the spot of an earlier one. It
  // empties the peer's queue, so a second call would see only newer news.
  for (const kv_NetPacket& message : peer.takeAll())
    if (const auto* const notice = message.as<CPacket_USER_NOTIFY>())
      spots[notice->m_UserData.m_ActorBasicInfo.m_uid] = notice->m_UserData.m_ActorBasicInfo.m_vPos;
  return spots;
}

TEST(ServedMetropolis, NobodyArrivesOnTheSpotOfAnother) {
  SampleServer server;
  Peer ann(server, "ann", "veteran"), bob(server, "bob", "veteran"), cid(server, "cid", "veteran");
  kv_Point arrival;
  for (Peer* peer : {&ann, &bob, &cid}) {
    peer->ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
    // The answer of the last peer is kept and stands for the own spot of each one below.
    arrival = peer->ask<CPacket_MISSION_PORTAL_EX_RES>(CPacket_MISSION_PORTAL_EX_REQ{.m_sZoneSectorIdx = 1}).m_vDestPos;
  }
  server.settle();
  for (Peer* peer : {&ann, &bob, &cid}) {
    std::vector<kv_Point> spots{arrival};  // the peer's own
    for (const auto& [uid, spot] : othersSeenBy(*peer)) {
      // Apart from the own spot and from the others seen before, yet still near the arrival.
      for (const kv_Point& taken : spots) EXPECT_GT(std::hypot(spot.x - taken.x, spot.y - taken.y), 40);
      EXPECT_LT(std::hypot(spot.x - arrival.x, spot.y - arrival.y), 300);
      spots.push_back(spot);
    }
    // The own spot and two others, so nobody was left unseen.
    EXPECT_EQ(spots.size(), 3);
  }
}

TEST(ServedMetropolis, AWeaponThatIsOfNoUseToTheClassShowsToNobody) {
  SampleServer server;
  const Peer ann(server, "ann", "veteran");
  const auto shown = [&] { return portraitOf(*server->sessionOf("ann")).m_EquipItemListVec.size(); };
  const std::size_t before = shown();
  // The weapon stays in the gear but does not suit class 0, so one item fewer is shown.
  server.account("ann").m_User.m_UserBasicInfo.m_nClass = 0;
  EXPECT_EQ(shown(), before - 1);
}

TEST(ServedMetropolis, WhoeverTapsAHouseStopsBeforeIt) {
  SampleServer server;
  Peer ann(server, "ann", "veteran");
  ann.ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  // The walk starts at (270, 620). The answer holds the end the server allows, which may lie short
  // of the wish.
  const auto endOf = [&](kv_Point to) {
    return ann.ask<CPacket_MOVE_RES>(CPacket_MOVE_REQ{.m_vCurPos = {270, 620}, .m_vDestPos = to}).m_vDestPos;
  };
  EXPECT_EQ(endOf({500, 600}), (kv_Point{500, 600}));
  // Straight down the way is blocked, so x stays at 270 and y ends before 780 instead of 900.
  EXPECT_EQ(endOf({270, 900}).x, 270);
  EXPECT_LT(endOf({270, 900}).y, 780);
}

}  // namespace

/*
 * Sends several peers through the waiting rooms of one sample server: strangers who are matched,
 * friends who are invited, and rooms that set out on a mission in turn. A peer keeps what it
 * receives until a test awaits that type, oldest first, so a notice that nobody reads is met by
 * the next await of its type. The second fixture adds the run itself, which lives in the
 * vs_VirtualServer singleton and is therefore shared by all rooms and must be reset between tests.
 */
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/room_messages.h"
#include "server/game/fellows/fellows.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_missions.h"
#include "vserver/mission/mission_stage.h"
#include "vserver/virtual_server.h"

namespace {

using Names = std::vector<std::string>;

// Three veterans and one mission for several players. The peers are members, so they have logged
// on before the constructor's body looks up their accounts; ann and bob get their first fellow as
// partner there.
struct ServedRooms : testing::Test {
  ServedRooms() {
    for (const char* const name : {"ann", "bob"})
      server.account(name).m_unPartnerUID = server.account(name).m_vecFellow.front().m_FellowUID;
  }

  std::uint32_t uid(const char* name) { return server.account(name).uid(); }
  int match(Peer& peer) { return match(peer, mission); }
  static int match(Peer& peer, MissionCID mission) {
    return peer.ask<CPacket_CREATE_MISSION_V3_RES>(CPacket_CREATE_MISSION_V3_REQ{mission}).m_sErrorCode;
  }
  // The same request as match, but with names in it, which makes it a call to friends instead of
  // strangers. From a member of a friends' room it invites into that room, whoever leads it.
  int invite(Peer& peer, const Names& names) {
    CPacket_CREATE_MISSION_V3_REQ request{mission};
    for (const std::string& name : names) request.m_GuestFriendNameVec.push_back({name});
    return peer.ask<CPacket_CREATE_MISSION_V3_RES>(request).m_sErrorCode;
  }
  // Takes the invitation, says yes and joins.
  int follow(Peer& peer) {
    const auto invitation = peer.await<CPacket_INVITE_GUEST_CONFIRM_REQ>();
    reply(peer, invitation, true);
    return join(peer, invitation);
  }
  // The guest gets no answer to this that a test could await; the host hears of it through
  // CPacket_HOST_RCV_INVITE_RESULT_RES.
  static void reply(Peer& peer, const CPacket_INVITE_GUEST_CONFIRM_REQ& invitation, bool accepts) {
    peer.send(CPacket_INVITE_GUEST_CONFIRM_RES{
        .m_Mission = invitation.m_Mission, .m_WaitingRoom = invitation.m_WaitingRoom, .m_bAccept = accepts});
  }
  // Takes the room from the invitation, so a test can keep an old invitation and try it after the
  // room has changed.
  static int join(Peer& peer, const CPacket_INVITE_GUEST_CONFIRM_REQ& invitation) {
    return peer
        .ask<CPacket_MISSION_JOIN_V3_RES>(
            CPacket_MISSION_JOIN_V3_REQ{.m_Mission = invitation.m_Mission, .m_WaitingRoom = invitation.m_WaitingRoom})
        .m_sErrorCode;
  }
  static void leave(Peer& peer) {
    EXPECT_EQ(peer.ask<CPacket_MISSION_WAITINGROOM_EXIT_RES>(CPacket_MISSION_WAITINGROOM_EXIT_REQ{}).m_sErrorCode, 0);
  }
  // The uids come in the order of the room, the newest member last. The list is empty for a peer
  // that is in no room.
  static std::vector<std::uint32_t> membersSeenBy(Peer& peer) {
    std::vector<std::uint32_t> uids;
    const auto answer = peer.ask<CPacket_MISSION_ROOM_MEMBER_LIST_RES>(CPacket_MISSION_ROOM_MEMBER_LIST_REQ{});
    for (const CUIDData& member : answer.m_MemberUIDListVec) uids.push_back(member.m_uid);
    return uids;
  }
  // Who enters by the oldest notice: "ann 1 of ann" is ann with the first number, in the room that she leads.
  std::string awaitEntry(Peer& peer) {
    const auto notice = peer.await<CPacket_WAITINGROOM_USER_ENTER_NOTIFY>();
    return notice.m_UserData.m_wstrUserName + " " + std::to_string(notice.m_sUserNumber) + " of " +
           nameOf(notice.m_HostUID);
  }
  // The host named is the one who leads after the departure: "ann leaves bob" means that bob has
  // taken over. When a waiting friends' room breaks up, the notice still names the leader who
  // left, as in "ann leaves ann".
  std::string awaitExit(Peer& peer) {
    const auto notice = peer.await<CPacket_WAITINGROOM_USER_EXIT_NOTIFY>();
    return nameOf(notice.m_UserUID) + " leaves " + nameOf(notice.m_HostUID);
  }
  std::string nameOf(std::uint32_t uid) {
    for (const Account& account : server->world().m_vecAccount)
      if (account.uid() == uid) return account.m_strName;
    return "nobody";
  }

  // Must stand before the peers: they are built on it and have to be destroyed before it.
  SampleServer server;
  Peer ann{server, "ann", "veteran"}, bob{server, "bob", "veteran"}, cid{server, "cid", "veteran"};
  const MissionCID mission = missionNamed("night_watch");
};

TEST_F(ServedRooms, StrangersAreMatchedUntilFourHaveMetAndTheNextMemberLeads) {
  server.log();
  EXPECT_EQ(match(ann), 0);
  EXPECT_EQ(server.log(),
            "CREATE_MISSION_V3_REQ CREATE_MISSION_V3_RES WAITINGROOM_USER_ENTER_NOTIFY SELECT_PARTNER_NOTIFY ");
  EXPECT_EQ(awaitEntry(ann), "ann 1 of ann");
  EXPECT_EQ(ann.await<CPacket_SELECT_PARTNER_NOTIFY>().m_sCmd, SELECT_PARTNER);
  EXPECT_EQ(match(bob), 0);
  EXPECT_EQ(awaitEntry(ann), "bob 2 of ann");
  // A newcomer hears first of those who are there already and then of himself, each with their
  // number.
  EXPECT_EQ(awaitEntry(bob), "ann 1 of ann");
  EXPECT_EQ(awaitEntry(bob), "bob 2 of ann");
  EXPECT_EQ(match(cid), 0);
  Peer dot(server, "dot", "veteran"), eve(server, "eve", "veteran");
  EXPECT_EQ(match(dot), 0);
  // Ann, bob, cid and dot fill the first room, so the fifth opens one of her own.
  EXPECT_EQ(match(eve), 0);
  EXPECT_EQ(awaitEntry(eve), "eve 1 of eve");

  leave(ann);
  EXPECT_EQ(awaitExit(bob), "ann leaves bob");
  // Both rooms have a free place now, and ann returns to the older one, at the end of its list:
  // she does not get her lead back.
  EXPECT_EQ(match(ann), 0);
  EXPECT_EQ(membersSeenBy(ann), (std::vector{uid("bob"), uid("cid"), uid("dot"), uid("ann")}));
  // A lost connection counts as leaving, with the same notice to those who stay.
  server->sessionOf("cid")->drop();
  EXPECT_EQ(awaitExit(bob), "cid leaves bob");
  EXPECT_EQ(membersSeenBy(eve), std::vector{uid("eve")});
}

TEST_F(ServedRooms, FriendsMeetByInvitationAndGoWithTheirLeader) {
  EXPECT_EQ(invite(ann, {"bob", "cid", "Osric"}), 0);
  EXPECT_EQ(awaitEntry(ann), "ann 1 of ann");
  // No peer plays Osric, yet the host gets a refusal in his name and is not left waiting for him.
  const auto absent = ann.await<CPacket_HOST_RCV_INVITE_RESULT_RES>();
  EXPECT_EQ(absent.m_wstrUserName, "Osric");
  EXPECT_FALSE(absent.m_bAccept);
  EXPECT_TRUE(absent.m_bOpen);

  const auto forCid = cid.await<CPacket_INVITE_GUEST_CONFIRM_REQ>();
  EXPECT_EQ(forCid.m_wstrHostName, "ann");
  EXPECT_EQ(forCid.m_BattlePartner, server.account("ann").m_vecFellow.front().m_FellowCID);
  reply(cid, forCid, false);
  EXPECT_FALSE(ann.await<CPacket_HOST_RCV_INVITE_RESULT_RES>().m_bAccept);
  // The room still exists, but a refusal uses up the invitation.
  EXPECT_EQ(join(cid, forCid), ROOM_GONE);

  EXPECT_EQ(follow(bob), 0);
  EXPECT_TRUE(ann.await<CPacket_HOST_RCV_INVITE_RESULT_RES>().m_bAccept);
  EXPECT_EQ(awaitEntry(ann), "bob 2 of ann");
  EXPECT_EQ(invite(bob, {"ann"}), 0);
  EXPECT_FALSE(bob.await<CPacket_HOST_RCV_INVITE_RESULT_RES>().m_bOpen) << "she is here already";
  EXPECT_EQ(match(cid), 0);
  EXPECT_EQ(awaitEntry(cid), "cid 1 of cid");  // not among friends

  // Bob invites, but the invitation names ann, who leads the room.
  EXPECT_EQ(invite(bob, {"cid"}), 0);
  const auto again = cid.await<CPacket_INVITE_GUEST_CONFIRM_REQ>();
  EXPECT_EQ(again.m_wstrHostName, "ann");
  // A friends' room that is still waiting ends with its leader: the open invitation lapses and bob
  // is in no room. Cid's failed attempt to join leaves her in the room that she had.
  leave(ann);
  EXPECT_EQ(awaitExit(bob), "ann leaves ann");
  EXPECT_EQ(join(cid, again), ROOM_GONE);
  EXPECT_TRUE(membersSeenBy(bob).empty());
  EXPECT_EQ(membersSeenBy(cid), std::vector{uid("cid")});
}

TEST_F(ServedRooms, AFriendRoomOpensToStrangersAtItsLeadersWish) {
  EXPECT_EQ(invite(ann, {"bob"}), 0);
  EXPECT_EQ(follow(bob), 0);
  // Bob does not lead, so his wish changes nothing. No answer comes for it, hence the settling
  // before cid asks for a match.
  bob.send(CPacket_MISSION_CHANGE_MATCHING_REQ{true});
  server.settle();
  EXPECT_EQ(match(cid), 0);
  EXPECT_EQ(membersSeenBy(cid), std::vector{uid("cid")});

  leave(cid);
  ann.send(CPacket_MISSION_CHANGE_MATCHING_REQ{true});
  // Waiting for bob's notice also makes sure that the room is open before cid asks again.
  EXPECT_TRUE(bob.await<CPacket_MISSION_CHANGE_MATCHING_NOTIFY>().m_bbAutoMatching);
  EXPECT_EQ(match(cid), 0);
  EXPECT_TRUE(cid.await<CPacket_MISSION_CHANGE_MATCHING_NOTIFY>().m_bbAutoMatching);
  // Once opened to strangers, the room outlives its leader and passes to the next member.
  leave(ann);
  EXPECT_EQ(awaitExit(cid), "ann leaves bob");
}

TEST_F(ServedRooms, AGuestWhoseConnectionIsLostDeclinesEverything) {
  EXPECT_EQ(invite(ann, {"cid"}), 0);
  EXPECT_EQ(invite(bob, {"cid"}), 0);
  server->sessionOf("cid")->drop();
  // Both invitations were still unanswered, and each host gets a refusal of its own.
  for (Peer* const host : {&ann, &bob}) {
    const auto result = host->await<CPacket_HOST_RCV_INVITE_RESULT_RES>();
    EXPECT_EQ(result.m_wstrUserName, "cid");
    EXPECT_FALSE(result.m_bAccept || result.m_bOpen);
  }
}

TEST_F(ServedRooms, MembersHearEachOtherWhereverTheyHaveComeFrom) {
  // Takes bob to another place than ann, so the chat can reach him only through the room they
  // share.
  bob.ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  ASSERT_EQ(invite(ann, {"bob"}), 0);
  ASSERT_EQ(follow(bob), 0);
  ann.send(CPacket_CHAT_MESSAGE_REQ{"Ready?"});
  EXPECT_EQ(bob.await<CPacket_CHAT_MESSAGE_RES>().m_wstrMessage, "Ready?");
}

TEST_F(ServedRooms, WhoeverMayNotPlayTheMissionStaysOutside) {
  server.account("cid").m_User.m_UserBasicInfo.m_sLevel = 1;
  EXPECT_EQ(match(cid), MISSION_CLOSED);
  EXPECT_EQ(invite(ann, {"cid"}), 0);
  // The yes and the joining are separate steps. Ann first hears the yes, and then a refusal when
  // the joining fails.
  EXPECT_EQ(follow(cid), MISSION_CLOSED);
  EXPECT_TRUE(ann.await<CPacket_HOST_RCV_INVITE_RESULT_RES>().m_bAccept);
  EXPECT_FALSE(ann.await<CPacket_HOST_RCV_INVITE_RESULT_RES>().m_bAccept);
  EXPECT_EQ(match(bob, missionNamed("forest_01")), NO_SUCH_MISSION);  // for one player
}

TEST_F(ServedRooms, AllMembersSeeWhoChoosesAPartner) {
  EXPECT_EQ(match(ann), 0);
  EXPECT_EQ(match(bob), 0);
  EXPECT_EQ(ann.await<CPacket_SELECT_PARTNER_NOTIFY>().m_UserUID, uid("ann"));
  EXPECT_EQ(ann.await<CPacket_SELECT_PARTNER_NOTIFY>().m_UserUID, uid("bob"));
  // The last fellow, since the first is already bob's partner: the notice for command 1 must not
  // name the new one yet.
  const std::uint32_t fellow = server.account("bob").m_vecFellow.back().m_FellowUID;
  for (const int command : {1, SELECT_PARTNER, 3}) {  // begins, chooses, stops
    EXPECT_EQ(bob.ask<CPacket_SELECT_PARTNER_RES>(CPacket_SELECT_PARTNER_REQ{command, fellow}).m_sErrorCode, 0);
    const auto notice = ann.await<CPacket_SELECT_PARTNER_NOTIFY>();
    EXPECT_EQ(notice.m_UserUID, uid("bob"));
    EXPECT_EQ(notice.m_sCmd, command);
    EXPECT_EQ(notice.m_PartnerData.m_PartnerUID == fellow, command != 1);
  }
}

// Adds the run. Requests to set out have no answer, so tests see their effect in the notice that
// calls the members, or in its absence.
struct ServedRuns : ServedRooms {
  // The singleton outlives a test, so a stage left standing would reach into the next one. This
  // runs before the peers and the server of the base are destroyed.
  ~ServedRuns() override { vs_VirtualServer::reset(); }

  static void askToSetOut(Peer& peer) { peer.send(CPacket_MISSION_READY_CHECK_REQ{}); }
  // All load the mission, and the server decides that they have won.
  void win(std::initializer_list<Peer*> members) {
    for (Peer* const member : members) {
      member->await<CPacket_MISSION_READY_CHECK_NOTIFY>();
      EXPECT_EQ(member->ask<CPacket_MISSION_START_RES>(CPacket_MISSION_START_REQ{mission}).m_sErrorCode, 0);
    }
    // The stage may appear only after the last member's start has been answered, and it has to
    // exist before it can be cleared.
    ASSERT_TRUE(server.waitUntil([] { return vs_VirtualServer::INST().MissionStage(); }));
    vs_VirtualServer::INST().ForceClearMission();
    // Callers ask for their pay or await the next room's turn right after this, so the stage must
    // be gone first.
    ASSERT_TRUE(server.waitUntil([] { return !vs_VirtualServer::INST().MissionStage(); }));
  }
  CPacket_FINISH_MISSION_V3_RES finish(Peer& peer) {
    return peer.ask<CPacket_FINISH_MISSION_V3_RES>(CPacket_FINISH_MISSION_V3_REQ{.m_Mission = mission});
  }
  static void vote(Peer& peer, bool wantsMore) {
    EXPECT_EQ(
        peer.ask<CPacket_MISSION_CONSECUTIVE_RES>(CPacket_MISSION_CONSECUTIVE_REQ{.m_bAccept = wantsMore}).m_sErrorCode,
        0);
  }
  // Settles first, as only then does a missing notice prove anything. It also empties the peer's
  // queue, so whatever a test still needs must be read before.
  void expectNoStart(Peer& peer) {
    server.settle();
    for (const kv_NetPacket& packet : peer.takeAll())
      EXPECT_FALSE(packet.view().as<CPacket_MISSION_READY_CHECK_NOTIFY>());
  }
};

TEST_F(ServedRuns, OneRoomFightsAtATimeAndEachMemberIsPaidOnceARun) {
  EXPECT_EQ(match(ann), 0);
  EXPECT_EQ(match(bob), 0);
  askToSetOut(bob);
  expectNoStart(ann);  // bob does not lead
  // Asked twice on purpose: the second request must not count as another run.
  askToSetOut(ann), askToSetOut(ann);
  server.settle();
  EXPECT_EQ(match(cid), 0);
  EXPECT_EQ(membersSeenBy(cid), std::vector{uid("cid")});
  // The request is kept, not refused: cid is called as soon as the run of ann and bob is over.
  askToSetOut(cid);
  expectNoStart(cid);
  EXPECT_EQ(invite(ann, {"cid"}), 0);  // too late, but she stays
  EXPECT_EQ(membersSeenBy(ann), (std::vector{uid("ann"), uid("bob")}));
  EXPECT_EQ(finish(ann).m_sErrorCode, NO_OPEN_RUN);

  win({&ann, &bob});
  cid.await<CPacket_MISSION_READY_CHECK_NOTIFY>();
  const int before = server.account("ann").m_User.m_StatusInfo.m_nBrem;
  const int paid = finish(ann).m_RewardInfo.m_nBrem;
  EXPECT_GT(paid, 0);
  // Asking again repeats the same reward in the answer, but the account grows only once, to before
  // + paid.
  EXPECT_EQ(finish(ann).m_RewardInfo.m_nBrem, paid);
  EXPECT_EQ(server.account("ann").m_User.m_StatusInfo.m_nBrem, before + paid);
  EXPECT_EQ(finish(cid).m_sErrorCode, NO_OPEN_RUN);
}

TEST_F(ServedRuns, WhoeverHasWonIsPaidAlsoWithoutTheRoom) {
  EXPECT_EQ(match(ann), 0);
  EXPECT_EQ(match(bob), 0);
  askToSetOut(ann);
  win({&ann, &bob});
  leave(bob);  // as does whoever loses the connection
  EXPECT_EQ(finish(bob).m_sErrorCode, 0);
}

TEST_F(ServedRuns, AllMustWishToPlayAgain) {
  EXPECT_EQ(match(ann), 0);
  EXPECT_EQ(match(bob), 0);
  askToSetOut(ann);
  win({&ann, &bob});
  // One vote of two is not enough, so the leader's request starts nothing.
  vote(ann, true);
  askToSetOut(ann);
  expectNoStart(ann);
  vote(bob, true);
  // Emptying the queue above removed ann's older notices, so this one comes from bob's vote.
  EXPECT_TRUE(ann.await<CPacket_MISSION_CONSECUTIVE_NOTIFY>().m_bAccept);
  askToSetOut(bob), askToSetOut(ann);
  win({&ann, &bob});
  // Bob's request to set out left no further start behind. The queue is empty again afterwards, so
  // the closing notice below is the one that his leaving causes.
  expectNoStart(ann);
  EXPECT_EQ(finish(bob).m_sErrorCode, 0);

  leave(bob);
  EXPECT_EQ(awaitExit(ann), "bob leaves ann");
  const auto end = ann.await<CPacket_MISSION_CONSECUTIVE_NOTIFY>();
  EXPECT_EQ(end.m_UserUID, uid("bob"));
  EXPECT_TRUE(end.m_bClosed);
}

TEST_F(ServedRuns, FriendsWhoWaitForAnotherRunHearThatTheirLeaderEndsIt) {
  EXPECT_EQ(invite(ann, {"bob"}), 0);
  EXPECT_EQ(follow(bob), 0);
  askToSetOut(ann);
  EXPECT_EQ(match(cid), 0);
  askToSetOut(cid);
  win({&ann, &bob});
  cid.await<CPacket_MISSION_READY_CHECK_NOTIFY>();
  vote(ann, true), vote(bob, true);
  // All have agreed, but cid's room holds the stage now, so this room has to wait.
  askToSetOut(ann);
  expectNoStart(ann);
  leave(ann);
  // After a run the exit names bob as host, unlike in a friends' room that has never set out. The
  // loop then passes over earlier notices, such as those of the votes, until the closing one
  // comes.
  EXPECT_EQ(awaitExit(bob), "ann leaves bob");
  while (!bob.await<CPacket_MISSION_CONSECUTIVE_NOTIFY>().m_bClosed) continue;
}

}  // namespace

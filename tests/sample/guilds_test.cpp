/*
 * Plays guild life against a sample server through connected players, from founding and inviting
 * to ranks, handing over, chat and a restart. The helpers of the fixture turn a request into the
 * error code or the data of its answer, so a test reads as a row of calls with the expected
 * outcome. The guilds live in the server and grow with the calls, so order matters: a guild is
 * founded before anyone is invited, and an invitation stands until it is answered. Where requests
 * would take too long, a test writes into the server's world itself.
 */
#include "base/lists/lookup.h"
#include "data/enums/screen_types.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/guild_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

using Level = GuildMemberLevelType;

// None of the three has a guild yet.
struct ServedGuilds : testing::Test {
  // Founds a guild, with the peer as its master. It does not look one up.
  static int found(Peer& peer, const char* name) {
    return peer.ask<CPacket_GUILD_MAKE_RES>(CPacket_GUILD_MAKE_REQ{name}).m_sErrorCode;
  }
  static int invite(Peer& peer, const char* name) {
    // The check comes first and the real invitation must give the same code, so wherever this
    // helper is used it also proves that the two agree. When the code is 0 the invitation stands
    // afterwards.
    const int code = peer.ask<CPacket_GUILD_CHECK_INVITE_RES>(CPacket_GUILD_CHECK_INVITE_REQ{name}).m_sErrorCode;
    EXPECT_EQ(peer.ask<CPacket_GUILD_INVITE_RES>(CPacket_GUILD_INVITE_REQ{name}).m_sErrorCode, code);
    return code;
  }
  // The request names no guild. Which invitation is meant is for the server to know, and it takes
  // the latest.
  static int answer(Peer& peer, bool accept = true) {
    return peer.ask<CPacket_GUILD_INVITE_RESPONSE_RES>(CPacket_GUILD_INVITE_RESPONSE_REQ{accept}).m_sErrorCode;
  }
  // The level is a plain int so that numbers such as -1 can be sent too.
  static int setLevel(Peer& peer, std::uint32_t member, int level) {
    return peer.ask<CPacket_GUILD_SET_MEMBER_LEVEL_RES>(CPacket_GUILD_SET_MEMBER_LEVEL_REQ{member, level}).m_sErrorCode;
  }
  static int dismiss(Peer& peer, std::uint32_t member) {
    return peer.ask<CPacket_GUILD_KICK_GUILD_MEMBER_RES>(CPacket_GUILD_KICK_GUILD_MEMBER_REQ{member}).m_sErrorCode;
  }
  static int leave(Peer& peer) { return peer.ask<CPacket_GUILD_LEAVE_RES>(CPacket_GUILD_LEAVE_REQ{}).m_sErrorCode; }
  static int disband(Peer& peer) { return peer.ask<CPacket_GUILD_BREAK_RES>(CPacket_GUILD_BREAK_REQ{}).m_sErrorCode; }
  static int setMessage(Peer& peer, const std::string& text) {
    return peer.ask<CPacket_GUILD_SET_MESSAGE_RES>(CPacket_GUILD_SET_MESSAGE_REQ{text}).m_sErrorCode;
  }
  // A player without a guild gets an answer with an empty guild name, which the tests use to see
  // that somebody belongs nowhere.
  static CPacket_GUILD_INFO_RES info(Peer& peer) { return peer.ask<CPacket_GUILD_INFO_RES>(CPacket_GUILD_INFO_REQ{}); }
  // The revision of an earlier list makes the answer also name those who left since then.
  static CPacket_GUILD_MEMBER_LIST_RES list(Peer& peer, std::uint32_t revision = 0) {
    return peer.ask<CPacket_GUILD_MEMBER_LIST_RES>(CPacket_GUILD_MEMBER_LIST_REQ{revision});
  }
  // Asks for a fresh list at each call, so the level and the id are those of this moment. The
  // entry is copied out because the list ends with the function. An unknown name gives a default
  // member, which then fails the comparison instead of crashing.
  static CGuildMember member(Peer& peer, const char* name) {
    const auto members = list(peer).m_GuildMembersVec;
    const auto* const found = kv_FirstWith(members, &CGuildMember::m_wstrUserName, name);
    return found ? *found : CGuildMember{};
  }
  // Ann must be master already, and the peer must be the connection of the player with that name,
  // or the answer comes from the wrong one. The member id exists only after joining, so the level
  // is set last.
  void makeMember(Peer& peer, const char* name, int level = Level::Regular) {
    EXPECT_EQ(invite(ann, name), 0);
    EXPECT_EQ(answer(peer), 0);
    if (level != Level::Regular) EXPECT_EQ(setLevel(ann, member(ann, name).m_GuildMemberId, level), 0);
  }

  // Declared before the peers, so it is built before they connect and destroyed after they are
  // gone.
  SampleServer server;
  Peer ann{server, "ann", "neighbour"}, bob{server, "bob", "neighbour"}, cid{server, "cid", "neighbour"};
};

TEST_F(ServedGuilds, AGuildHasANameOfItsOwnAndOneFounder) {
  EXPECT_EQ(found(ann, "Herons"), 0);
  // "Thirteen long" has 13 characters with its space, and "herons" shows that case makes no other
  // name. The map goes by key, so "Otters" is not the last to be tried.
  for (const auto& [name, code] : std::map<std::string, int>{{"", NAME_EMPTY},
                                                             {"Thirteen long", NAME_TOO_LONG},
                                                             {"The Sheriffs", NAME_FORBIDDEN},
                                                             {"herons", NAME_TAKEN},
                                                             {"Otters", 0}}) {
    EXPECT_EQ(bob.ask<CPacket_GUILD_CHECK_NAME_RES>(CPacket_GUILD_CHECK_NAME_REQ{name}).m_sErrorCode, code) << name;
    // The free name is only checked. Founding it would give Bob a guild, and the names after it
    // would then be refused for that reason.
    if (code != 0) EXPECT_EQ(found(bob, name.c_str()), code) << name;
  }
  // The name is still free here, so it is her own guild that stands in the way.
  EXPECT_EQ(found(ann, "Otters"), HAS_GUILD);

  const auto guild = info(ann);
  EXPECT_EQ(guild.m_wstrGuildName, "Herons");
  EXPECT_EQ(guild.m_nCreatedDate, SampleServer::DATE);
  EXPECT_EQ(guild.m_sMemberCount, 1);
  EXPECT_GT(guild.m_sMaxMemberCount, 1);
  EXPECT_EQ(member(ann, "ann").m_sGuildMemberLevel, Level::Master);
  EXPECT_EQ(info(bob).m_wstrGuildName, "");
  EXPECT_EQ(list(bob).m_sErrorCode, NO_GUILD);
}

TEST_F(ServedGuilds, AnInvitationIsForWhoeverIsHereAndFree) {
  found(ann, "Herons"), found(cid, "Otters");
  // Dan has an account but no connection yet, which tells an absent player from an unknown one.
  server.add("dan", "beginner");
  EXPECT_EQ(invite(ann, "Nobody"), NO_SUCH_USER);
  EXPECT_EQ(invite(ann, "dan"), PLAYER_OFFLINE);
  EXPECT_EQ(invite(ann, "cid"), PLAYER_HAS_GUILD);
  // Dan is offline as well, but the rank of the one who invites is looked at first.
  EXPECT_EQ(invite(bob, "dan"), RANK_TOO_LOW);
  EXPECT_EQ(answer(bob), INVITATION_OVER) << "nobody has asked";

  EXPECT_EQ(invite(ann, "bob"), 0);
  EXPECT_EQ(bob.await<CPacket_GUILD_INVITE_NOTIFY>().m_wstrGuildName, "Herons");
  EXPECT_EQ(invite(cid, "bob"), 0);
  EXPECT_EQ(bob.await<CPacket_GUILD_INVITE_NOTIFY>().m_wstrGuildName, "Otters");
  // Lets the notices under way arrive, then empties the log, so that the next reading holds the
  // answer and its notices alone.
  server.settle(), server.log();
  EXPECT_EQ(answer(bob), 0);
  EXPECT_EQ(server.log(),
            "GUILD_INVITE_RESPONSE_REQ GUILD_INVITE_RESPONSE_RES GUILD_JOIN_GUILD_MEMBER_NOTIFY "
            "GUILD_JOIN_GUILD_MEMBER_NOTIFY ")
      << "to the new member and to Cid";
  EXPECT_EQ(info(bob).m_wstrGuildName, "Otters") << "the latest";
  // Ann's older invitation does not come back either: the later one replaced it.
  EXPECT_EQ(answer(bob), INVITATION_OVER) << "it was answered";

  // The account was added above, so no kind is given here.
  Peer dan(server, "dan");
  EXPECT_EQ(invite(ann, "dan"), 0);
  EXPECT_EQ(answer(dan, false), 0);
  EXPECT_EQ(info(dan).m_wstrGuildName, "");
  EXPECT_EQ(invite(ann, "dan"), 0);
  // Herons was founded first and is therefore at the front. Ann is its one member, so 29 made-up
  // ones fill it to 30. Dan's invitation was sent before that, which shows that room is checked at
  // the answer as well as at the invitation.
  kv_List<GuildMember>& herons = server->world().m_vecGuild.front().m_vecMember;
  while (herons.size() < 30) herons.push_back({std::uint32_t(herons.size()), "x", Level::Regular});
  EXPECT_EQ(answer(dan), GUILD_FULL);
  EXPECT_EQ(invite(ann, "dan"), GUILD_FULL);
}

TEST_F(ServedGuilds, EachRankMayDoWhatItMay) {
  server.add("dan", "beginner");
  Peer dan(server, "dan");
  found(ann, "Herons");
  makeMember(bob, "bob", Level::Manager), makeMember(cid, "cid");
  // Asked once through Ann, because Dan, who is in no guild, would get no list.
  const std::uint32_t master = member(ann, "ann").m_GuildMemberId, regular = member(ann, "cid").m_GuildMemberId;

  struct Case {
    const char* name;
    Peer& peer;
    int invite, setMessage, setLevel, dismiss, disband;
  };
  // No row changes who is in the guild or at which level, so the rows do not disturb each other.
  // The master aims at herself and gets NO_SUCH_MEMBER, and cannot disband while Bob and Cid are
  // members.
  const Case ranks[] = {{"master", ann, 0, 0, 0, NO_SUCH_MEMBER, GUILD_NOT_EMPTY},
                        {"manager", bob, 0, RANK_TOO_LOW, RANK_TOO_LOW, RANK_TOO_LOW, RANK_TOO_LOW},
                        {"regular", cid, RANK_TOO_LOW, RANK_TOO_LOW, RANK_TOO_LOW, RANK_TOO_LOW, RANK_TOO_LOW},
                        {"none", dan, RANK_TOO_LOW, RANK_TOO_LOW, RANK_TOO_LOW, RANK_TOO_LOW, RANK_TOO_LOW}};
  for (const Case& rank : ranks) {
    SCOPED_TRACE(rank.name);
    EXPECT_EQ(invite(rank.peer, "dan"), rank.invite);
    EXPECT_EQ(setMessage(rank.peer, "Hello"), rank.setMessage);
    // Cid is given the level he already has, so the master's success leaves the later rows as they
    // were.
    EXPECT_EQ(setLevel(rank.peer, regular, Level::Regular), rank.setLevel);
    EXPECT_EQ(dismiss(rank.peer, master), rank.dismiss) << "not even the master, who stays";
    EXPECT_EQ(disband(rank.peer), rank.disband);
  }
  // The refused text must not replace the message, which is still the master's "Hello" below.
  EXPECT_EQ(setMessage(ann, std::string(273, 'x')), TEXT_TOO_LONG);
  EXPECT_EQ(info(cid).m_wstrGuildMessage, "Hello");
  // Not even the master may give these levels. They are refused with the code for rank, while an
  // unknown member has a code of its own.
  for (const int level : {0, 3, -1}) EXPECT_EQ(setLevel(ann, regular, level), RANK_TOO_LOW) << level;
  EXPECT_EQ(setLevel(ann, 999, Level::Manager), NO_SUCH_MEMBER);
}

TEST_F(ServedGuilds, AGuildIsHandedOverLeftAndDisbanded) {
  found(ann, "Herons");
  makeMember(bob, "bob"), makeMember(cid, "cid");
  // Taken while all three are members. Its revision is the mark from which the later list counts
  // departures.
  const auto before = list(bob);
  EXPECT_EQ(leave(ann), MASTER_STAYS);
  // Making Bob master also lowers Ann to a regular member, since a guild has one master. Only
  // after that may she leave.
  EXPECT_EQ(setLevel(ann, member(ann, "bob").m_GuildMemberId, Level::Master), 0);
  EXPECT_EQ(member(bob, "ann").m_sGuildMemberLevel, Level::Regular);

  EXPECT_EQ(leave(ann), 0);
  // The one who leaves gets the notice too, and the flag tells leaving from being dismissed.
  EXPECT_FALSE(ann.await<CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY>().m_bisKick);
  EXPECT_EQ(cid.await<CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY>().m_UserUID, server.account("ann").uid());
  EXPECT_EQ(dismiss(bob, member(bob, "cid").m_GuildMemberId), 0);
  // The notice about Ann was taken above, so the next one waiting for Cid is about himself.
  const auto kick = cid.await<CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY>();
  EXPECT_TRUE(kick.m_bisKick);
  EXPECT_EQ(kick.m_UserUID, server.account("cid").uid());
  EXPECT_EQ(leave(cid), NO_GUILD);

  // The members are listed as they are now, Bob alone, while Ann and Cid are the two who left
  // since the first list. Asking again with the new revision names nobody.
  const auto after = list(bob, before.m_unmemberListRevision);
  EXPECT_GT(after.m_unmemberListRevision, before.m_unmemberListRevision);
  EXPECT_EQ(after.m_GuildMembersVec.size(), 1u);
  EXPECT_EQ(after.m_LeaveMembersVec.size(), 2u);
  EXPECT_TRUE(list(bob, after.m_unmemberListRevision).m_LeaveMembersVec.empty());

  // Bob is the last member, so the guild no longer counts as occupied.
  EXPECT_EQ(disband(bob), 0);
  EXPECT_EQ(info(bob).m_wstrGuildName, "");
  EXPECT_EQ(found(cid, "Herons"), 0) << "the name is free again";
}

TEST_F(ServedGuilds, MembersAreToldApartInTheCityAndTalkAmongThemselves) {
  found(ann, "Herons");
  makeMember(bob, "bob");
  ann.send(CPacket_GUILD_CHAT_REQ{"Hello"});
  // The speaker gets the answer and the other members a notice.
  EXPECT_EQ(ann.await<CPacket_GUILD_CHAT_RES>().m_wstrName, "ann");
  EXPECT_EQ(bob.await<CPacket_GUILD_CHAT_NOTIFY>().m_wstrMessage, "Hello");
  EXPECT_EQ(cid.ask<CPacket_GUILD_CHAT_RES>(CPacket_GUILD_CHAT_REQ{"Hello?"}).m_sErrorCode, NO_GUILD);

  // Ann goes first, so Cid is told of her on arriving, with the name of her guild.
  for (Peer* peer : {&ann, &cid}) peer->ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  EXPECT_EQ(cid.await<CPacket_USER_NOTIFY>().m_UserData.m_wstrGuildName, "Herons");
  EXPECT_EQ(dismiss(ann, member(ann, "bob").m_GuildMemberId), 0);
  EXPECT_EQ(found(cid, "Otters"), 0);
  // Ann is not in Otters but stands in the same city, so she hears of it. Earlier notices, such as
  // the one for Bob joining Herons, are passed over.
  while (ann.await<CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY>().m_wstrGuildName != "Otters") {
  }  // or it throws
}

TEST_F(ServedGuilds, TheAbsentStayMembersAndTheFirstVeteranHasAGuild) {
  // The order counts: Dan is the first veteran and gets the guild, Eve comes second and gets none.
  Peer dan(server, "dan", "veteran"), eve(server, "eve", "veteran");
  EXPECT_EQ(member(dan, "dan").m_sGuildMemberLevel, Level::Master);
  // Dan is the only one of the five who is connected, so the absent are counted.
  EXPECT_EQ(info(dan).m_sMemberCount, 5);
  EXPECT_EQ(info(eve).m_wstrGuildName, "");
  EXPECT_EQ(invite(dan, "bob"), 0);
  EXPECT_EQ(answer(bob), 0);
  // A line break, quotes and signs that a text file may have to escape must come back unchanged
  // after the restart.
  EXPECT_EQ(setMessage(dan, "Two lines\n& \"more\" <3"), 0);
  server.restart();
  Peer again(server, "bob");
  EXPECT_EQ(info(again).m_wstrGuildName, "Lamplighters");
  EXPECT_EQ(info(again).m_wstrGuildMessage, "Two lines\n& \"more\" <3");
  EXPECT_FALSE(member(again, "dan").m_bIsOnline);

  Peer master(server, "dan");
  EXPECT_EQ(info(master).m_sMemberCount, 6) << "it is not founded again";
  // Bob must be gone before he is dismissed, or this would not test the absent. Waiting for the
  // close makes sure of it, and he learns of it at his next login.
  again.send(CPacket_LOGOUT_REQ{});
  ASSERT_TRUE(again.awaitClose());
  EXPECT_EQ(dismiss(master, member(master, "bob").m_GuildMemberId), 0);
  Peer expelled(server, "bob");
  EXPECT_EQ(info(expelled).m_wstrGuildName, "");
}

}  // namespace

/*
 * Drives the friend list, friend codes, lent skills and profiles through two connected players,
 * ann and bob. The fixture's helpers wrap one request each and return its error code, while told
 * and asked read a player's status from a friend list. A change made by one player is pushed to
 * the other if connected, and both accounts hold their own entry for the friendship, so the tests
 * look at it from both sides. Where a state would take many requests to reach, a test writes it
 * straight into the account.
 */
#include "base/lists/lookup.h"
#include "data/constants/const_vars.h"
#include "data/constants/constant_table.h"
#include "data/data_factory.h"
#include "data/enums/screen_types.h"
#include "data/tables/characters/player_tables.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/quest_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

using Status = FriendStatusType;

struct ServedFriends : testing::Test {
  // Runs after the members below are built, so both players are already logged in when their
  // sample friends are removed.
  ServedFriends() {
    for (const char* name : {"ann", "bob"}) server.account(name).m_Contacts.m_vecFriend.clear();
  }
  static int ask(Peer& peer, const char* name) {
    return peer.ask<CPacket_FRIEND_CONTACT_RES>(CPacket_FRIEND_CONTACT_REQ{name}).m_sErrorCode;
  }
  static int answer(Peer& peer, bool accept, const char* name) {
    const auto answer = peer.ask<CPacket_FRIEND_CONTACT_CONFIRM_RES>(CPacket_FRIEND_CONTACT_CONFIRM_REQ{accept, name});
    EXPECT_EQ(answer.m_bbAccept, accept);
    EXPECT_EQ(answer.m_wstrUserName, name);
    return answer.m_sErrorCode;
  }
  static int remove(Peer& peer, const char* name) {
    return peer.ask<CPacket_FRIEND_REMOVE_RES>(CPacket_FRIEND_REMOVE_REQ{name}).m_sErrorCode;
  }
  // What the next list says of that player, or -1.
  static int told(Peer& peer, const char* name) {
    // Lists are read in the order they arrive. One that was pushed and left unread would be taken
    // for the answer to a later request, so a test has to consume it first.
    const auto list = peer.await<CPacket_FRIEND_INFO_RES>().m_FreindListVec;
    const CFriendData* const known = kv_FirstWith(list, &CFriendData::m_wstrUserName, name);
    return known ? int(known->m_usFriendStatus) : -1;
  }
  // The comma makes sure that the request is sent before the list is awaited. Use told alone for a
  // list that the server pushes unasked.
  static int asked(Peer& peer, const char* name) { return peer.send(CPacket_FRIEND_INFO_REQ{true}), told(peer, name); }
  static std::string codeOf(Peer& peer) {
    return peer.ask<CPacket_MY_FRIEND_CODE_INFO_RES>(CPacket_MY_FRIEND_CODE_INFO_REQ{}).m_wstrFriendCode;
  }
  static int enter(Peer& peer, const std::string& code) {
    return peer.ask<CPacket_REGISTER_FRIEND_CODE_RES>(CPacket_REGISTER_FRIEND_CODE_REQ{code}).m_sErrorCode;
  }

  SampleServer server;
  Peer ann{server, "ann", "veteran"}, bob{server, "bob", "neighbour"};
};

TEST_F(ServedFriends, AFriendshipIsAskedForSeenAcceptedAndEnded) {
  EXPECT_EQ(ask(bob, "ann"), 0);
  EXPECT_EQ(told(ann, "bob"), Status::Receive_Request_New);
  EXPECT_EQ(asked(bob, "ann"), Status::Request);
  // The notice says that the player has looked at the news: it takes the _New form off the status,
  // here for a request and further down for an acceptance.
  ann.ask<CPacket_FRIEND_NOTICE_RES>(CPacket_FRIEND_NOTICE_REQ{});
  EXPECT_EQ(asked(ann, "bob"), Status::Receive_Request);

  EXPECT_EQ(answer(ann, true, "bob"), 0);
  EXPECT_EQ(told(bob, "ann"), Status::Accept_Request_New);
  // The one who accepts gets the _New status as well, not just the one who had asked, and needs a
  // notice of her own to clear it.
  EXPECT_EQ(asked(ann, "bob"), Status::Accept_Request_New);
  ann.ask<CPacket_FRIEND_NOTICE_RES>(CPacket_FRIEND_NOTICE_REQ{});
  EXPECT_EQ(asked(ann, "bob"), Status::Accept_Request);
  EXPECT_TRUE(ann.ask<CPacket_OTHER_USER_INFO_RES>(CPacket_OTHER_USER_INFO_REQ{"bob"}).m_bIsFriend);

  EXPECT_EQ(remove(bob, "ann"), 0);
  EXPECT_EQ(told(ann, "bob"), Status::Deleted);
  EXPECT_EQ(asked(bob, "ann"), Status::Deleted);
  EXPECT_FALSE(ann.ask<CPacket_OTHER_USER_INFO_RES>(CPacket_OTHER_USER_INFO_REQ{"bob"}).m_bIsFriend);

  // An ended friendship does not stand in the way of a new request, although both sides had read
  // Deleted.
  EXPECT_EQ(ask(ann, "bob"), 0) << "once more";
  EXPECT_EQ(told(bob, "ann"), Status::Receive_Request_New);
  EXPECT_EQ(answer(bob, false, "ann"), 0);
  // A declined request ends in the same status for the asker as a removed friendship.
  EXPECT_EQ(told(ann, "bob"), Status::Deleted);
}

TEST_F(ServedFriends, WhoIsOfflineLearnsOfItAtTheNextLogin) {
  server.add("cid", "beginner");
  EXPECT_EQ(ask(ann, "cid"), 0);
  // The request has to survive in the saved world, since cid had no connection to which it could
  // be pushed.
  server.restart();
  Peer cid(server, "cid");
  EXPECT_EQ(asked(cid, "ann"), Status::Receive_Request_New);
  EXPECT_EQ(answer(cid, true, "ann"), 0);

  // ann was not connected when cid accepted, so she finds the result in the list after her login.
  // cid stays logged in meanwhile, which makes the entry online.
  Peer again(server, "ann");
  again.send(CPacket_FRIEND_INFO_REQ{true});
  const auto list = again.await<CPacket_FRIEND_INFO_RES>();
  ASSERT_EQ(list.m_FreindListVec.size(), 1u);
  const CFriendData& known = list.m_FreindListVec[0];
  EXPECT_TRUE(list.m_bIsUpdate);
  EXPECT_TRUE(known.m_bIsOnline);
  EXPECT_NE(known.m_PCCID, 0) << "else the client passes over it";
  EXPECT_EQ(known.m_nLastLoginTime, SampleServer::DATE);
}

TEST_F(ServedFriends, WhatCannotBeIsRefusedAndChangesNothing) {
  EXPECT_EQ(ask(ann, "Nobody"), NO_SUCH_FRIEND);
  EXPECT_EQ(ask(ann, "ann"), CONTACT_ONESELF);
  EXPECT_EQ(answer(ann, true, "bob"), NO_SUCH_FRIEND) << "who has not asked";
  EXPECT_EQ(remove(ann, "bob"), NO_SUCH_FRIEND);
  EXPECT_TRUE(server.account("ann").m_Contacts.m_vecFriend.empty());

  EXPECT_EQ(ask(ann, "bob"), 0);
  EXPECT_EQ(ask(ann, "bob"), ASKED_BEFORE);
  // An entry in the list is not enough to accept: it must be a request received, and ann's is one
  // she sent.
  EXPECT_EQ(answer(ann, true, "bob"), NO_SUCH_FRIEND) << "the own request";
  EXPECT_EQ(ask(bob, "ann"), HAS_ASKED_YOU);

  // Adds to what is there instead of replacing it, so ann's request to bob stays in her list
  // beside the invented friends.
  const auto fill = [&](const char* name, int count, int status) {
    for (int i = 0; i < count; ++i)
      server.account(name).m_Contacts.m_vecFriend.push_back({"x" + std::to_string(i), status});
  };
  const kv_ConstantTable& table = kv_ConstantTable::INST();
  fill("ann", table.m_nFriend_Count_Max, Status::Accept_Request);
  // The limit of the asker counts when the other side accepts. The request stays open after this
  // refusal, which is why bob can still decline it below.
  EXPECT_EQ(answer(bob, true, "ann"), OTHERS_FRIENDS_FULL);
  EXPECT_EQ(ask(ann, "Hazel"), FRIENDS_FULL);
  EXPECT_EQ(answer(bob, false, "ann"), 0);
  // Emptied so that ann's own limit cannot be the reason for the next refusal; that one is about
  // the requests waiting at bob.
  server.account("ann").m_Contacts.m_vecFriend.clear();
  fill("bob", table.m_nFriend_Contact_Max, Status::Receive_Request);
  EXPECT_EQ(ask(ann, "bob"), CONTACTS_FULL);
  // Just bob's side says that they are friends, ann's list being empty: the asker's own entry is
  // enough for the refusal.
  server.account("bob").m_Contacts.m_vecFriend = {{"ann", Status::Accept_Request}};
  EXPECT_EQ(ask(bob, "ann"), FRIEND_ALREADY);
}

TEST_F(ServedFriends, WhoHasLentTheSkillRestsBeforeLendingItAgain) {
  server.account("ann").m_Contacts.m_vecFriend = {{"bob", Status::Accept_Request}};
  const auto rest = [&](int secondsLater) {
    // Sets the time to a fixed distance from DATE instead of moving it on, so the calls do not add
    // up. The seconds are captured by copy because the server keeps the function after this call
    // has returned.
    server.date = [=] { return SampleServer::DATE + secondsLater; };
    ann.send(CPacket_FRIEND_INFO_REQ{true});
    return ann.await<CPacket_FRIEND_INFO_RES>().m_FreindListVec.at(0).m_nSkillRemainTime;
  };
  EXPECT_EQ(rest(0), 0);
  const MissionCID forest = MissionCID::names().value("forest_01");
  ann.ask<CPacket_CREATE_MISSION_SINGLE_RES>(CPacket_CREATE_MISSION_SINGLE_REQ{forest, "bob"});
  // Borrowing bob's skill for the mission starts a rest of 600 seconds. After 599 of them 1 is
  // left, and after 7200 the answer is 0 and not a negative number.
  EXPECT_EQ(rest(0), 600);
  EXPECT_EQ(rest(599), 1);
  EXPECT_EQ(rest(7200), 0);
}

TEST_F(ServedFriends, EverybodyWhoLendsASkillCanComeIntoAFight) {
  // The client is offered these lenders for a mission, so each one's character number must have a
  // row in the PC table.
  for (const COtherUserData& lender :
       ann.ask<CPacket_OTHER_USER_INFO_LIST_RES>(CPacket_OTHER_USER_INFO_LIST_REQ{}).m_OtherUserDataListVec)
    EXPECT_TRUE(kv_DataFactory::PC().Get(lender.m_PCCID)) << lender.m_wstrOtherUserName;
}

TEST_F(ServedFriends, ACodeFindsItsOwnerAndIsRegisteredOnce) {
  const std::string code = codeOf(ann);
  EXPECT_EQ(code.size(), 12u);
  EXPECT_EQ(code.find_first_not_of("0123456789ABCDEFGHIJKLMNOPQRSTUVWXYZ"), std::string::npos);
  const auto search = [&](const std::string& text) {
    return bob.ask<CPacket_FRIEND_CODE_SEARCH_RES>(CPacket_FRIEND_CODE_SEARCH_REQ{text});
  };
  EXPECT_EQ(search(code).m_SearchUserData.m_wstrOtherUserName, "ann");
  EXPECT_EQ(search("ABCD").m_sErrorCode, NO_SUCH_FRIEND);
  EXPECT_EQ(search(codeOf(bob)).m_sErrorCode, OWN_FRIEND_CODE);

  // Both counters of the code's owner start from a known state, so that one registration can be
  // seen as exactly 1 in each at the end.
  server.account("ann").m_Contacts.m_nCodeCount = 0;
  server.account("ann").m_vecAchievement = {{AchievementCID::names().value("one_friend")}};
  const auto validate = [&] {
    return bob.ask<CPacket_FRIEND_CODE_VALIDATION_RES>(CPacket_FRIEND_CODE_VALIDATION_REQ{code}).m_sErrorCode;
  };
  EXPECT_EQ(enter(bob, "ABCD"), NO_SUCH_CODE);
  EXPECT_EQ(enter(bob, codeOf(bob)), OWN_FRIEND_CODE);
  // Validating merely asks: the code can still be registered afterwards.
  EXPECT_EQ(validate(), 0);
  server.log();
  EXPECT_EQ(enter(bob, code), 0);
  EXPECT_EQ(server.log(),
            "REGISTER_FRIEND_CODE_REQ ACHIEVEMENT_UPDATE_NOTIFY UPDATE_ITEM_S_NOTIFY REGISTER_FRIEND_CODE_RES ");
  EXPECT_EQ(enter(bob, code), CODE_REGISTERED);
  EXPECT_EQ(validate(), CODE_REGISTERED);
  // The achievement belongs to ann, whose code was used, and not to bob, who entered it.
  EXPECT_EQ(ann.await<CPacket_ACHIEVEMENT_UPDATE_NOTIFY>().m_AchievementData.m_nActionCount, 1);
  // Still 1, so the refused second attempt was not counted.
  EXPECT_EQ(ann.ask<CPacket_MY_FRIEND_CODE_INFO_RES>(CPacket_MY_FRIEND_CODE_INFO_REQ{}).m_sRegisterFriendCount, 1);
}

TEST_F(ServedFriends, ProfilesAreShownOfAccountsAndStrangers) {
  const auto setComment = [&](const std::string& text) {
    return ann.ask<CPacket_USER_COMMENT_UPDATE_RES>(CPacket_USER_COMMENT_UPDATE_REQ{text});
  };
  EXPECT_EQ(setComment("Hello").m_sErrorCode, 0);
  // The refused text must not replace the earlier one, which bob still reads below.
  EXPECT_EQ(setComment(std::string(37, 'x')).m_sErrorCode, TEXT_TOO_LONG);
  const auto profile = [&](const std::string& name) {
    return bob.ask<CPacket_OTHER_USER_INFO_RES>(CPacket_OTHER_USER_INFO_REQ{name});
  };
  EXPECT_EQ(profile("ann").m_OtherUserData.m_wstrComment, "Hello");
  EXPECT_EQ(profile("Hazel").m_OtherUserData.m_wstrOtherUserName, "Hazel");
  EXPECT_GT(profile("Hazel").m_OtherUserData.m_sLevel, 0);
  EXPECT_EQ(profile("Nobody").m_sErrorCode, NO_SUCH_USER);
}

}  // namespace

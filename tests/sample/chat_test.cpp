/*
 * Checks who receives a chat line, a whisper and a letter, with two logged-in players on one
 * server. Chat depends on where the players stand, a whisper needs its receiver online, and a
 * letter is also accepted for someone who is away.
 */
#include "protocol/messages/chat_messages.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

struct ServedChat : testing::Test {
  static std::string hear(Peer& peer) {
    const auto line = peer.await<CPacket_CHAT_MESSAGE_RES>();
    return line.m_wstrNickName + ": " + line.m_wstrMessage;
  }

  // The server comes before the peers, since they connect to it when constructed and must be
  // destroyed before it does.
  SampleServer server;
  Peer ann{server, "ann", "veteran"}, bob{server, "bob", "neighbour"};
};

TEST_F(ServedChat, InTheCityALineReachesThoseWhoStandTogether) {
  ann.send(CPacket_CHAT_MESSAGE_REQ{"at home"});
  EXPECT_EQ(hear(ann), "ann: at home");
  // ask waits for the answer, so both have arrived before ann speaks.
  for (Peer* peer : {&ann, &bob}) peer->ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
  // 31 characters are one too many, and the line is dropped. As hear takes the next line that
  // arrives, this one would turn up in place of the 30 that follow.
  ann.send(CPacket_CHAT_MESSAGE_REQ{std::string(31, 'x')});
  ann.send(CPacket_CHAT_MESSAGE_REQ{std::string(30, 'y')});
  EXPECT_EQ(hear(ann), "ann: " + std::string(30, 'y'));
  EXPECT_EQ(hear(bob), "ann: " + std::string(30, 'y')) << "and nothing before that";
}

TEST_F(ServedChat, AWhisperReachesOnlyWhoIsThere) {
  const auto whisper = [&](const char* name) {
    return ann.ask<CPacket_WHISPER_MESSAGE_RES>(CPacket_WHISPER_MESSAGE_REQ{name, "psst"}).m_sErrorCode;
  };
  EXPECT_EQ(whisper("nobody"), NO_SUCH_USER);
  EXPECT_EQ(whisper("Osric"), 0) << "who is said to be online";
  EXPECT_EQ(whisper("Maren"), PLAYER_OFFLINE);
  EXPECT_EQ(whisper("bob"), 0);
  EXPECT_EQ(bob.await<CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY>().m_wstrSenderName, "ann");
}

TEST_F(ServedChat, ALetterReachesAlsoWhoIsAway) {
  const auto write = [&](const char* name) {
    return ann.ask<CPacket_MSG_SEND_RES>(CPacket_MSG_SEND_REQ{name, "Hello", "How are you?"}).m_sErrorCode;
  };
  EXPECT_EQ(write("nobody"), NO_SUCH_USER);
  EXPECT_EQ(write("Maren"), 0);
  EXPECT_EQ(write("ann"), 0);
  const auto letters = ann.ask<CPacket_MSG_INFO_RES>(CPacket_MSG_INFO_REQ{}).m_MsgDataVec;
  // Two letters were in the account already, and the third is the one ann has just written to
  // herself.
  ASSERT_EQ(letters.size(), 3u);
  for (const CMsgData& letter : letters)
    EXPECT_EQ(letter.m_nSendTime, server->wallClock()) << "the first two have waited for the first login";
  // One letter more makes 200, which still fits; the one after it is refused.
  server.account("bob").m_vecLetter.resize(199);
  EXPECT_EQ(write("bob"), 0);
  EXPECT_EQ(write("bob"), MAILBOX_FULL);
}

}  // namespace

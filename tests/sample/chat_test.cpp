#include "protocol/messages/chat_messages.h"
#include "protocol/messages/mission_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

struct ServedChat : testing::Test {
  static std::string hear(Peer& peer) {
    const auto line = peer.await<CPacket_CHAT_MESSAGE_RES>();
    return line.m_wstrNickName + ": " + line.m_wstrMessage;
  }

  SampleServer server;
  Peer ann{server, "ann", "veteran"}, bob{server, "bob", "neighbour"};
};

TEST_F(ServedChat, InTheCityALineReachesThoseWhoStandTogether) {
  ann.send(CPacket_CHAT_MESSAGE_REQ{"at home"});
  EXPECT_EQ(hear(ann), "ann: at home");
  for (Peer* peer : {&ann, &bob}) peer->ask<CPacket_GOTO_METROPOLIS_RES>(CPacket_GOTO_METROPOLIS_REQ{});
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
  EXPECT_EQ(whisper("bob"), 0);
  EXPECT_EQ(bob.await<CPacket_WHISPER_MESSAGE_RECEIVE_NOTIFY>().m_wstrSenderName, "ann");
}

}  // namespace

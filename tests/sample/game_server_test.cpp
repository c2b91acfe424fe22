/*
 * Checks the server itself and not a feature of the game: version and login, dropped connections,
 * broken requests, long answers, and saving and loading the world. The fixture keeps ann
 * connected, and several tests end by asking whether she is still served after another connection
 * has misbehaved. For tests of saving and of lost answers, a spare request gets a handler that
 * changes the account and answers, so that the change and the answer can be observed separately.
 * The last test covers the fixture's own means of delaying, spoiling and dropping requests.
 */
#include <gtest/gtest.h>

#include <random>

#include "data/data_factory.h"
#include "data/tables/client/message_tables.h"
#include "platform/files.h"
#include "protocol/frame.h"
#include "protocol/messages/item_messages.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/mission_messages.h"
#include "protocol/messages/system_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

using namespace std::string_literals;

// These three numbers together are the version the server accepts; one that differs is enough for
// a refusal.
const CPacket_VERSION_REQ VERSION{288, 445, 326};

// Only the virtual server ever gets this request, so it is free for the tests.
using Spare = CPacket_VS_MISSION_RETIRE_REQ;

// Empties the purse before it answers, so a test can tell whether the handler ran even where the
// answer is lost.
void spendAll(Session& session, const Spare&) {
  session.account().m_User.m_StatusInfo.m_nBrem = 0;
  session.send(CPacket_EMERGENCY_NOTIFY{});
}

class GameServerTest : public testing::Test {
 protected:
  // A live session answers with the fixture's fixed date; on a closed one the request cannot
  // succeed.
  static bool isServed(Peer& peer) {
    return peer.ask<CPacket_CURRENT_DATE_RES>(CPacket_CURRENT_DATE_REQ{}).m_ncurretDate == SampleServer::DATE;
  }
  int brem() { return server.account("ann").m_User.m_StatusInfo.m_nBrem; }
  // Gathers the reported failures for comparison, in tests where a failure is the expected
  // outcome.
  void expectFailures() {
    server.onFailure = [this](const std::string& why) { failures += why; };
  }

  SampleServer server;
  Peer ann{server, "ann", "veteran"};
  std::string failures;
};

TEST_F(GameServerTest, RefusesWithCodesThatHaveRows) {
  Peer peer(server);
  const auto byName = [&](const char* name, const char* password) {
    return peer.ask<CPacket_LOGIN_RES>(CPacket_LOGIN_REQ{name, password}).m_sErrorCode;
  };
  for (const CPacket_VERSION_REQ& wrong : {CPacket_VERSION_REQ{1, 445, 326}, {288, 1, 326}, {288, 445, 1}})
    EXPECT_EQ(peer.ask<CPacket_VERSION_RES>(wrong).m_sErrorCode, WRONG_VERSION);
  // Until the version is accepted, even the right name and password are refused with the version's
  // code.
  EXPECT_EQ(byName("ann", SampleServer::PASSWORD), WRONG_VERSION);

  EXPECT_EQ(peer.ask<CPacket_VERSION_RES>(VERSION).m_sErrorCode, 0);
  // A wrong password and an unknown name get the same code, so the answer does not tell which of
  // the two was wrong.
  EXPECT_EQ(byName("ann", "guess"), UNKNOWN_KEY_OR_PASSWORD);
  EXPECT_EQ(byName("nobody", SampleServer::PASSWORD), UNKNOWN_KEY_OR_PASSWORD);
  EXPECT_EQ(peer.ask<CPacket_LOGIN_CHECK_RES>(CPacket_LOGIN_CHECK_REQ{"ann"}).m_sErrorCode, UNKNOWN_KEY_OR_PASSWORD);
  // Failed attempts under her name leave ann's session alone. The successful login below replaces
  // it: she is told why and then disconnected.
  EXPECT_TRUE(isServed(ann));

  EXPECT_EQ(byName("ann", SampleServer::PASSWORD), 0);
  EXPECT_EQ(ann.await<CPacket_DISCONNECT_NOTIFY>().m_sErrorCode, LOGGED_IN_ELSEWHERE);
  EXPECT_TRUE(ann.awaitClose());
  for (const int code : {WRONG_VERSION, UNKNOWN_KEY_OR_PASSWORD, LOGGED_IN_ELSEWHERE})
    EXPECT_TRUE(kv_DataFactory::ErrorMessgeInfo().Get(code)) << code;
}

TEST_F(GameServerTest, WithoutAPasswordNobodyLogsInByName) {
  // settings() gives read access, so the cast is what lets the test take the password away from a
  // server that is already running.
  const_cast<GameServer::Settings&>(server->settings()).password.clear();
  Peer peer(server);
  // Without the version first, the login would be refused with WRONG_VERSION and say nothing about
  // passwords.
  peer.send(VERSION);
  EXPECT_EQ(peer.ask<CPacket_LOGIN_RES>(CPacket_LOGIN_REQ{"ann", ""}).m_sErrorCode, UNKNOWN_KEY_OR_PASSWORD);
}

TEST_F(GameServerTest, FeaturesHearOfEachLeavingOnceAndBeforeTheNextLogin) {
  std::string heard;
  server->atLogin.push_back([&](Session& session) { heard += "+" + session.accountName(); });
  server->atLeaving.push_back([&](Session& session) { heard += "-" + session.accountName(); });
  Peer twin(server, "ann");
  twin.send(CPacket_LOGOUT_REQ{});
  EXPECT_TRUE(twin.awaitClose());
  { Peer bob(server, "bob", "neighbour"); }
  // Closing bob's connection goes unanswered, so the server needs time to notice it before the
  // record is compared.
  server.settle();
  // The first ann had logged in before the listeners were added, so her leaving comes first. The
  // logout and the closing after it count as one leaving.
  EXPECT_EQ(heard, "-ann+ann-ann+bob-bob");
}

TEST_F(GameServerTest, ABadClientIsDroppedAlone) {
  // A request before the login, one without a handler, a size that cannot be, an unknown number, a body that is short.
  for (const auto& bytes : {"\4\0\6\0"s, "\x08\0\x93\0\0\0\0\0"s, "\3\0\0\0"s, "\4\0\xFF\x7F"s, "\5\0\0\0\1"s}) {
    Peer stranger(server);
    server.log();
    stranger.sendBytes(bytes);
    EXPECT_TRUE(stranger.awaitClose());
    EXPECT_EQ(server.log().find("_RES"), std::string::npos);
  }

  // With 5000 fellows each answer is large, and this peer never reads. Requests are repeated until
  // the server gives up the session.
  server.add("bob", "neighbour").m_vecFellow.resize(5000);
  Peer deaf(server, "bob");
  EXPECT_TRUE(server.waitUntil([&] {
    for (int requests = 0; requests < 10; ++requests) deaf.send(CPacket_FELLOW_INFO_REQ{});
    return !server->sessionOf("bob");
  }));
  EXPECT_TRUE(isServed(ann));
}

TEST_F(GameServerTest, SurvivesRandomBytes) {
  server.add("bob", "neighbour");
  // The fixed seed repeats the same bytes in each run, so a failing round can be found again.
  std::mt19937 dice(19);
  for (int round = 0; round < 100; ++round) {
    Peer peer(server, "bob");
    std::string bytes(4 + dice() % 60, 0);
    for (char& byte : bytes) byte = char(dice() % 3 ? dice() : 0);
    // Three rounds in four get a fitting header, the size in the first two bytes and a client
    // request's number in the next two, so the noise reaches the handlers. The size is at most 63
    // and fits one byte. Rounds 0, 4, 8 and so on keep their random header.
    if (round % 4) bytes.replace(0, 4, {char(bytes.size()), 0, char(dice() % vs_C2S::MOVE_FOR_READER_REQ), 0});
    peer.sendBytes(bytes);
    server.settle();
  }
  EXPECT_TRUE(isServed(ann));
}

TEST_F(GameServerTest, ARequestWithoutAHandlerFailsLoudly) {
  expectFailures();
  ann.send(Spare{});
  EXPECT_TRUE(ann.awaitClose());
  EXPECT_EQ(failures, "VS_MISSION_RETIRE_REQ: there is no handler");
}

// Also one that says nothing. Behind the first of the virtual server's own numbers none comes here.
TEST_F(GameServerTest, EveryRequestOfTheClientIsServed) {
  for (int number = 0; number < vs_C2S::MOVE_FOR_READER_REQ; ++number) {
    const kv_MessageType* const type = kv_FindMessageType(toServer(number));
    if (!type) continue;
    // A fresh login for each number, because some requests, such as the logout, end the session.
    Peer peer(server, "ann");
    peer.send(kv_NetPacket(*type).view());
    server.settle();
  }
}

TEST_F(GameServerTest, LongListsGoInParts) {
  Account& account = server.account("ann");
  account.m_vecFellow.resize(1500);
  account.m_vecStack.resize(3001);
  ann.send(CPacket_FELLOW_INFO_REQ{});
  std::size_t fellows = 0, stacks = 0;
  for (bool last = false; !last;) {
    const auto part = ann.await<CPacket_FELLOW_INFO_RES>();
    fellows += part.m_FellowDataVec.size();
    // A remaining count of 0 marks the last part, and the formations come with that part alone.
    last = part.m_sRemainCount == 0;
    EXPECT_EQ(part.m_FormationDataVec.size(), last ? 2u : 0u);
  }
  EXPECT_EQ(fellows, 1500u);

  // The stacks are counted until all 3001 have come; the worn gear follows them.
  ann.send(CPacket_ITEM_LIST_REQ{});
  while (stacks < 3001) stacks += ann.await<CPacket_UPDATE_ITEM_S_NOTIFY>().m_ItemDataVec.size();
  const auto worn = ann.await<CPacket_UPDATE_ITEM_W_EQUIP_NOTIFY>().m_ItemDataVec;
  EXPECT_EQ(worn.size(), 2u);
  EXPECT_EQ(worn[0].m_uidEquipOwner, account.uid());
}

TEST_F(GameServerTest, AChangeSurvivesAKillRightAfterItsAnswer) {
  server->on(spendAll);
  // Once the answer is here the change must already be on disk, for nothing is saved explicitly
  // before the restart.
  ann.ask<CPacket_EMERGENCY_NOTIFY>(Spare{});
  const std::string before = worldText(server->world());
  server.restart();
  EXPECT_EQ(brem(), 0);
  EXPECT_EQ(worldText(server->world()), before);
}

TEST_F(GameServerTest, AChangeThatCannotBeSavedIsNotAnswered) {
  expectFailures();
  server->on(spendAll);
  const auto folder = std::filesystem::path(server.worldFile()).parent_path();
  std::filesystem::remove_all(folder);
  // A plain file now has the folder's name, so the world file cannot be written beneath it.
  platform::writeFile(folder, "in the way");
  EXPECT_THROW(ann.ask<CPacket_EMERGENCY_NOTIFY>(Spare{}), std::runtime_error);
  EXPECT_TRUE(failures.starts_with("the world cannot be saved")) << failures;
}

TEST_F(GameServerTest, ABrokenWorldFileStopsTheStartAndIsLeftAlone) {
  const std::string whole = *platform::readFile(server.worldFile());
  for (const std::string& broken : {whole.substr(0, whole.size() / 2), ""s, "<Other/>"s,
                                    "<World><Account><Stack cid='no_such_item'/></Account></World>"s}) {
    platform::writeFile(server.worldFile(), broken);
    EXPECT_THROW(GameServer({.worldFile = server.worldFile()}), std::runtime_error) << broken;
    // The refused file must keep its content byte for byte, or a start that failed would destroy
    // what could still be mended.
    EXPECT_EQ(platform::readFile(server.worldFile()), broken);
  }
}

TEST_F(GameServerTest, TheFixturesFaultsSpoilOneRequestEach) {
  platform::TestClock clock;
  server.log();
  server.next<CPacket_USER_INFO_REQ>().delay(500);
  server.next<CPacket_QUEST_INFO_REQ>().garbage("\6\0\x54\0\x2A\0"s);
  ann.send(CPacket_USER_INFO_REQ{});
  ann.send(CPacket_QUEST_INFO_REQ{});
  server.settle();
  // At 499 of 500 milliseconds not even the request is in the log, and the one behind it waits as
  // well, so the order is kept.
  clock.advance(499);
  server.settle();
  EXPECT_EQ(server.log(), "");
  clock.advance(1);
  EXPECT_EQ(ann.await<CPacket_DISCONNECT_NOTIFY>().m_sErrorCode, 42);
  // The garbage went out in place of the quest answer, so no QUEST_INFO_RES is logged.
  EXPECT_EQ(server.log(), "USER_INFO_REQ USER_INFO_RES QUEST_INFO_REQ ");

  server->on(spendAll);
  server.next<Spare>().dropBefore();
  server.next<Spare>().dropAfter();
  // The first drop comes before the handler, so the 5000 remain; the second comes after it, so the
  // money is gone although no answer arrives.
  for (const int left : {5000, 0}) {
    Peer peer(server, "ann");
    EXPECT_THROW(peer.ask<CPacket_EMERGENCY_NOTIFY>(Spare{}), std::runtime_error);
    EXPECT_EQ(brem(), left);
  }
}

}  // namespace

/*
 * Checks that energy grows by the server's clock, at one point for every 150 seconds, and that a
 * refill costs what the server says. The tests set m_nEnergyDate back instead of waiting.
 */
#include "protocol/messages/energy_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"

namespace {

struct ServedEnergy : testing::Test {
  Account& account() { return *server->world().find("bob"); }
  auto& status() { return account().m_User.m_StatusInfo; }
  // The 99 is the client's own claim; the results below follow from the server's date instead.
  int ask() { return bob.ask<CPacket_CHANGE_ENERGY_RES>(CPacket_CHANGE_ENERGY_REQ{99}).m_nRemainTime; }

  SampleServer server;
  Peer bob{server, "bob", "veteran"};
};

TEST_F(ServedEnergy, ComesBackPointByPointByTheServersClock) {
  account().m_nEnergyDate = SampleServer::DATE - 100;
  server.log();
  EXPECT_EQ(ask(), 50);
  EXPECT_EQ(server.log(), "CHANGE_ENERGY_REQ CHANGE_ENERGY_RES ");
  // Together with the 100 seconds before, this makes 150: one point is added, and the next is
  // again 150 away.
  account().m_nEnergyDate -= 50;
  EXPECT_EQ(ask(), 150);
  EXPECT_EQ(server.log(), "CHANGE_ENERGY_REQ UPDATE_STATUS CHANGE_ENERGY_RES ");
  EXPECT_EQ(status().m_sEnergy, 25);

  // At 30 no point is added, however old the date is, and the wait begins anew.
  status().m_sEnergy = 30, account().m_nEnergyDate = 1;
  EXPECT_EQ(ask(), 150);
  EXPECT_EQ(status().m_sEnergy, 30);
}

TEST_F(ServedEnergy, WhoWasAwayHasItBackAtTheNextLogin) {
  status().m_sEnergy = 2;
  // Three full waits turn 2 into 5, and the 40 seconds left over leave 110 to go.
  account().m_nEnergyDate = SampleServer::DATE - 3 * 150 - 40;
  Peer again(server, "bob");
  const auto info = again.ask<CPacket_ENERGY_INFO_RES>(CPacket_ENERGY_INFO_REQ{});
  EXPECT_EQ(info.m_nCurrentValue, 5);
  EXPECT_EQ(info.m_nRemainTime, 110);
}

TEST_F(ServedEnergy, ARefillHasTheServersPrice) {
  // The request names -500 as its price, yet the player pays 1. The refill adds 30 to the 24 held
  // and may go past the 30 at which growth stops.
  const CPacket_RECOVER_ENERGY_REQ request{1, -500};
  EXPECT_EQ(bob.ask<CPacket_RECOVER_ENERGY_RES>(request).m_sErrorCode, 0);
  EXPECT_EQ(status().m_sEnergy, 54);
  EXPECT_EQ(status().m_nCash, 199);
  status().m_nCash = 0;
  EXPECT_EQ(bob.ask<CPacket_RECOVER_ENERGY_RES>(request).m_sErrorCode, TOO_LITTLE_CASH);
  EXPECT_EQ(status().m_sEnergy, 54);
}

}  // namespace

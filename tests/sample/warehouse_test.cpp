/*
 * Bob sells items to stores and pays for warehouse space, and the tests compare the error code of
 * each answer with the packets logged on the way and the balance in his account. The fixture
 * builds a new server for each test, so the sums start from the sample's numbers.
 */
#include "protocol/messages/item_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_items.h"

namespace {

struct ServedWarehouse : testing::Test {
  auto& status() { return server.account("bob").m_User.m_StatusInfo; }
  int sell(std::uint32_t uid, int count, const char* store = "HTown_My") {
    const CPacket_RESELL_ITEM_REQ request{StoreCID::names().value(store), uid, count};
    return bob.ask<CPacket_RESELL_ITEM_RES>(request).m_sErrorCode;
  }

  // Bob connects to this server, so it has to be declared, and thus built, before him.
  SampleServer server;
  Peer bob{server, "bob", "veteran"};
};

TEST_F(ServedWarehouse, AStoreTakesWhatThereIsForItsOwnPrice) {
  constexpr std::uint32_t FANGS = 1;
  const std::string before = worldText(server->world());
  for (const auto& [uid, count] : {std::pair{FANGS, 0}, {FANGS, -1}, {FANGS, 13}, {999u, 1}, {NOTCHED_SWORD, 1}})
    EXPECT_EQ(sell(uid, count), NO_SUCH_ITEM) << uid << ' ' << count;
  EXPECT_EQ(sell(FANGS, 1, "no such store"), NO_SUCH_ITEM);
  EXPECT_EQ(worldText(server->world()), before);

  // Reading the log also empties it, which keeps the refused requests out of the next reading.
  server.log();
  EXPECT_EQ(sell(FANGS, 2), 0);
  EXPECT_EQ(server.log(), "RESELL_ITEM_REQ UPDATE_ITEM_S_NOTIFY UPDATE_STATUS RESELL_ITEM_RES ");
  EXPECT_EQ(status().m_nBrem, 5000 + 2 * 12);
  EXPECT_EQ(sell(BROOK_SWORD, 1, "HTown_Generalstore"), 0);
  EXPECT_EQ(status().m_nBrem, 5024 + 1200) << "it has no bonus for weapons";
}

TEST_F(ServedWarehouse, GrowsForCrystals) {
  const auto extend = [&] {
    return bob.ask<CPacket_UPGRADE_ITEM_SLOT_RES>(CPacket_UPGRADE_ITEM_SLOT_REQ{}).m_sErrorCode;
  };
  // 29 pays for one extension and leaves too little for a second.
  status().m_nCash = 29;
  server.log();
  EXPECT_EQ(extend(), 0);
  EXPECT_EQ(server.log(), "UPGRADE_ITEM_SLOT_REQ UPDATE_STATUS UPDATE_STATUS UPGRADE_ITEM_SLOT_RES ");
  EXPECT_EQ(status().m_sMaxItemSlotCount, 50);
  EXPECT_EQ(extend(), TOO_LITTLE_CASH);
}

}  // namespace

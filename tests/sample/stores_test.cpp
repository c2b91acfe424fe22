/*
 * Buys goods from a sample server's stores and checks the traffic of each purchase: a successful
 * one sends its notices before the answer, a refused one sends the answer alone. The tests set the
 * buyer's means directly in the account, so each purchase meets exactly the funds or the lack that
 * it needs.
 */
#include "protocol/messages/item_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_items.h"
#include "support/stages/player_stage.h"

namespace {

struct Stores : testing::Test, PlayerStage {
  int buy(const char* store, const char* goods) {
    bob.send(CPacket_BUY_GOODS_REQ{StoreCID::names().value(store), StoreGoodsCID::names().value(goods)});
    return bob.await<CPacket_BUY_GOODS_RES>().m_sErrorCode;
  }
  Account& buyer() { return server.account("bob"); }
  // Returns a reference, so tests can change single values and also put a whole saved status back.
  auto& status() { return buyer().m_User.m_StatusInfo; }

  // Built on the server that PlayerStage brings along; as a base, it is ready before this member.
  Peer bob{server, "bob", "neighbour"};
};

TEST_F(Stores, NoticesComeBeforeTheAnswer) {
  // Pays for the pearl, which costs goods instead of money: hence two item notices and no
  // UPDATE_STATUS. Without this stack the same purchase is refused below.
  buyer().m_vecStack.push_back({itemNamed("silver_dace"), 50, 4});
  status().m_nFellowPoint = 320;
  server.log();
  EXPECT_EQ(buy("HTown_Generalstore", "ilse_rope"), 0);
  EXPECT_EQ(server.log(), "BUY_GOODS_REQ UPDATE_STATUS UPDATE_ITEM_S_NOTIFY BUY_GOODS_RES ");
  EXPECT_EQ(buy("Mpolis_Weaponstore", "arms_barn_beam"), 0);
  EXPECT_EQ(server.log(), "BUY_GOODS_REQ UPDATE_STATUS UPDATE_ITEM_W_NOTIFY BUY_GOODS_RES ");
  EXPECT_EQ(buy("MPolis_Accessorystore", "pearl_bog_pearl"), 0);
  EXPECT_EQ(server.log(), "BUY_GOODS_REQ UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_S_NOTIFY BUY_GOODS_RES ");
  EXPECT_EQ(buy("MPolis_Generalstore", "city_tamsin"), 0);
  EXPECT_EQ(server.log(), "BUY_GOODS_REQ UPDATE_STATUS ADD_FELLOW_RES BUY_GOODS_RES ");
  EXPECT_EQ(status().m_nFellowPoint, 20);
}

TEST_F(Stores, ARefusedPurchaseChangesNothing) {
  // Goods of another store are refused just like unknown ones. The last row grants 300 points, the
  // full price, because otherwise the lack of points would be reported instead of the lack of
  // room.
  const struct {
    const char *store, *goods;
    int code;
    std::function<void()> spoil;
  } cases[] = {
      {"HTown_Generalstore", "ilse_rope", TOO_LITTLE_BREM, [this] { status().m_nBrem = 14; }},
      {"HTown_Generalstore", "ilse_bog_pearl", TOO_LITTLE_CASH, [this] { status().m_nCash = 7; }},
      {"MPolis_Accessorystore", "pearl_bog_pearl", TOO_LITTLE_MATERIAL, [] {}},
      {"MPolis_Generalstore", "city_tamsin", TOO_LITTLE_MATERIAL, [] {}},
      {"Mpolis_Weaponstore", "ilse_rope", NO_SUCH_ITEM, [] {}},
      {"HTown_Generalstore", "no such goods", NO_SUCH_ITEM, [] {}},
      {"Mpolis_Weaponstore", "arms_barn_beam", WAREHOUSE_FULL, [this] { status().m_sMaxItemSlotCount = 1; }},
      {"MPolis_Generalstore", "city_tamsin", FELLOWS_FULL,
       [this] { status().m_nFellowPoint = 300, status().m_sMaxFellowSlotCount = 1; }},
  };
  for (const auto& [store, goods, code, spoil] : cases) {
    SCOPED_TRACE(goods);
    // A copy taken before the spoiling, so that no row inherits the shortage of the one before it.
    const auto before = status();
    spoil();
    server.log();
    EXPECT_EQ(buy(store, goods), code);
    EXPECT_EQ(server.log(), "BUY_GOODS_REQ BUY_GOODS_RES ");
    status() = before;
  }
}

}  // namespace

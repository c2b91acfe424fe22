/*
 * Upgrades gear on a sample server and checks both outcomes: a refusal leaves the whole world as
 * it was, and a success takes the price and the materials and replaces the old item with a new
 * one. Each upgrade empties the log first, so the transcript read afterwards covers that request
 * alone.
 */
#include "base/lists/lookup.h"
#include "protocol/messages/item_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_items.h"

namespace {

struct ServedUpgrades : testing::Test {
  // The uids run on from 900, so the stacks get 901 and 902. The scrap comes last, which a test
  // relies on when it changes the last stack.
  ServedUpgrades() { give("whetstone", 8), give("iron_scrap", 8); }
  Account& account() { return server.account("bob"); }
  void give(const char* item, int count) { account().m_vecStack.push_back({itemNamed(item), ++uid, count}); }
  CPacket_UPGRADE_ITEM_RES upgrade(std::uint32_t gear) {
    server.log();
    return bob.ask<CPacket_UPGRADE_ITEM_RES>(CPacket_UPGRADE_ITEM_REQ{gear});
  }

  SampleServer server;
  Peer bob{server, "bob", "veteran"};
  std::uint32_t uid = 900;
};

TEST_F(ServedUpgrades, ARefusalChangesNothing) {
  const auto expectRefusal = [&](std::uint32_t gear, int code) {
    // Compares the text of the entire world, so a change outside bob's account would be noticed
    // too.
    const std::string before = worldText(server->world());
    EXPECT_EQ(upgrade(gear).m_sErrorCode, code);
    EXPECT_EQ(worldText(server->world()), before);
  };
  expectRefusal(999, NO_SUCH_ITEM);
  expectRefusal(BROOK_SWORD, RECIPE_CLOSED);
  // One short of the price of 600. With exactly 600 the check of the money passes, and the missing
  // material is reported instead.
  account().m_User.m_StatusInfo.m_nBrem = 599;
  expectRefusal(NOTCHED_SWORD, TOO_LITTLE_TO_CRAFT);
  account().m_User.m_StatusInfo.m_nBrem = 600;
  account().m_vecStack.back().m_nstack = 3;
  expectRefusal(NOTCHED_SWORD, TOO_LITTLE_MATERIAL);
}

TEST_F(ServedUpgrades, AWornItemGivesItsPlaceToItsBetterFormUnlessThatAsksTooMuch) {
  const auto answer = upgrade(NOTCHED_SWORD);
  EXPECT_EQ(answer.m_sErrorCode, 0);
  // The old item is taken off before it goes, and the new one is put on only after it has arrived.
  EXPECT_EQ(server.log(),
            "UPGRADE_ITEM_REQ UPDATE_STATUS UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_S_NOTIFY UPDATE_ITEM_W_UNEQUIP_NOTIFY "
            "UPDATE_ITEM_W_NOTIFY UPDATE_ITEM_W_NOTIFY UPDATE_ITEM_W_EQUIP_NOTIFY UPGRADE_ITEM_RES ");
  EXPECT_EQ(account().m_User.m_StatusInfo.m_nBrem, 5000 - 600);
  EXPECT_FALSE(kv_FirstWith(account().m_vecGear, &CItemWData::m_uid, NOTCHED_SWORD));
  const CItemWData* const made = kv_FirstWith(account().m_vecGear, &CItemWData::m_uid, answer.m_NewItemUID);
  ASSERT_TRUE(made);
  EXPECT_EQ(std::tuple(int(made->m_cid), made->m_nstack, made->m_nsharpness),
            std::tuple(int(itemNamed("brook_sword")), 0, 200));

  // At this level the better form may not be worn: it moves from place 0, the worn one, to place
  // 1.
  account().m_User.m_UserBasicInfo.m_sLevel = 4;
  account().m_vecGear = {{itemNamed("notched_sword"), NOTCHED_SWORD, 0}};
  EXPECT_EQ(upgrade(NOTCHED_SWORD).m_sErrorCode, 0);
  EXPECT_EQ(account().m_vecGear.front().m_nstack, 1);
}

}  // namespace

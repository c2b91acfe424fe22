/*
 * Checks the functions that give and take a player's belongings, first called directly on a
 * session and then through the packets for equipping. The pattern is the same throughout: refused
 * calls come first and must leave no trace, neither a message nor a change, and the accepted ones
 * follow. Limits are set just above what the veteran holds, so that one or two gifts reach them.
 */
#include "server/game/belongings.h"

#include "player/buff_models.h"
#include "player/items/equip_helper.h"
#include "player/status_model.h"
#include "protocol/messages/item_messages.h"
#include "server/game/refusals.h"
#include "support/peer.h"
#include "support/sample_items.h"
#include "support/stages/player_stage.h"

namespace {

// The veteran uses 5 slots.
struct Belongings : testing::Test, PlayerStage {
  // The limits leave two item slots and one fellow slot free. They are set before the login, and
  // the log is emptied after it, so that sent() starts with what the test itself causes.
  void SetUp() override {
    account().m_User.m_StatusInfo.m_sMaxItemSlotCount = 7;
    account().m_User.m_StatusInfo.m_sMaxFellowSlotCount = int(account().m_vecFellow.size()) + 1;
    ASSERT_TRUE(logIn());
    server.log();
  }
  Session& session() { return *server->sessionOf("ann"); }
  // Settles first, so that messages still on their way are in the log. Reading the log also
  // empties it, so each call returns what came since the last one.
  std::string sent() { return server.settle(), server.log(); }
};

TEST_F(Belongings, ItemsFillTheSlotsAsTheClientCountsThem) {
  const kv_ItemModel& items = kv_UserDB::ItemModel();
  const ItemCID fang = itemNamed("wolf_fang");
  const CItemWEffectData bonuses{.m_natkUp = 2};
  // The bow takes the sixth of the seven slots. Its bonus is handed in, so the value read back
  // below is known to be 2.
  const std::uint32_t bow = giveItem(session(), itemNamed("ash_bow"), 1, 0, &bonuses).uid;
  // Stacks hold 99. The 12 fangs already there and these 186 make 198, two full stacks: the first
  // keeps uid 1 and the second takes the last slot.
  EXPECT_EQ(giveItem(session(), fang, 2 * 99 - 12).uid, 1u);
  EXPECT_EQ(sent(), "UPDATE_ITEM_W_EFFECT_NOTIFY UPDATE_ITEM_W_NOTIFY UPDATE_ITEM_S_NOTIFY ");
  EXPECT_EQ(items.GetWarehouseSlotSize(), 7);
  EXPECT_EQ(dynamic_cast<kv_EquipableItemBase&>(*items.GetItem(bow)).addATK_Random(), 2);

  EXPECT_EQ(giveItem(session(), fang).code, WAREHOUSE_FULL);
  EXPECT_EQ(giveItem(session(), itemNamed("ash_bow")).code, WAREHOUSE_FULL);
  EXPECT_EQ(giveItem(session(), -7).code, NO_SUCH_ITEM);
  // 199 is one more than the fangs held, and the bow is there once, not twice. A negative count is
  // refused too, or taking would turn into giving.
  for (const auto& [uid, count] : {std::pair{1u, 199}, {1u, -1}, {NOTCHED_SWORD, 1}, {bow, 2}, {999u, 1}})
    EXPECT_EQ(takeItem(session(), uid, count), NO_SUCH_ITEM) << uid;
  EXPECT_EQ(sent(), "");

  EXPECT_EQ(giveItem(session(), itemNamed("fat_worm"), 3).code, 0);  // its stack has room
  EXPECT_EQ(takeItem(session(), 1, 198), 0);
  EXPECT_EQ(takeItem(session(), bow), 0);
  server.settle();
  // Both stacks of fangs and the bow are gone, and the worms have grown from 5 to 8. Four of seven
  // slots are in use, which leaves three.
  EXPECT_EQ(shown(items.GetWarehouse()), "2x2 3x8 103x1 104x1 ");
  EXPECT_EQ(freeSlots(account()), 3);
  EXPECT_EQ(account().m_vecBonus.size(), 2u);
}

TEST_F(Belongings, MoneyCouponsAndFellowsChangeOnlyWhenTheyCan) {
  EXPECT_EQ(pay(session(), UpdateStatusType::Brem, 5001), TOO_LITTLE_BREM);
  EXPECT_EQ(pay(session(), UpdateStatusType::Cash, 201), TOO_LITTLE_CASH);
  EXPECT_NE(pay(session(), UpdateStatusType::Brem, -1), 0);
  EXPECT_EQ(takeFellow(session(), 5), NO_SUCH_FELLOW);
  EXPECT_EQ(sent(), "");

  const FellowCID bram = FellowCID::names().value("bram");
  const CouponCID coupon = CouponCID::names().value("rich_day");
  // Exactly the whole balance may be spent: 5000 was accepted where 5001 was not.
  EXPECT_EQ(pay(session(), UpdateStatusType::Brem, 5000), 0);
  EXPECT_EQ(pay(session(), UpdateStatusType::Cash, 50), 0);
  giveCoupon(session(), coupon, 3);
  const Given fellow = giveFellow(session(), bram);
  // The limit was one above the fellows held, and bram has just taken that place.
  EXPECT_EQ(giveFellow(session(), bram).code, FELLOWS_FULL);
  // Two fellows leave, one with the flag and one without, yet the log below has a single
  // DEL_FELLOW_RES.
  EXPECT_EQ(takeFellow(session(), fellow.uid, true), 0);
  EXPECT_EQ(takeFellow(session(), 0x10000001), 0);
  EXPECT_EQ(sent(), "UPDATE_STATUS UPDATE_STATUS UPDATE_COUPON_NOTIFY ADD_FELLOW_RES DEL_FELLOW_RES ");
  EXPECT_EQ(account().m_vecFormation.size(), 1u);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Brem(), 0);
  EXPECT_EQ(kv_UserDB::UserStatusModel().Cash(), 150);
  EXPECT_EQ(kv_UserDB::CouponModel().FindCouponByCID(coupon)->m_nstack, 5);
}

TEST(Dressing, IsRefusedWithoutAChangeForWhatDoesNotFit) {
  constexpr std::uint32_t BOW = 201, CROWN = 202, CHARM = 203, BROOCH = 204;
  SampleServer server;
  Account& account = server.add("bob", "veteran");
  // The keys must stay in the order of the constants above, since the uids 201 to 204 are handed
  // out by counting.
  for (std::uint32_t uid = BOW; const char* key : {"ash_bow", "flower_crown", "pebble_charm", "feather_brooch"})
    account.m_vecGear.push_back({itemNamed(key), uid++, 1});
  account.m_vecGear.push_back({itemNamed("copper_ring"), 211});
  // The veteran's 5 slots and the four new pieces make 9. Putting on the charm brings that to 8,
  // just full, and the ring counts for none.
  account.m_User.m_StatusInfo.m_sMaxItemSlotCount = 8;
  Peer bob(server, "bob");
  const auto equip = [&](std::uint32_t uid) {
    return bob.ask<CPacket_EQUIP_ITEM_RES>(CPacket_EQUIP_ITEM_REQ{0, uid}).m_sErrorCode;
  };
  const auto unequip = [&](std::uint32_t uid) {
    return bob.ask<CPacket_UNEQUIP_ITEM_RES>(CPacket_UNEQUIP_ITEM_REQ{0, uid}).m_sErrorCode;
  };
  const auto swap = [&](std::uint32_t on, std::uint32_t off) {
    return bob.ask<CPacket_SWAP_ITEM_RES>(CPacket_SWAP_ITEM_REQ{0, on, off}).m_sErrorCode;
  };
  ASSERT_EQ(equip(CHARM), 0);
  // The whole world as text, so that a change made by any refused request below would show in the
  // comparison.
  const std::string before = worldText(server->world());

  EXPECT_EQ(equip(999), NO_SUCH_ITEM);
  EXPECT_EQ(equip(CHARM), NO_SUCH_ITEM);
  EXPECT_EQ(equip(CROWN), kv_EquipRefusal::GENDER);
  EXPECT_EQ(equip(BROOK_SWORD), kv_EquipRefusal::SLOT);  // it is taken
  EXPECT_EQ(equip(BROOCH), kv_EquipRefusal::SLOT);       // a swordsman wears three accessories
  EXPECT_EQ(unequip(BROOK_SWORD), NO_SUCH_ITEM);
  EXPECT_EQ(unequip(CHARM), WAREHOUSE_FULL);
  EXPECT_EQ(swap(BOW, NOTCHED_SWORD), kv_EquipRefusal::CLASS);
  EXPECT_EQ(swap(BROOK_SWORD, CHARM), kv_EquipRefusal::SLOT);
  EXPECT_EQ(swap(BROOK_SWORD, BROOK_SWORD), NO_SUCH_ITEM);
  EXPECT_EQ(worldText(server->world()), before);

  EXPECT_EQ(swap(BROOCH, CHARM), 0);  // needs no room
  // The hat leaves storage and so frees the slot that the brooch needs in the next line.
  EXPECT_EQ(equip(STRAW_HAT), 0);
  EXPECT_EQ(unequip(BROOCH), 0);
}

}  // namespace

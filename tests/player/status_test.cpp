/*
 * Drives the player's models with server messages and checks the values and events that come out.
 * Each fixture joins gtest with the player stage; a test names the events to hear, hands over
 * packets, compares getters with expected values and takes the noted events as one text. Taking
 * empties the notes, so each comparison covers only what was raised since the last one.
 */
#include <gtest/gtest.h>

#include <climits>

#include "player/buff_models.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "protocol/messages/entity_messages.h"
#include "protocol/messages/shop_messages.h"
#include "support/stages/player_stage.h"

namespace {

using Event = kv_EventType_UserStatus;

struct Status : testing::Test, PlayerStage {
  kv_UserStatusModel& player = kv_UserDB::UserStatusModel();
};

TEST_F(Status, TheLoginTakesNoGuildAndNoLevelBelowOneButALevelUpTakesAll) {
  CLoginUserData& user = account().m_User;
  user.m_UserBasicInfo.m_sLevel = 0;
  user.m_UserBasicInfo.m_nReceiveFriendPoint = 30;
  events.hear(Event::INITSTATUS, Event::LEVEL_UP);
  EXPECT_EQ(player.UserName(), "");
  ASSERT_TRUE(logIn());
  EXPECT_EQ(events.take(), "login ");
  EXPECT_EQ(player.Level(), 1);
  EXPECT_EQ(player.CloneUserData().m_wstrGuildName, "");
  EXPECT_TRUE(player.IsValidReceiveFP());
  player.SetCheckReceiveFP();

  // This level up is for another UID and carries an empty user record. Had it been taken, the name
  // would no longer be "ann".
  push(CPacket_LEVEL_UP{.m_UserUID = player.UID() + 1});
  EXPECT_EQ(player.UserName(), "ann");
  // The player's own level up replaces the record just as it comes: level 0 is not lifted to 1 and
  // the guild name arrives, unlike at the login.
  push(CPacket_LEVEL_UP{.m_UserUID = player.UID(), .m_LoginUserData = user});
  EXPECT_EQ(events.take(), "lvup ");
  EXPECT_EQ(player.Level(), 0);
  EXPECT_EQ(player.CloneUserData().m_wstrGuildName, "Lamplighters");
  EXPECT_FALSE(player.IsValidReceiveFP());
}

TEST_F(Status, EachTypeOfNoticeChangesItsOwnValuesAndOnlyThePlayers) {
  ASSERT_TRUE(logIn());
  events.hear(Event::STATUS_PSERVER, Event::MAX_ITEM_SLOT);
  // A snapshot by name, so that one comparison also catches a value that should have stayed as it
  // was.
  const auto values = [this] {
    const CActorBasicData& actor = player.userData().m_UserBasicInfo.m_ActorBasicInfo;
    return std::map<std::string, int>{
        {"hp", actor.m_nHp},
        {"maxHp", actor.m_nMaxHp},
        {"brem", player.Brem()},
        {"cash", player.Cash()},
        {"energy", player.Energy()},
        {"maxEnergy", player.MaxEnergy()},
        {"exp", player.Exp()},
        {"classExp", player.ClassExp()},
        {"slots", player.MaxItemSlot()},
        {"slotLevel", player.ItemSlotLevel()},
        {"warehouse", kv_UserDB::ItemModel().GetWarehouseMaxSlotSize()},
        {"fellows", player.MaxFellowSlot()},
        {"fellowLevel", player.FellowSlotLevel()},
        {"friendPoints", player.FriendPoint()},
        {"fishingExp", player.FishingLevelExp()},
        {"lure", player.FishingLureCID()},
        {"fellowPoints", player.FellowPoint()},
    };
  };
  // Which parameter each value takes.
  std::map<int, std::map<std::string, int>> changes = {
      {0, {{"hp", 1}, {"maxHp", 2}}},
      {1, {{"hp", 1}, {"maxHp", 2}}},
      {3, {{"brem", 1}}},
      {4, {{"cash", 1}}},
      {5, {{"energy", 1}, {"maxEnergy", 2}}},
      {7, {{"exp", 1}}},
      {8, {{"classExp", 1}}},
      {10, {{"slots", 1}, {"warehouse", 1}, {"slotLevel", 2}}},
      {11, {{"fellows", 1}, {"fellowLevel", 2}}},
      {18, {{"friendPoints", 1}}},
      {19, {{"fishingExp", 1}}},
      {20, {{"lure", 1}}},
      {21, {{"fellowPoints", 1}}},
  };
  // A type missing from the table, such as 2 or 6, gets an empty entry from operator[] and so must
  // change nothing and raise nothing.
  for (int type = 0; type < 24; ++type) {
    auto expected = values();
    // Type 5, for example, gives energy 1051 and maxEnergy 1052. No two types share a number, so a
    // value left by an earlier type cannot pass for a new one.
    for (const auto& [name, parameter] : changes[type]) expected[name] = 1000 + type * 10 + parameter;
    CPacket_UPDATE_STATUS notice{player.UID(), 0, std::uint32_t(type), 0, 1001 + type * 10, 1002 + type * 10, 3};
    deliver(notice);
    // The repeat goes to another UID with a different first parameter. For type 3 brem must stay
    // 1031; 1032 would mean that the UID was ignored.
    ++notice.m_UserUID, ++notice.m_nParam1;
    deliver(notice);
    EXPECT_EQ(values(), expected) << type;
    const std::string raised = changes[type].empty() ? "" : "statuspserver(" + std::to_string(type) + ") ";
    EXPECT_EQ(events.take(), (type == 10 ? "maxitemslot " : "") + raised);
  }

  auto expected = values();
  expected["maxHp"] = 9, expected["hp"] = 8, expected["maxEnergy"] = 7;
  deliver(CPacket_UPDATE_STATUS_EX{.m_ActorUID = player.UID(), .m_nMAXHP = 9, .m_nHP = 8, .m_sMaxEnergy = 7});
  // Names another actor and carries zeros, which would wipe the three values just set if it were
  // taken.
  deliver(CPacket_UPDATE_STATUS_EX{.m_ActorUID = 5});
  EXPECT_EQ(values(), expected);
  EXPECT_EQ(events.take(), "");
}

struct Bonuses : testing::Test, PlayerStage {
  Bonuses() {
    using Coupon = kv_EventType_Coupon;
    events.hear(kv_EventType_Buff::UPDATE_BUFF, Coupon::INIT_COUPON, Coupon::UPDATE_COUPON, Coupon::EXPIRE_COUPON,
                Coupon::UPDATE_COUPON_BUFF);
  }
};

TEST_F(Bonuses, BuffsAreOneOfATypeAndEndWithZero) {
  const kv_BuffModel& buffs = kv_UserDB::BuffModel();
  // Type 8 comes twice and the later 700 wins, while 9 is not kept because its value is negative.
  // That leaves 8 and 2.
  deliver(CPacket_UPDATE_BUFF_NOTIFY{{{8, 1500}, {9, -5}, {2, 100}, {8, 700}}});
  EXPECT_EQ(buffs.GetBuffListData().size(), 2u);
  EXPECT_EQ(buffs.GetBuffData(kv_BuffModel::ATTACK)->m_nvalue, 700);
  deliver(CPacket_UPDATE_BUFF_NOTIFY{{{8, 0}}});
  // An empty notice removes nothing, as buff 2 shows below, but it still raises the event.
  deliver(CPacket_UPDATE_BUFF_NOTIFY{});
  EXPECT_FALSE(buffs.GetBuffData(8));
  EXPECT_TRUE(buffs.GetBuffData(2));
  EXPECT_EQ(events.take(), "updatebuff updatebuff updatebuff ");
}

TEST_F(Bonuses, APageNoticesThatALoadHasBroughtNone) {
  const unsigned before = kv_UserDB::changes();
  kv_UserDB::BuffModel().ClearAll();
  const unsigned between = kv_UserDB::changes();
  kv_UserDB::CouponBuffModel().ClearAll();
  EXPECT_TRUE(before != between && between != kv_UserDB::changes());
}

TEST_F(Bonuses, CouponsAreSilentUntilAListHasEndedWell) {
  const kv_CouponModel& coupons = kv_UserDB::CouponModel();
  deliver(CPacket_UPDATE_COUPON_NOTIFY{{{1, 3}, {2, 0}}});
  // A failed answer does not end the list, so the next update is stored without an event too.
  deliver(CPacket_COUPON_INFO_RES{-1});
  deliver(CPacket_UPDATE_COUPON_NOTIFY{{{1, 4}}});
  EXPECT_EQ(events.take(), "");
  EXPECT_EQ(coupons.FindCouponByCID(1)->m_nstack, 4);
  deliver(CPacket_COUPON_INFO_RES{});
  // Stack 0 removes coupon 1, and the 0 for the unknown coupon 3 below adds nothing, so only
  // coupon 2 is left.
  deliver(CPacket_UPDATE_COUPON_NOTIFY{{{1, 0}, {2, 1}}});
  deliver(CPacket_UPDATE_COUPON_NOTIFY{{{3, 0}}});
  EXPECT_EQ(events.take(), "initcoupon updatecoupon([2]) updatecoupon([1]) ");  // each has its own notice's records
  // Coupons outlast the clearing of the whole database.
  kv_UserDB::ClearAll();
  ASSERT_EQ(coupons.GetCouponListData().size(), 1u);
  EXPECT_TRUE(coupons.FindCouponByCID(2));
}

TEST_F(Bonuses, EachCouponBuffCountsDownFromItsOwnNotice) {
  const kv_CouponBuffModel& buffs = kv_UserDB::CouponBuffModel();
  const auto left = [&](int i) {
    return std::array{buffs.GetRemainDay(i), buffs.GetRemainHour(i), buffs.GetRemainMinute(i)};
  };
  // 90061 seconds are one day, one hour, one minute and one second; the odd second is not shown.
  // Buff 9 has no time left and takes no index.
  deliver(CPacket_UPDATE_COUPON_BUFF_NOTIFY{{{1, 86400 + 3600 + 61}, {9, 0}}});
  EXPECT_EQ(events.take(), "updatecouponbuff ");
  EXPECT_EQ(left(0), (std::array{1, 1, 1}));
  clock.advance(60000);
  deliver(CPacket_UPDATE_COUPON_BUFF_NOTIFY{{{2, 180}}});
  EXPECT_EQ(events.take(), "expirecoupon updatecouponbuff ");
  EXPECT_EQ(left(0), (std::array{1, 1, 0}));
  EXPECT_EQ(left(1), (std::array{0, 0, 3}));

  // Without buff 1, buff 2 moves down to index 0. Its 180 seconds less the 300 that pass give
  // -120, hence -2 minutes: the count is not held at zero.
  deliver(CPacket_UPDATE_COUPON_BUFF_NOTIFY{{{1, 0}}});
  clock.advance(300000);
  EXPECT_EQ(left(0), (std::array{0, 0, -2}));
  for (const int outside : {1, -1, INT_MIN}) EXPECT_EQ(left(outside), (std::array{0, 0, 0}));
}

}  // namespace

// Fishing and the lotteries.

#include <gtest/gtest.h>

#include <climits>
#include <list>

#include "data/data_factory.h"
#include "data/tables/items/premium_store_tables.h"
#include "data/tables/world/fishing_tables.h"
#include "files/local_storage.h"
#include "player/pastimes/fishing_model.h"
#include "player/pastimes/gacha_model.h"
#include "protocol/messages/fishing_messages.h"
#include "protocol/messages/shop_messages.h"
#include "support/changed_row.h"
#include "support/stages/player_stage.h"

namespace {

// The device's storage remembers which kinds were seen, so clearing the model alone does not make
// a fish new again. A row reads as fish, size, count.
TEST(Fishing, AFishIsNewOnceOnADeviceAndARecordWheneverItGrows) {
  PlayerStage stage;
  kv_FishingModel& model = kv_UserDB::FishingModel();
  const auto marks = [&] { return std::pair(model.IsFishNewCatch(1), model.IsFishNewRecord(1)); };

  // Rows with id 0 or below are dropped: of these three only fish 1 is kept, which makes one kind.
  model.UpdateFishInfoList({0, {{1, 100, 1}, {0, 5, 5}, {-3, 5, 5}}});
  EXPECT_EQ(model.GetFishTypeCatchCount(), 1);
  EXPECT_EQ(marks(), std::pair(true, true));
  // The order matters here. A record mark taken down while the catch mark is still up is found up
  // again afterwards, so it is cleared a second time once the catch mark is down.
  model.SetFishNewRecordState(1, false), model.SetFishNewCatchState(1, false);
  EXPECT_EQ(marks(), std::pair(false, true));
  model.SetFishNewRecordState(1, false);

  // With the model emptied there is no earlier size to beat, so the 200 that follows sets a size
  // without raising the record mark, and an equal 200 raises none either. Only 201 does.
  model.ClearAll(), kv_LocalStorage::reset();
  model.UpdateFishInfo({1, 200, 2});
  model.UpdateFishInfo({1, 200, 3});
  EXPECT_EQ(marks(), std::pair(false, false));
  // The count in a row replaces the one before it: 2 and then 3 give 3, not 5.
  EXPECT_EQ(model.GetFishCatchCount(), 3);
  model.UpdateFishInfo({1, 201, 4});
  EXPECT_EQ(marks(), std::pair(false, true));

  // The sum over the kinds stops at INT_MAX instead of overflowing: 4 + INT_MAX would wrap to a
  // negative total.
  model.UpdateFishInfo({2, 1, INT_MAX});
  EXPECT_EQ(model.GetFishCatchCount(), INT_MAX);
  const auto* pond = model.GetFishSpawnInfo(FishingPlaceCID::names().value("mill_pond"));
  EXPECT_EQ(model.GetFishListTypeCatchCount(pond->m_vecFish), 2);
}

TEST(Fishing, ABestRecordIsKeptWithItsTime) {
  PlayerStage stage;
  kv_FishingModel& model = kv_UserDB::FishingModel();
  model.UpdateBestRecord(1, "bob", 300);
  const auto first = model.GetFishRecordLatestTime(1);
  // The record's time is taken from the clock when the record arrives, so the two differ by
  // exactly these 5000 ms. A fish without a record answers 0.
  stage.clock.advance(5000);
  model.UpdateBestRecordInfo({0, 1, "eve", 310});
  EXPECT_EQ(
      std::tuple(model.GetFishRecordName(1), model.GetFishRecordSize(1), model.GetFishRecordLatestTime(1) - first),
      std::tuple("eve", 310, 5000));
  EXPECT_EQ(model.GetFishRecordLatestTime(2), 0);
}

// The sample sells 1 and 7 for premium currency, 2 for friend points, 3 for an item and 4 for fellow points; 5 and 6
// are coupons.
class Lottery : public testing::Test, public PlayerStage {
 protected:
  // Writes the item ids of each category in display order and closes the category with a bar, so
  // an empty one still shows: "1|32|5|||" is five categories, the last two empty.
  std::string categories() const {
    std::string text;
    for (const auto& offers : model.GetStoreData()) {
      for (const auto& offer : offers) text += std::to_string(offer->data->m_cidKey);
      text += '|';
    }
    return text;
  }
  std::pair<bool, bool> newAndBonus() const { return {model.IsNewGacha(), model.IsBonusOpen()}; }
  kv_GachaModel& model = kv_UserDB::GachaModel();
};

TEST_F(Lottery, TheServerSaysWhichLotteriesShowAndTheTableWhichCoupons) {
  // Both rows are switched off in the table, but only coupon 6 disappears; lottery 1 still shows,
  // since the switch does not apply to lotteries.
  ChangedRow lottery(kv_DataFactory::CashItem().Get(1)), coupon(kv_DataFactory::CashItem().Get(6));
  lottery->m_Activation_Switch = coupon->m_Activation_Switch = false;
  model.UpdateInfo();
  EXPECT_EQ(categories(), "17|23|5||4|");
  // Lotteries 7 and 4 go because the list lacks them, and 9999 has no row in the table. Order 8
  // puts 3 before 2 with its 9. Coupon 5 stays without being listed.
  model.SetGachaListData({0, 7, {{2, 9}, {3, 8}, {1, 1}, {9999}}}, false);
  EXPECT_EQ(categories(), "1|32|5|||");
  EXPECT_EQ(model.GetStoreData()[1][0]->m_serverGachaInfo->m_sDisplayOrder, 8);

  // A failed answer leaves its error code but not its revision, so 7 stands.
  model.SetGachaListData({-3, 8, {{4}}}, false);
  EXPECT_EQ(std::pair(model.GetErrorCode(), model.GetRevision()), std::pair(-3, 7));
  // A successful answer without entries takes over the revision and keeps the offers as they were.
  model.SetGachaListData({0, 9}, false);
  EXPECT_EQ(std::pair(model.GetErrorCode(), model.GetRevision()), std::pair(0, 9));
  EXPECT_FALSE(model.IsUpdateGacha());
  EXPECT_EQ(categories(), "1|32|5|||");
}

TEST_F(Lottery, OnlyTheFirstFourShowAndTheOthersRaiseNoMark) {
  // A list never moves its elements, so the references from emplace_back stay good while it grows.
  std::list<ChangedRow<kv_CashItemInfoType>> rows;
  for (const auto& row : kv_DataFactory::CashItem()) {
    auto& changed = rows.emplace_back(&row);
    changed->m_eShop = CashItemShopType::Lottery;
    changed->m_vecGoodsList.front().m_GoodsCost.m_eCostType = CashItemCreditType::Cash;
  }
  const CCashItemEventData lastButAnEvent{.m_CashItemCID = 1, .m_sDisplayOrder = 6, .m_bIsEvent = true};
  // Sorted by order this gives 2, 4, 6, 5, 3, 1. Items 4 and 6 share order 2, and 4 comes first
  // although the list names it later. The cut after four drops 3 and the event lottery 1, which
  // therefore raises no bonus mark.
  model.SetGachaListData({0, 1, {lastButAnEvent, {2, 1}, {3, 5}, {6, 2}, {5, 4}, {4, 2}}}, false);
  EXPECT_EQ(categories(), "2465|||||");
  EXPECT_EQ(model.GetGachaListData().size(), 4u);
  EXPECT_FALSE(model.IsBonusOpen());
}

TEST_F(Lottery, AnOfferIsNewUntilAListComesWhileTheStoreIsOpen) {
  const CCashItemEventData event{.m_CashItemCID = 1, .m_bIsEvent = true};
  model.SetGachaListData({0, 1, {event}}, false);
  // An empty list with the same revision must not take down the marks the first one raised.
  model.SetGachaListData({0, 1}, false);
  EXPECT_EQ(newAndBonus(), std::pair(true, true));
  // The last argument tells that the store is open, so nothing counts as new. The bonus mark stays
  // up although 1 no longer comes as an event.
  model.SetGachaListData({0, 2, {{1}}}, true);
  EXPECT_EQ(newAndBonus(), std::pair(false, true));
  kv_LocalStorage::reset();
  model.SetGachaListData({0, 2}, false);
  EXPECT_EQ(newAndBonus(), std::pair(false, false));
  model.SetGachaListData({0, 3, {{1}, {2}}}, false);
  EXPECT_EQ(newAndBonus(), std::pair(true, false));
}

}  // namespace

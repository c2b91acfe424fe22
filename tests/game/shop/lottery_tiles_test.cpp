/*
 * Draws lottery offers and their prizes as tiles, and checks the texts that depend on the clock,
 * the time zone, the price in force and the chance. sold() joins an offer from the tables with the
 * terms of a sale, and setData() makes the tile work out its texts anew, so zone and clock have to
 * be set before it. The prices are also read back from the player's data, where drawing the tile
 * leaves them.
 */
#include "base/time/time_helper.h"
#include "data/data_factory.h"
#include "data/tables/items/premium_store_tables.h"
#include "game/shop/goods_tile.h"
#include "game/shop/lottery_tile.h"
#include "player/pastimes/gacha_model.h"
#include "rules/lottery.h"
#include "support/stages/tile_stage.h"

namespace {

const kv_CashItemInfoType& offer(const char* key) {
  return *kv_DataFactory::CashItem().Get(CashItemCID::names().value(key));
}

struct LotteryTiles : TileStage {
  LotteryTiles() : TileStage("shop_lotteries") {}
  // The zone belongs to the whole process, so it is put back to UTC for the tests that follow.
  ~LotteryTiles() override { setZone("UTC"); }

  // The C library takes up a changed TZ for certain only after tzset().
  static void setZone(const char* zone) { setenv("TZ", zone, 1), tzset(); }
  static kv_ListItem sold(const char* key, const CCashItemEventData& sale) {
    const auto row = kv_Make<StoreData>();
    row->data = &offer(key);
    row->m_serverGachaInfo = sale;
    return row;
  }
  static std::string text(const kv_ItemRenderer& tile, const char* id) {
    const auto* const label = tile.FindCustomId<kv_TextLabel>(id);
    // A hidden label counts as empty, whatever text it still holds. The label itself must exist.
    return label->visible() ? label->text() : "";
  }
};

TEST_F(LotteryTiles, SayWhenDrawsComeBackInEveryZone) {
  // More was bought than the limit allows, and the tile must show 0 left of 3 and not -2.
  const CCashItemEventData USED_UP{.m_bIsBuyLimitGacha = true, .m_nBuyLimitCount = 3, .m_nBoughtCount = 5};
  constexpr int MIDNIGHT = 1799971200;  // UTC
  // Draws come back at 6:00 local time. Tokyo is 9 hours ahead, so 20.5 UTC is 5:30 there, and New
  // York is 5 behind in January, so 10.5 UTC is 5:30 too. Less than 30 minutes then remain, shown
  // as 29. At 6:00 sharp the next day counts, with 23 full hours.
  const struct {
    const char* zone;
    double hour;  // UTC
    const char* text;
  } cases[] = {{"UTC", 5.5, "It turns again in 29 min"},     {"UTC", 6, "It turns again in 23 h"},
               {"UTC", 4.5, "It turns again in 1 h"},        {"Asia/Tokyo", 20.5, "It turns again in 29 min"},
               {"Asia/Tokyo", 21, "It turns again in 23 h"}, {"America/New_York", 10.5, "It turns again in 29 min"}};
  auto& tiles = list<kv_TileBillingGachaV1_2>("list_lotteries", {sold("wheel", USED_UP)});
  for (const auto& [zone, hour, expected] : cases) {
    setZone(zone);
    qd_TimeHelper::ReqServerTimeStamp();
    qd_TimeHelper::RecvServerTimeStamp(MIDNIGHT + hour * 3600);
    tiles.GetItemRenderer(0)->setData(sold("wheel", USED_UP));
    EXPECT_EQ(text(*tiles.GetItemRenderer(0), "gacha_label_bottom_hour"), expected) << zone << ' ' << hour;
    EXPECT_EQ(text(*tiles.GetItemRenderer(0), "gacha_label_middle_limit_count"), "0/3");
  }
}

TEST_F(LotteryTiles, SayWhenTheyAreOpenInTheZoneOfThePlayer) {
  constexpr int MIDNIGHT = 1799971200;  // between a Thursday and a Friday, UTC
  // 235 minutes before midnight is 20:05 on Thursday, and 64 hours after it is 16:00 on Sunday. In
  // Tokyo both move on by 9 hours, to Friday 5:05 and Monday 1:00.
  const CCashItemEventData sale{.m_nShowBeginDate = MIDNIGHT - 235 * 60, .m_nShowEndDate = MIDNIGHT + 64 * 3600};
  // An offer that is shown at all times has no dates to tell, so its banner is empty.
  auto& tiles = list<kv_TileBillingGachaV1_2>("list_lotteries", {sold("wheel", {.m_bIsAlwaysShow = true})});
  EXPECT_EQ(text(*tiles.GetItemRenderer(0), "label_banner"), "");
  for (const auto& [zone, expected] : {std::pair("UTC", "1/14 (Thu) 20:05 to 1/17 (Sun) 16:00"),
                                       std::pair("Asia/Tokyo", "1/15 (Fri) 5:05 to 1/18 (Mon) 1:00")}) {
    setZone(zone);
    tiles.GetItemRenderer(0)->setData(sold("wheel", sale));
    EXPECT_EQ(text(*tiles.GetItemRenderer(0), "label_banner"), expected);
  }
}

TEST_F(LotteryTiles, ShowThePriceInForceAndRememberIt) {
  const int now = int(std::time(nullptr));
  // Takes seconds from now, where 0 stands for no date at all. The single draw is cut to 0, a real
  // price that must show as "0" and not be taken for a missing discount.
  const auto cut = [now](int begin, int end) {
    return CCashItemEventData{.m_bIsAlwaysShow = true,
                              .m_nEventBeginDate = begin == 0 ? 0 : now + begin,
                              .m_nEventEndDate = end == 0 ? 0 : now + end,
                              .m_bIsDiscountItem = true,
                              .m_sOneItemDiscountCost = 0,
                              .m_sTenItemDiscountCost = 300};
  };
  // A sale without a beginning is in force, but one without an end is not, so the latter shows the
  // full 50 and 450. Sales to come or already over change nothing either.
  const struct {
    const char* what;
    CCashItemEventData sale;
    const char *once, *tenTimes;
  } cases[] = {{"none", {}, "50", "450"},
               {"since ever", cut(0, 3600), "0", "300"},
               {"without an end", cut(-60, 0), "50", "450"},
               {"to come", cut(3600, 7200), "50", "450"},
               {"over", cut(-60, -30), "50", "450"}};
  auto& tiles = list<kv_TileBillingGachaV1_2>("list_lotteries", {sold("wheel", {})});
  const auto& options = offer("wheel").m_vecGoodsList;
  for (const auto& [what, sale, once, tenTimes] : cases) {
    tiles.GetItemRenderer(0)->setData(sold("wheel", sale));
    EXPECT_EQ(text(*tiles.GetItemRenderer(0), "gacha_label_middle_cost"), once) << what;
    EXPECT_EQ(text(*tiles.GetItemRenderer(0), "gacha_label_bottom_cost"), tenTimes) << what;
    // Asked after setData(), so that the remembered price is the one just drawn. The first option
    // is the single draw, the second the ten draws.
    EXPECT_EQ(std::to_string(kv_UserDB::GachaModel().PriceOf(options[0])), once) << what;
    EXPECT_EQ(std::to_string(kv_UserDB::GachaModel().PriceOf(options[1])), tenTimes) << what;
  }
}

struct PrizeRows : TileStage {
  PrizeRows() : TileStage("shop_prizes") {}
};

TEST_F(PrizeRows, TellWhatThePrizesAreAndTheirExactChances) {
  const auto& prizes = kv_DataFactory::GachaInfo().Get(GachaCID::names().value("wheel"))->m_vecGoodsList;
  const auto row = [&](std::size_t i, int ratio, int total) {
    // Changes the ratio in the table's own row, which prizeChance() reads through prizes[i] just
    // below.
    ChangedRow prize(&prizes[i]);
    prize->m_nGoodsRatio = ratio;
    return kv_ToListItem(GachaGoodsData{{}, &prizes[i], prizeChance(prizes[i], total)});
  };
  auto& rows = list<kv_TileGachaGoods>(
      "list_prizes", {row(0, 29, 10000), row(1, 1, 3), row(2, 1, 1), row(3, 0, 7), row(5, 1250, 1000000)});
  robot.picture("prizes");
  // Two decimals, not rounded up: 1250 in 1000000 is 0.125 % and shows as 0.12%, while 1 in 3
  // shows as 33.33%. A ratio of 0 still gets its row.
  const char* chances[] = {"0.29%", "33.33%", "100.00%", "0.00%", "0.12%"};
  for (int i = 0; i < int(std::size(chances)); ++i)
    EXPECT_EQ(rows.GetItemRenderer(i)->FindCustomId<kv_TextLabel>("label_gacha_goods_percent")->text(), chances[i]);
  expectReusable(rows);
}

}  // namespace

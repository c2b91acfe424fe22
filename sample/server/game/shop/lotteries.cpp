/*
 * Lists the lotteries and sells draws and coupons from the same table. A purchase keeps a fixed
 * order: check compares the client's price and the draws left with the present sale, take collects
 * the price, and only then are prizes drawn and given. List and check both build on saleOf, so
 * they agree on discounts and limits. The account's draw counts feed the limit and the list's
 * revision.
 */
#include "base/lists/lookup.h"
#include "data/data_factory.h"
#include "data/tables/items/premium_store_tables.h"
#include "protocol/messages/shop_messages.h"
#include "rules/lottery.h"
#include "server/game/belongings.h"
#include "server/game/draw.h"
#include "server/game/features.h"
#include "server/game/refusals.h"

namespace {

constexpr int FOR_EVER = INT_MAX;

// All lotteries are always open, at the prices of the table, but for these.
struct Sale {
  std::string_view lottery;
  int onceFor = 0, tenTimesFor = 0;  // while it is cheaper
  int drawsADay = 0;
};
constexpr Sale SALES[] = {{.lottery = "wheel", .onceFor = 40, .tenTimesFor = 360},
                          {.lottery = "wheel_of_mornings", .drawsADay = 3}};

// Limited lotteries open at 6 in the morning.
int today(const Session& session) {
  // Six hours back and the local offset forward, so that the division by a day's seconds steps at
  // 6 local time. With an offset of one hour, 04:30 UTC is 5:30 local, becomes 23:30 and still
  // belongs to the day before.
  const std::time_t now = session.server().settings().date() - 6 * 3600;
  std::tm local{};
  localtime_r(&now, &local);
  return int((now + local.tm_gmtoff) / (24 * 3600));
}

// A count from an earlier day reads as 0, so nothing has to reset it in the morning.
int drawnToday(Session& session, CashItemCID lottery) {
  const LotteryDraws* const drawn = kv_FirstWith(session.account().m_vecDraws, &LotteryDraws::m_Lottery, lottery);
  return drawn && drawn->m_nDay == today(session) ? drawn->m_nCount : 0;
}

void countDraw(Session& session, CashItemCID lottery) {
  // Made before the old record is erased, or each count would start again at 1. One record for
  // each lottery remains.
  const LotteryDraws drawn{lottery, today(session), drawnToday(session, lottery) + 1};
  auto& all = session.account().m_vecDraws;
  std::erase_if(all, [&](const LotteryDraws& old) { return old.m_Lottery == lottery; });
  all.push_back(drawn);
}

CCashItemEventData saleOf(Session& session, const kv_CashItemInfoType& lottery) {
  const std::string name(CashItemCID::names().name(lottery.m_cidKey));
  const std::string& web = session.server().webAddress;
  CCashItemEventData sale{.m_CashItemCID = lottery.m_cidKey,
                          .m_sDisplayOrder = lottery.m_cidKey,
                          .m_bIsAlwaysShow = true,
                          .m_wstrBannerImageUrl = web.empty() ? "" : web + "/banners/" + name + ".png",
                          .m_wstrWebViewUrl = web.empty() ? "NONE" : web + "/pages/wheels"};
  const Sale* const special = kv_FirstWith(SALES, &Sale::lottery, name);
  if (!special) return sale;
  // Limit and discount follow from the numbers alone: 3 draws a day without prices make a limited
  // lottery that is no event, prices of 40 and 360 without a limit the reverse.
  sale.m_bIsBuyLimitGacha = special->drawsADay > 0;
  sale.m_nBuyLimitCount = special->drawsADay;
  sale.m_nBoughtCount = drawnToday(session, lottery.m_cidKey);
  sale.m_bIsEvent = sale.m_bIsDiscountItem = special->onceFor > 0;
  sale.m_nEventEndDate = sale.m_bIsEvent ? FOR_EVER : 0;
  sale.m_sOneItemDiscountCost = special->onceFor;
  sale.m_sTenItemDiscountCost = special->tenTimesFor;
  return sale;
}

// It changes with all that the list tells of the account.
int revision(Session& session) {
  constexpr int MOST_DRAWS = 1000;
  int drawn = 1;
  for (const auto& lottery : kv_DataFactory::CashItem()) drawn += drawnToday(session, lottery.m_cidKey);
  // On day 20000 with two draws made this is 20000003, so a draw or a new day changes it. A day's
  // draws must stay below 1000, or the numbers would run into those of the next day.
  return today(session) * MOST_DRAWS + drawn;
}

void listLotteries(Session& session, const CPacket_CASHITEM_EVENT_LIST_REQ& request) {
  CPacket_CASHITEM_EVENT_LIST_RES answer{.m_nRevision = revision(session)};
  // A client that names the present revision gets the answer with an empty list.
  if (request.m_nRevision != answer.m_nRevision)
    for (const auto& row : kv_DataFactory::CashItem())
      if (row.m_eShop == CashItemShopType::Lottery) answer.m_CashItemVec.push_back(saleOf(session, row));
  session.send(answer);
}

// --- Buying ---

UpdateStatusType currencyOf(CashItemCreditType credit) {
  switch (credit) {
    case CashItemCreditType::Cash:
      return UpdateStatusType::Cash;
    case CashItemCreditType::FriendPoint:
      return UpdateStatusType::FriendPoint;
    case CashItemCreditType::FellowPoint:
      return UpdateStatusType::FellowPoint;
    default:
      return UpdateStatusType::Brem;
  }
}

int take(Session& session, const kv_CashItemCostType& cost, int price) {
  // An item as the price must be caught here, since currencyOf would take it for Brem.
  if (cost.m_eCostType == CashItemCreditType::Item)
    return takeKind(session, ItemCID::names().value(cost.m_CostCID), price);
  return pay(session, currencyOf(cost.m_eCostType), price);
}

// What finds no room goes into the gift box.
CCashItemData give(Session& session, const kv_GachaGoodsDetailType& prize) {
  constexpr std::uint32_t ARRIVED = 1;  // coupons have no uid of their own
  const int cid = prizeCid(prize), count = prize.m_nGoodsCount;
  CCashItemData won{.m_stype = prize.m_eGoodsType, .m_cid = cid, .m_nstack = count};
  if (prize.m_eGoodsType == GachaGoodsType::Coupon) {
    giveCoupon(session, cid, count);
    won.m_uid = ARRIVED;
    return won;
  }
  const bool isItem = isItemPrize(prize.m_eGoodsType);
  won.m_uid = (isItem ? giveItem(session, cid, count) : giveFellow(session, cid)).uid;
  // A uid of 0 means that the prize was not placed. The answer keeps the 0, though the prize now
  // lies in the gift box.
  if (won.m_uid == 0)
    leavePresent(session.server(), session.account(), isItem ? PresentType::Item : PresentType::Fellow, cid, count,
                 "Won at the wheel");
  return won;
}

const kv_GachaInfoType* lotteryOf(const kv_CashItemGoodsDetailType& option) {
  return kv_DataFactory::GachaInfo().Get(GachaCID::names().value(option.m_GoodsCID));
}

kv_List<CCashItemData> draw(Session& session, const kv_CashItemGoodsDetailType& option) {
  const int gender = session.account().m_User.m_UserBasicInfo.m_sGender;
  const auto share = [gender](const auto& prize) {
    // A prize that is not valid for the player's gender stays in the list, but with a share of 0.
    return CheckValidGachaGoods(prize, gender) ? prize.m_nGoodsRatio : 0;
  };
  kv_List<CCashItemData> won;
  for (int i = 0; i < option.m_nGoodsCount; ++i) {
    const auto* const prize = drawByShare(lotteryOf(option)->m_vecGoodsList, share, session.server().settings().dice());
    // When nothing can be drawn the loop ends early, so the answer may list fewer prizes than the
    // option's count.
    if (!prize) break;
    won.push_back(give(session, *prize));
    won.back().m_sorder = i;
  }
  return won;
}

int check(Session& session, const kv_CashItemInfoType* row, const kv_CashItemGoodsDetailType* option, int price) {
  // A missing row gives a missing option too, so past this line both can be dereferenced.
  if (!option) return NO_SUCH_ITEM;
  if (option->m_eGoodsType != CashItemGoodsType::Coupon && !lotteryOf(*option)) return NO_SUCH_ITEM;
  const CCashItemEventData sale = saleOf(session, *row);
  // The client's price must equal the server's exactly; that is why buy can then charge the price
  // from the request.
  if (price != lotteryPrice(*row, *option, sale, session.server().settings().date())) return PRICE_CHANGED;
  return sale.m_bIsBuyLimitGacha && drawsLeft(sale) < option->m_nGoodsCount ? DRAWS_USED_UP : 0;
}

void buy(Session& session, const CPacket_BUY_CASHITEM_REQ& request) {
  const auto* const row = kv_DataFactory::CashItem().Get(request.m_CashItemCID);
  const auto* const option =
      row ? kv_FirstWith(row->m_vecGoodsList, &kv_CashItemGoodsDetailType::m_nGoodsKey, request.m_nGoodsKey) : nullptr;
  CPacket_BUY_CASHITEM_RES answer{check(session, row, option, request.m_nCost), request.m_CashItemCID,
                                  request.m_nGoodsKey};
  // Runs only if the check left 0, and a failed payment ends the purchase below, so nothing is
  // given unpaid.
  if (answer.m_sErrorCode == 0) answer.m_sErrorCode = take(session, option->m_GoodsCost, request.m_nCost);
  if (answer.m_sErrorCode != 0) return session.send(answer);
  if (option->m_eGoodsType == CashItemGoodsType::Coupon) {
    giveCoupon(session, CouponCID::names().value(option->m_GoodsCID), option->m_nGoodsCount);
  } else {
    countDraw(session, row->m_cidKey);
    answer.m_GoodsListVec = draw(session, *option);
  }
  session.send(answer);
}

}  // namespace

void serveLotteries(GameServer& server) { server.on(listLotteries, buy); }

#pragma once

#include <cstdint>
#include <span>

struct CCashItemEventData;
struct kv_CashItemGoodsDetailType;
struct kv_CashItemInfoType;
struct kv_GachaGoodsDetailType;

// The lotteries of the premium store: for the screens, and for the game server, which sells the draws.

// What an option of a lottery costs at that moment, in UTC seconds. The sale says until when it has another price than
// in the table.
int lotteryPrice(const kv_CashItemInfoType& lottery, const kv_CashItemGoodsDetailType& option,
                 const CCashItemEventData& sale, int now);
int drawsLeft(const CCashItemEventData& sale);  // of one whose draws are limited

// --- Prizes ---

using GachaGoods = std::span<const kv_GachaGoodsDetailType>;

bool isItemPrize(int goodsType);
int prizeCid(const kv_GachaGoodsDetailType& prize);  // of a coupon, a fellow or an item, by its type; 0 or -1: of none
// Whether a player of that gender can get it.
bool CheckValidGachaGoods(const kv_GachaGoodsDetailType& prize, int gender);
std::int64_t CalculateGachaTotalGoodsRatio(GachaGoods prizes, int gender);  // of those that the player can get
// In hundredths of a percent, cut.
int prizeChance(const kv_GachaGoodsDetailType& prize, std::int64_t totalRatio);

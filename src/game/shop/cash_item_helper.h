#pragma once

#include <vector>

#include "game/shop/goods_tile.h"
#include "ui/popups/dialog_closer.h"

struct kv_CashItemInfoType;
struct kv_GachaInfoType;

namespace CashItemHelper {

const kv_GachaInfoType* lotteryOf(const kv_CashItemInfoType& offer);  // null when it sells no draws of one with a row

void PopupDetail(const kv_CashItemInfoType& offer);  // all that the player can win there, and how likely that is
// What has been won. The function runs once the player has seen it.
kv_DialogCloser PopupReward(const std::vector<GachaGoodsData>& won, kv_Call<> onConfirm);

// A popup about prizes, which the player ends by the last event form of its document or by the back key. With a
// function for details its first event form calls that.
kv_DialogCloser openPopup(std::string_view document, kv_Call<> onConfirm, const kv_Call<>& onDetail = nullptr);

}  // namespace CashItemHelper

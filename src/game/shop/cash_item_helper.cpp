/*
 * Opens the popups around a lottery: the prizes it offers with their chances, and the prizes a
 * player has won. Both lists share one document and differ in the part that is visible and in what
 * follows the confirmation. They are built on openPopup, which returns the closer that watches the
 * window.
 */
#include "game/shop/cash_item_helper.h"

#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/tables/items/premium_store_tables.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "rules/lottery.h"
#include "ui/lists/list_control.h"

namespace CashItemHelper {
namespace {

kv_DialogCloser openList(const std::vector<GachaGoodsData>& rows, bool areWon, kv_Call<> onConfirm) {
  const kv_DialogCloser popup = openPopup(kv_ConstVars::BILLINGGACHA_RES_GACHARWD, std::move(onConfirm));
  const auto window = popup.dialog();
  // If no window has opened, there is no list to fill, and the caller still gets a closer.
  if (!window) return popup;
  kv_CoreLayerUI& content = window->content();
  content.Set_UIControlVisible("gacha_reward", areWon);
  content.Set_UIControlVisible("gacha_info", !areWon);
  auto& list = content.FindCustomId_Safety<kv_ListControl>("list_gacha_detail");
  list.setItemRendererClass<kv_TileGachaGoods>();
  list.DataProvider().Set(rows);
  return popup;
}

}  // namespace

const kv_GachaInfoType* lotteryOf(const kv_CashItemInfoType& offer) {
  // The offer must have at least one option, and only the first decides whether it is a lottery.
  const kv_CashItemGoodsDetailType& option = offer.m_vecGoodsList[0];
  if (option.m_eGoodsType != CashItemGoodsType::Gacha) return nullptr;
  return kv_DataFactory::GachaInfo().Get(GachaCID::names().value(option.m_GoodsCID));
}

void PopupDetail(const kv_CashItemInfoType& offer) {
  const kv_GachaInfoType* const lottery = lotteryOf(offer);
  if (!lottery) return;
  const int gender = kv_UserDB::UserStatusModel().Gender();
  // The total and the rows use the same gender, so the chances refer to the prizes listed for this
  // player.
  const std::int64_t total = CalculateGachaTotalGoodsRatio(lottery->m_vecGoodsList, gender);
  std::vector<GachaGoodsData> rows;
  for (const auto& prize : lottery->m_vecGoodsList)
    if (CheckValidGachaGoods(prize, gender)) rows.push_back({{}, &prize, prizeChance(prize, total)});
  openList(rows, false, nullptr);
}

kv_DialogCloser PopupReward(const std::vector<GachaGoodsData>& won, kv_Call<> onConfirm) {
  return openList(won, true, std::move(onConfirm));
}

kv_DialogCloser openPopup(std::string_view document, kv_Call<> onConfirm, const kv_Call<>& onDetail) {
  kv_DialogCloser closer;
  if (!kv_PopupManager::INST) return closer;
  // This handler serves as the refusal, too, so onConfirm also runs when the popup is dismissed
  // that way.
  const kv_UIHandler confirm = closer.closing(std::move(onConfirm));
  std::vector<kv_UIHandler> handlers{confirm};
  // With details the order is detail, confirm; without them confirm is the first and only handler.
  if (onDetail) handlers.insert(handlers.begin(), onDetail);
  closer.watch(kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE03, document,
                                            {.handlers = std::move(handlers), .refusal = confirm}));
  return closer;
}

}  // namespace CashItemHelper

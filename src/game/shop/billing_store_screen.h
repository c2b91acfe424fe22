#pragma once

#include <array>

#include "game/items/item_receivers.h"
#include "game/menu/menu_screen.h"
#include "game/shop/lottery_pages.h"
#include "player/pastimes/gacha_model.h"
#include "ui/popups/dialog_closer.h"
#include "ui/screens/layer_ui.h"
#include "ui/screens/screen_part.h"

class kv_Group;
struct kv_CashItemCostType;
struct kv_CashItemGoodsDetailType;
struct kv_CashItemInfoType;

// The premium store: lotteries, coupons and premium currency. It is three stores in one screen, by their type, and
// shows one category at a time. Open it by NaviHandler, which chooses both.
class BillingStore_UI final : public kv_CoreLayerUI, public PremiumStoreReceiver, public MenuScreen {
 public:
  enum : int { E_STORE_TYPE_KEPT = -1, E_STORE_TYPE_PAY, E_STORE_TYPE_FREE, E_STORE_TYPE_FELLOWPOINT };

  static void OpenDragonStoneChargePopup();  // tells who lacks premium currency where to get it

  BillingStore_UI();

  void onMenu(int category) override;  // chooses the type, too
  void SetCurStoreType(int storeType = E_STORE_TYPE_KEPT);
  int GetCurStoreType() const { return m_CurStoreType; }
  bool GetIsFellowPoint() const { return m_IsFellowPoint; }
  // The categories are those of kv_GachaModel.
  void OnChangeStoreCategoryType(int categoryType, bool bForce = false);

  int m_CurStoreType = E_STORE_TYPE_PAY;  // the store for fellow points keeps it
  bool m_IsFellowPoint = false;
  int m_CurStoreCategoryType = kv_GachaModel::CategoryTypeGacha;  // undefined while it is closed

  // --- Buying: the tiles ask for it, and the player is asked once more ---

  void OnClickBtnGachaGoods(const kv_CashItemInfoType& cashItem, const kv_CashItemGoodsDetailType& goods);
  void OnClickBtnCouponGoods(const kv_CashItemInfoType& cashItem, const kv_CashItemGoodsDetailType& goods);
  // Whether the player can pay for it now. If not, a popup can say so.
  static bool IsCanBuyCashItem(const kv_CashItemGoodsDetailType* goods, bool isNeedOpenPopup = false);

  void RequestLotteries();  // anew, also after a draw

  void OnSendCashitemEventList(const CPacket_CASHITEM_EVENT_LIST_REQ& request) override;
  void OnRecvCashitemEventList() override;
  void OnSendBuyCashItem(const CPacket_BUY_CASHITEM_REQ& request) override;
  void OnRecvBuyCashItem(const CPacket_BUY_CASHITEM_RES& answer) override;

 private:
  struct Category {
    kv_Ref<kv_Group> group;
    kv_Ref<kv_ListControl> list;
  };

  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivatingCall() override;
  unsigned shownData() const override;
  void redraw() override { applyStoreData(); }

  void showInTown();
  void requestPacks();
  void applyStoreData();
  LotteryPages* openPages();  // null where there are none
  void showArrows();
  void turnPage(int by);

  void askToBuy(const kv_CashItemInfoType& cashItem, const kv_CashItemGoodsDetailType& goods);
  void openDraw(const kv_CashItemGoodsDetailType& goods, const CPacket_BUY_CASHITEM_RES& answer);
  static void tellCouponBought();
  void onNewItems();

  std::array<Category, kv_GachaModel::CategoryTypeCount> m_categories;
  LotteryPages m_paidPages, m_freePages, m_fellowPages;
  int m_Revision = 0;  // of the last list
  bool m_awaitsPacks = false;
  kv_DialogCloser m_BuyConfirmPopup;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};

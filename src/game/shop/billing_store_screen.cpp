/*
 * Runs the premium store: it picks the kind of store and the category, fetches what is on sale,
 * fills the lists and carries a purchase from the tile's click to its result. Answers to the list
 * requests end in applyStoreData, which fills the lists from the models and then sets the arrows.
 * A purchase goes through askToBuy, the player's consent, canPay and the request, and its answer
 * opens a draw or a note about the coupon. The store type has to be set before the category,
 * because the change of category reads it to choose the group and the icons.
 */
#include "game/shop/billing_store_screen.h"

#include "base/capabilities_helper.h"
#include "base/lists/lookup.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/items/premium_store_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/platform_name.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/login/steps/step_expired_services.h"
#include "game/menu/charge_prompt.h"
#include "game/menu/navi_handler.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/policy_tab.h"
#include "game/shop/billing_gacha_screen.h"
#include "game/shop/cash_price.h"
#include "game/shop/cash_shop_helper.h"
#include "game/shop/coupon_tile.h"
#include "game/shop/lottery_tile.h"
#include "game/shop/pack_tile.h"
#include "player/items/item_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;
using Model = kv_GachaModel;

namespace {

// COUPON_ICON has no value of its own and follows LOTTERY_ICON, so it is 135. A name put between
// the two would change its picture.
enum Icons : int {
  LOTTERY_ICON = 134,
  COUPON_ICON,
  FREE_LOTTERY_ICON = 46,
  FREE_COUPON_ICON = 108,
  STONE_ICON = 94,
  POINT_ICON = 155
};

struct CategoryDef {
  std::string_view word;  // in the ids of its group and its list
  int node;
  int icon, iconInFreeStore;
};
// A row's place is the number of its category: the screen indexes this table with the constants of
// kv_GachaModel. The assertion below catches a missing row, but not two rows that have changed
// places.
constexpr CategoryDef CATEGORIES[] = {
    {"gacha", NaviNodeId::LOTTERY, LOTTERY_ICON, LOTTERY_ICON},
    {"gachaFree", NaviNodeId::LOTTERY, FREE_LOTTERY_ICON, FREE_LOTTERY_ICON},
    {"coupon", NaviNodeId::COUPON_STORE, COUPON_ICON, FREE_COUPON_ICON},
    {"dragonstone", NaviNodeId::STONE_STORE, STONE_ICON, STONE_ICON},
    {"fellowpoint", NaviNodeId::FELLOW_POINT_LOTTERY, POINT_ICON, POINT_ICON},
};
static_assert(std::size(CATEGORIES) == Model::CategoryTypeCount);

// Decides how the store is left: in town the back key leads to the root of the menu and the close
// button is off, elsewhere the screen closes itself.
bool isInTown() { return NaviHandler::INSTANCE().IsHomeTown() || NaviHandler::INSTANCE().IsMetropolis(); }

// Visits the whole subtree, so an icon is found at whatever depth it lies. The control passed in
// is not changed itself, only what is below it.
void setIconsBelow(const kv_CoreControl& control, int index) {
  for (const auto& child : control.Children()) {
    if (auto* const icon = dynamic_cast<kv_Icon*>(child.get())) icon->index = index;
    setIconsBelow(*child, index);
  }
}

// The node, its screen and the button may each be absent. Then the menu keeps the icon it has.
void setMenuIcon(int node, int index) {
  NaviNode* const entry = NaviManager::INSTANCE().GetNode(node);
  const kv_CoreLayerUI* const screen = entry ? entry->screen() : nullptr;
  if (const kv_CoreControl* const button = screen ? screen->FindCustomId("btn_navi") : nullptr)
    setIconsBelow(*button, index);
}

const std::string& noPacksText() {
  constexpr int NONE = 7120771, CLOSED = 7120929;
  return localText(Step_ExpiredServices::ServicesExpiredType() >= 1 ? CLOSED : NONE);
}

// --- Paying ---

void tell(std::string_view text, std::uint32_t button) { kv_DialogCloser::tell("", text, localText(button)); }

// The four currencies have their own answers, and premium currency leads to the charge prompt
// instead of a plain text. Whatever is left is looked up as an item, and if there is none, nothing
// is shown.
void tellShortage(const kv_CashItemCostType& cost) {
  constexpr int LACKS_ITEM = 7120293;
  switch (cost.m_eCostType) {
    case CashItemCreditType::Cash:
      return OpenChargeDragonStonePopup();
    case CashItemCreditType::Brem:
      return tell(localText(TID::BILLINGSTORE_CANBUYBREMITEM_01), TID::BILLINGSTORE_CANBUYBREMITEM_02);
    case CashItemCreditType::FriendPoint:
      return tell(localText(TID::BILLINGSTORE_CANBUYFPTEM_01), TID::BILLINGSTORE_CANBUYFPTEM_02);
    case CashItemCreditType::FellowPoint:
      return tell(localText(TID::BILLINGSTORE_CANBUYFELLOWPOINT_01), TID::BILLINGSTORE_CANBUYFELLOWPOINT_02);
    default:
      break;
  }
  if (const auto* const item = CashPrice::item(cost))
    tell(kv_TextL10N::INST().GetFormat(LACKS_ITEM, localText(item->m_nName_TID)), TID::CONFIRM_OK);
}

// Who holds none of an item gets nothing for it, not even for nothing.
bool canPay(const kv_CashItemCostType& cost, int price, bool tellsShortage) {
  // At a price of 0, an item still needs a balance of max(0, 1) = 1, while a currency passes with
  // a balance of 0.
  const int least = cost.m_eCostType == CashItemCreditType::Item ? std::max(price, 1) : price;
  if (least <= CashPrice::balance(cost)) return true;
  if (tellsShortage) tellShortage(cost);
  return false;
}

}  // namespace

BillingStore_UI::BillingStore_UI() {
  // Whether this is in town is asked when the key is pressed, not when the screen is built, so the
  // answer fits the place where the player is then.
  const auto goBack = [this] { isInTown() ? NaviHandler::INSTANCE().OnUI_Root(false) : close(); };
  SetBackKey(kv_BackKey(kv_ReturnCodeType::E_FAILED_BREAK, {this, goBack}));
}

void BillingStore_UI::InitializedCall() {
  SetFullScreen(true);
  isPatternBG = true;
  // The ids come from the word of the category: "gacha" gives group_store_gacha and
  // list_store_gacha. The renderers and pages below use these lists, so the binding has to come
  // first.
  for (std::size_t i = 0; i < m_categories.size(); ++i) {
    bind("group_store_" + std::string(CATEGORIES[i].word), m_categories[i].group);
    bind("list_store_" + std::string(CATEGORIES[i].word), m_categories[i].list);
  }
  const auto list = [this](int category) { return m_categories[std::size_t(category)].list; };
  for (const int lotteries : {Model::CategoryTypeGacha, Model::CategoryTypeGachaFree, Model::CategoryTypeFellowpoint})
    list(lotteries)->setItemRendererClass<kv_TileBillingGachaV1_2>();
  list(Model::CategoryTypeCoupon)->setItemRendererClass<kv_TileBillingCoupon>();
  list(Model::CategoryTypeDragonstone)->setItemRendererClass<kv_TileStoneChargeItem>();
  m_paidPages.bind(*this, list(Model::CategoryTypeGacha), "btn");
  m_freePages.bind(*this, list(Model::CategoryTypeGachaFree), "btnFree");
  m_fellowPages.bind(*this, list(Model::CategoryTypeFellowpoint), "");
  onClick("button_pageLeft", [this] { turnPage(-1); });
  onClick("button_pageRight", [this] { turnPage(1); });

  onClick("btn_close", [this] { close(); });
  onClick("btn_read_policy", [this] {
    ItemrendererPolicyTab::open(ItemrendererPolicyTab::OptionETC_PayMentPageUrl,
                                localText(FindCustomId_Safety<kv_BitmapButton>("btn_read_policy").label()));
  });
  Set_UILabelText("label_platform", kv_TextL10N::INST().GetFormat(TID::BILLINGSTORE_PLATFORM_DESC, platformName()));
  Set_UIControlVisible("group_cash_expire", !qd_CapabilitiesHelper::IsIOS());
  kv_UserDB::AddEventListener<&BillingStore_UI::onNewItems>(kv_EventType_Item::INIT_WAREHOUSE, this);
}

void BillingStore_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  // The store for fellow points is not recorded in m_CurStoreType. Setting the type here would
  // clear m_IsFellowPoint and put the title of the paid or free store above it.
  if (!m_IsFellowPoint) SetCurStoreType(m_CurStoreType);
  // Forced, because the category can already be the current one, as with the initial
  // CategoryTypeGacha. Without it the call would return before it has switched the groups.
  OnChangeStoreCategoryType(m_CurStoreCategoryType, true);
  RequestLotteries();
  Set_UILabelText("label_crystal_no_item", noPacksText());
  SetEnableUI(&FindCustomId_Safety("btn_close"), !isInTown());
  if (qd_LoginHelper::LoginState() == LOGINSTATE_NUV_PC) NUVHelper::ReqestGetNUVPoint();
}

void BillingStore_UI::DeActivatingCall() {
  // With the category forgotten, the next one counts as a change, so a store that is opened again
  // on the packs requests them again.
  m_CurStoreCategoryType = Model::CategoryTypeUndefined;
  kv_CoreLayerUI::DeActivatingCall();
}

// Of the player's: what each price is paid with. A purchase may be under way, and tiles that are filled anew would end
// its indicator.
unsigned BillingStore_UI::shownData() const {
  if (qd_LoadingBarHelper::NowSemiLoading()) return 0;
  return kv_UserDB::changes(kv_UserDB::ItemModel, kv_UserDB::UserStatusModel);
}

// --- Which store, and what of it ---

void BillingStore_UI::onMenu(int category) {
  // Lotteries, coupons and stones keep the type from before. After the free store,
  // CategoryTypeGacha therefore stays with E_STORE_TYPE_FREE, and OnChangeStoreCategoryType turns
  // it into CategoryTypeGachaFree.
  SetCurStoreType(category == Model::CategoryTypeGachaFree     ? E_STORE_TYPE_FREE
                  : category == Model::CategoryTypeFellowpoint ? E_STORE_TYPE_FELLOWPOINT
                                                               : E_STORE_TYPE_KEPT);
  OnChangeStoreCategoryType(category, true);
}

void BillingStore_UI::SetCurStoreType(int storeType) {
  m_IsFellowPoint = storeType == E_STORE_TYPE_FELLOWPOINT;
  // Only the paid and the free type are remembered. After FREE and then FELLOWPOINT the field
  // still says FREE, so a later KEPT brings back the title of the free store.
  if (storeType == E_STORE_TYPE_PAY || storeType == E_STORE_TYPE_FREE) m_CurStoreType = storeType;
  Set_UILabelText("label_title", localText(m_IsFellowPoint                       ? TID::BILLINGSTORE_TITLE_POINT
                                           : m_CurStoreType == E_STORE_TYPE_FREE ? TID::BILLINGSTORE_TITLE_FREE
                                                                                 : TID::BILLINGSTORE_TITLE_PAY));
}

void BillingStore_UI::OnChangeStoreCategoryType(int categoryType, bool bForce) {
  const bool isOther = categoryType != m_CurStoreCategoryType;
  if (!isOther && !bForce) return;
  // Packs come by a request of their own, sent on entering their category. A forced call for the
  // category that is already open does not repeat it.
  if (isOther && categoryType == Model::CategoryTypeDragonstone) requestPacks();
  const bool isFree = m_CurStoreType == E_STORE_TYPE_FREE;
  // The free store has a separate list for lotteries, but the same ones for coupons and stones. As
  // the stored value can differ from the one passed in, a repeated CategoryTypeGacha in the free
  // store counts as a change each time.
  m_CurStoreCategoryType =
      isFree && categoryType == Model::CategoryTypeGacha ? int(Model::CategoryTypeGachaFree) : categoryType;
  for (int i = 0; i < Model::CategoryTypeCount; ++i)
    SetEnableUI(m_categories[std::size_t(i)].group.get(), i == m_CurStoreCategoryType);
  setMenuIcon(NaviNodeId::LOTTERY, isFree ? FREE_LOTTERY_ICON : LOTTERY_ICON);
  setMenuIcon(NaviNodeId::COUPON_STORE, isFree ? FREE_COUPON_ICON : COUPON_ICON);
  if (isInTown()) showInTown();
  showArrows();
}

void BillingStore_UI::showInTown() {
  // The undefined category has no row in CATEGORIES, so it must not get as far as the index below.
  if (m_CurStoreCategoryType == Model::CategoryTypeUndefined) return;
  const CategoryDef& category = CATEGORIES[m_CurStoreCategoryType];
  NaviHandler::INSTANCE().OnNaviNode(category.node);
  Set_UIIcon_Index("icon_title", m_CurStoreType == E_STORE_TYPE_FREE ? category.iconInFreeStore : category.icon);
  if (LotteryPages* const pages = openPages()) pages->showFirst();
}

// --- What it sells ---

void BillingStore_UI::RequestLotteries() {
  // The indicator started here is ended by OnRecvCashitemEventList or, if banners are still to
  // come, by the tiles.
  qd_LoadingBarHelper::AwaitAnswer();
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CASHITEM_EVENT_LIST_REQ{m_Revision});
}

// The lock is held from the sending to the answer, and the receiver releases it before anything
// else can return. Buying shares the same lock.
void BillingStore_UI::OnSendCashitemEventList(const CPacket_CASHITEM_EVENT_LIST_REQ&) { m_lock->begin(); }

// The indicator stays for the banners: each tile ends it when it has its own.
void BillingStore_UI::OnRecvCashitemEventList() {
  m_lock->end();
  kv_GachaModel& model = kv_UserDB::GachaModel();
  m_Revision = model.GetRevision();
  const bool isRefused = PopupHelper::refused(model.GetErrorCode());
  // The model has to be up to date before applyStoreData reads its offers. A refused answer goes
  // on as well, so the lists show what the model holds.
  if (!model.IsUpdateGacha()) model.UpdateInfo();
  applyStoreData();
  // Tiles can end the indicator only if the open category has pages with banners. After a refusal,
  // with no lotteries, or on coupons and stones, nothing else would end it, so it ends here.
  const bool awaitsBanners = !isRefused && !model.GetGachaListData().empty() && openPages() && openPages()->count() > 0;
  if (!awaitsBanners) qd_LoadingBarHelper::EndSemiLoading();
}

void BillingStore_UI::requestPacks() {
  Set_UILabelText("label_crystal_no_item", noPacksText());
  Set_UIControlVisible("group_crystal_no_item", false);
  // The answer about the lotteries can arrive first and call applyStoreData. This flag keeps it
  // from announcing that there are no packs while they are still on their way.
  m_awaitsPacks = true;
  const kv_Call<> apply{this, [this] {  // after a failure there are no packs
                          m_awaitsPacks = false;
                          applyStoreData();
                        }};
  qd_CashShopHelper::RequestPurchaseList(apply, apply);
}

void BillingStore_UI::applyStoreData() {
  const auto& offers = kv_UserDB::GachaModel().GetStoreData();
  // The offers are in the order of the categories. The place of the stones is skipped, since their
  // list takes the packs of qd_CashShopHelper and not offers of the model.
  for (std::size_t i = 0; i < offers.size(); ++i)
    if (i != Model::CategoryTypeDragonstone) m_categories[i].list->DataProvider().Set(offers[i]);
  const std::vector<ProductInfo>& packs = qd_CashShopHelper::VudezeDurozudPurchaseBuyList();
  m_categories[Model::CategoryTypeDragonstone].list->DataProvider().Set(packs);
  for (LotteryPages* const pages : {&m_paidPages, &m_freePages}) pages->placeDots();
  Set_UIControlVisible("group_coupon_no_item", offers[Model::CategoryTypeCoupon].empty());
  Set_UIControlVisible("group_crystal_no_item", packs.empty() && !m_awaitsPacks);
  showArrows();
}

// --- The pages of banners ---

LotteryPages* BillingStore_UI::openPages() {
  switch (m_CurStoreCategoryType) {
    case Model::CategoryTypeGacha:
      return &m_paidPages;
    case Model::CategoryTypeGachaFree:
      return &m_freePages;
    case Model::CategoryTypeFellowpoint:
      return &m_fellowPages;
    default:
      return nullptr;
  }
}

void BillingStore_UI::showArrows() {
  LotteryPages* const pages = openPages();
  // A single page leaves nothing to turn to, so the arrows need at least two. Categories without
  // pages have none either.
  const bool areThere = pages && pages->count() > 1;
  for (const char* const arrow : {"group_pageLeft", "group_pageRight"})
    SetEnableUI(&FindCustomId_Safety(arrow), areThere);
  if (pages) pages->update();
}

void BillingStore_UI::turnPage(int by) {
  if (LotteryPages* const pages = openPages()) pages->turn(by);
}

// --- Buying ---

void BillingStore_UI::OpenDragonStoneChargePopup() { OpenChargeDragonStonePopup(); }

void BillingStore_UI::OnClickBtnGachaGoods(const kv_CashItemInfoType& cashItem,
                                           const kv_CashItemGoodsDetailType& goods) {
  askToBuy(cashItem, goods);
}

void BillingStore_UI::OnClickBtnCouponGoods(const kv_CashItemInfoType& cashItem,
                                            const kv_CashItemGoodsDetailType& goods) {
  askToBuy(cashItem, goods);
}

// The player pays what the tile has shown, or the server refuses.
void BillingStore_UI::askToBuy(const kv_CashItemInfoType& cashItem, const kv_CashItemGoodsDetailType& goods) {
  // While the question is open, further clicks on tiles are ignored, so one answer can't be meant
  // for two purchases.
  if (m_BuyConfirmPopup.isOpen()) return;
  const int price = kv_UserDB::GachaModel().PriceOf(goods);
  // The request is copied and keeps the price of this moment. The goods are held by reference, so
  // their row has to exist until the player has answered.
  const auto buy = [&goods, price, request = CPacket_BUY_CASHITEM_REQ{cashItem.m_cidKey, goods.m_nGoodsKey, price}] {
    // The balance is checked on consent, as it can change while the question is open. Who lacks
    // something gets the popup about it, and no request is sent.
    if (canPay(goods.m_GoodsCost, price, true))
      kv_NetworkUtil::PhysicalSocket().Send(CPacket_BUY_CASHITEM_REQ(request));
  };
  m_BuyConfirmPopup = kv_DialogCloser::ask(localText(cashItem.m_nInformation), localText(TID::CONFIRM_OK), {this, buy},
                                           localText(TID::CONFIRM_CANCEL));
}

bool BillingStore_UI::IsCanBuyCashItem(const kv_CashItemGoodsDetailType* goods, bool isNeedOpenPopup) {
  // Without goods the answer is no, and no popup opens even if one was asked for.
  return goods && canPay(goods->m_GoodsCost, kv_UserDB::GachaModel().PriceOf(*goods), isNeedOpenPopup);
}

void BillingStore_UI::OnSendBuyCashItem(const CPacket_BUY_CASHITEM_REQ&) { m_lock->begin(); }

void BillingStore_UI::OnRecvBuyCashItem(const CPacket_BUY_CASHITEM_RES& answer) {
  constexpr int SILENT = -1243;
  m_lock->end();
  // This code ends the purchase without a message and without a new list. The lock must have been
  // released before.
  if (answer.m_sErrorCode == SILENT) return;
  // The price may have changed since the tile was filled, so a refusal fetches the offers again.
  if (PopupHelper::refused(answer.m_sErrorCode)) return RequestLotteries();
  const auto* const cashItem = kv_DataFactory::CashItem().Get(answer.m_CashItemCID);
  // The answer carries only keys: the offer is found by its CID, then the option within it by its
  // goods key. If either is unknown here, no window opens.
  const auto* const goods =
      cashItem ? kv_FirstWith(cashItem->m_vecGoodsList, &kv_CashItemGoodsDetailType::m_nGoodsKey, answer.m_nGoodsKey)
               : nullptr;
  if (!goods) return;
  if (goods->m_eGoodsType == CashItemGoodsType::Gacha) openDraw(*goods, answer);
  if (goods->m_eGoodsType == CashItemGoodsType::Coupon) tellCouponBought();
}

void BillingStore_UI::openDraw(const kv_CashItemGoodsDetailType& goods, const CPacket_BUY_CASHITEM_RES& answer) {
  const auto* const lottery = kv_DataFactory::GachaInfo().Get(GachaCID::names().value(goods.m_GoodsCID));
  if (!lottery) return;
  // The won goods are copied, as the answer is only lent to this call. The draw keeps a pointer to
  // the lottery and a span of its goods, so that row has to outlive the screen.
  const auto prepare = [lottery, won = answer.m_GoodsListVec](BillingGacha_UI& draw) {
    draw.SetGachaInfo(lottery);
    draw.SetCandidateGoodsList(lottery->m_vecGoodsList);
    draw.SetRewardGoodsList(won);
  };
  kv_UIMgr::INST->ckey_active<BillingGacha_UI>(UIFileCID::BillingGacha, this, prepare);
}

void BillingStore_UI::tellCouponBought() {
  kv_DialogCloser closer;
  // The first handler only closes the popup, the second also opens the coupon box. Their order
  // therefore decides which button leads there.
  closer.watch(kv_PopupManager::INST->Popup(
      kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::BILLINGSTORE_RES_BUYCONFIRM,
      {.handlers = {closer.closing(), closer.closing([] { NaviHandler::INSTANCE().OnUI_CouponBox(); })}}));
}

// After a lost connection, whose answers will not come.
void BillingStore_UI::onNewItems() {
  // The listener is registered once in InitializedCall and also hears the event while the store is
  // closed. Without this check a closed store would start the indicator and send a request.
  if (IsActivated()) RequestLotteries();
}

/*
 * Shows one lottery of the store as a list row and hands a tapped draw to the store screen.
 * setData() fills the banner, the holdings, the limit and then three Draws, of which the sale's
 * limit flag offers either the single and ten-times pair or the limited one. showDraw() leaves in
 * each Draw a pointer into the row's goods, and buy() reads it at the tap, so those goods must
 * stay in place while the row is shown. The banner opens a web page, but only after a short wait
 * from activation.
 */
#include "game/shop/lottery_tile.h"

#include <fmt/format.h>

#include <algorithm>
#include <cctype>
#include <string_view>

#include "base/time/utc_helper.h"
#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "game/fillers/calendar.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/web/step_web_view.h"
#include "game/scenes/web/web_view_helper.h"
#include "game/shop/billing_store_screen.h"
#include "game/shop/cash_item_helper.h"
#include "game/shop/cash_price.h"
#include "player/pastimes/gacha_model.h"
#include "player/user_db.h"
#include "resource/resource_factory.h"
#include "rules/lottery.h"
#include "ui/animation/animator.h"
#include "ui/controls/group.h"
#include "ui/controls/icon.h"
#include "ui/controls/image_loadable.h"
#include "ui/controls/simple_button.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;

namespace {

// A date of 0 is now.
std::string periodText(const CCashItemEventData& sale) {
  const auto calendar = [](int date) { return localCalendar(date == 0 ? std::time(nullptr) : date); };
  const auto minutes = [](const std::tm& moment) { return fmt::format("{:02}", moment.tm_min); };
  const std::tm begin = calendar(sale.m_nShowBeginDate), end = calendar(sale.m_nShowEndDate);
  // tm_mon counts from 0, hence the 1 added. Minutes are padded and hours are not, as in 6 and 05.
  return kv_TextL10N::INST().GetFormat(TID::TILEGACHA_OPENDATE, begin.tm_mon + 1, begin.tm_mday, weekdayName(begin),
                                       begin.tm_hour, minutes(begin), end.tm_mon + 1, end.tm_mday, weekdayName(end),
                                       end.tm_hour, minutes(end));
}

// Draws that are used up come back at 6 in the morning, by the device's calendar and the server's clock.
std::string reopeningText() {
  constexpr int REOPENS = 6;
  const auto now = std::time_t(qd_UTCHelper::RemoteUTCSeconds());
  std::tm target = localCalendar(now);
  // From six o'clock on, the next reopening is tomorrow's. A day past the end of the month is
  // carried over by mktime.
  if (target.tm_hour >= REOPENS) ++target.tm_mday;
  target.tm_hour = REOPENS - 1, target.tm_min = target.tm_sec = 59;
  // Lets mktime find out whether summer time holds at the target, which may differ from now.
  target.tm_isdst = -1;
  // At 20:30:00 the target is 05:59:59 tomorrow, 34199 s away on a day without a clock change, and
  // the text tells hours. At 05:10:00 it is today's, 2999 s away, and the text tells minutes.
  const double left = double(std::mktime(&target) - now);
  const kv_TextL10N& texts = kv_TextL10N::INST();
  if (left < qd_UTCHelper::HOUR)
    return texts.GetFormat(TID::TILEGACHA_REOPEN_MIN, qd_UTCHelper::GetMinuteFromUTCSeconds(left));
  return texts.GetFormat(TID::TILEGACHA_REOPEN_HOUR, qd_UTCHelper::GetHourFromUTCSeconds(left));
}

// The cell that a button shows.
int pictureFor(const kv_CashItemCostType& cost, bool isForOne) {
  // Only a cash price tells one draw from ten by its picture; other costs share one cell.
  constexpr int PLAIN = 93, ONCE = 80, TEN_TIMES = 92;
  if (cost.m_eCostType != CashItemCreditType::Cash) return PLAIN;
  return isForOne ? ONCE : TEN_TIMES;
}

}  // namespace

// --- Its controls ---

void kv_TileBillingGachaV1_2::InitializedCall() {
  bind("img_banner", m_banner);
  bindDraw(m_once, "gacha_btn_middle", "middle", "");
  bindDraw(m_tenTimes, "gacha_btn_bottom", "bottom", "");
  // Shares the place at the bottom with the ten-times draw, which is possible because setData()
  // offers only one of the two.
  bindDraw(m_limited, "gacha_btn_limit", "bottom", "_limit");
  Set_UIControlVisible("gacha_label_bottom_min", false);
  FindCustomId_Safety<kv_SimpleButton>("btn_detail").setLabelText(localText(TID::TILEGACHA_BTN_DETAIL));
  onClick("img_banner", [this] { openPage(); });
  onClick("btn_detail", [this] {
    if (lottery()) CashItemHelper::PopupDetail(*lottery());
  });
}

// Builds the control names from their parts: "bottom" and "_limit" give gacha_icon_bottom_limit
// and gacha_label_bottom_cost_limit. Without an ending the group is named after the button, as in
// gacha_btn_middle_info. The click handler holds the Draw by reference, so it must be a member of
// the tile, and its option is the one set last.
void kv_TileBillingGachaV1_2::bindDraw(Draw& draw, std::string_view button, std::string_view place,
                                       std::string_view ending) {
  bind(button, draw.button);
  bind(ending.empty() ? fmt::format("{}_info", button) : "gacha_group_limit", draw.group);
  bind(fmt::format("gacha_icon_{}{}", place, ending), draw.icon);
  bind(fmt::format("gacha_label_{}_cost{}", place, ending), draw.cost);
  bind(fmt::format("gacha_label_{}_x{}", place, ending), draw.times);
  onClick(button, [this, &draw] { buy(draw); });
}

void kv_TileBillingGachaV1_2::ActivedCall() {
  constexpr double BANNER_WAIT = 0.5;
  // The wait starts afresh with each activation. Update() lets it run on below 0, since openPage()
  // only asks whether it is above.
  m_bannerWait = BANNER_WAIT;
  kv_TileControl::ActivedCall();
}

void kv_TileBillingGachaV1_2::Update(double elapsed) {
  m_bannerWait -= elapsed;
  kv_TileControl::Update(elapsed);
}

// Null when the row has no StoreData or its offer has no data. Handlers must ask at the tap, as
// the item may have changed since they were bound.
const kv_CashItemInfoType* kv_TileBillingGachaV1_2::lottery() const {
  const auto* const offer = dataAs<StoreData>();
  return offer ? offer->data : nullptr;
}

void kv_TileBillingGachaV1_2::setData(kv_ListItem item) {
  kv_TileControl::setData(item);
  const kv_CashItemInfoType* const row = lottery();
  // An empty row is disabled and its Draws keep their old options, which is why buy() checks
  // lottery() as well.
  SetEnableUI(this, row);
  if (!row) return;
  // A lottery without server info is shown by a default sale. This is a local copy, so nothing may
  // keep a pointer to it.
  const CCashItemEventData sale = dataAs<StoreData>()->m_serverGachaInfo.value_or(CCashItemEventData{});
  const auto& options = row->m_vecGoodsList;
  showBanner(sale);
  showHoldings(options[0].m_GoodsCost);
  showLimit(sale);
  const bool isLimited = sale.m_bIsBuyLimitGacha;
  // The first option serves the single and the limited draw alike, the second the ten-times one.
  showDraw(m_once, !isLimited, options[0], sale);
  showDraw(m_tenTimes, !isLimited, options[1], sale);
  showDraw(m_limited, isLimited, options[0], sale);
}

// The waiting for it began with the request for the list. The picture is the control's own: it is let go with the row.
void kv_TileBillingGachaV1_2::showBanner(const CCashItemEventData& sale) {
  // Only the address is put in lower case, so the word compared with it must be lower case
  // already. "None" and "NONE" both leave m_page empty, and the banner then opens nothing.
  const bool hasNone = std::ranges::equal(sale.m_wstrWebViewUrl, std::string_view("none"), {}, ::tolower);
  m_page = hasNone ? "" : sale.m_wstrWebViewUrl;
  Panel(this).text("label_banner", periodText(sale), !sale.m_bIsAlwaysShow);
  m_banner->setImage(sale.m_wstrBannerImageUrl);
  // Without a picture there is nothing to wait for, and the loading ends here. Otherwise its end
  // is reserved with the factory, after setImage() has been given the address.
  if (sale.m_wstrBannerImageUrl.empty()) qd_LoadingBarHelper::EndSemiLoading();
  else kv_ResourceFactory::ReserveEvent(qd_LoadingBarHelper::EndSemiLoading);
}

void kv_TileBillingGachaV1_2::openPage() const {
  if (m_bannerWait > 0 || m_page.empty()) return;
  WebViewHelper::LoadUrlViewWebPage(m_page, nullptr, Step_WebView::FULLVIEW_MODE,
                                    localText(TID::TILEGACHA_BANNER_TITLE));
}

// Of money the menu shows it.
void kv_TileBillingGachaV1_2::showHoldings(const kv_CashItemCostType& cost) {
  // For other costs the group is hidden, though its icon and text are still filled in.
  const bool isShown = CashPrice::item(cost) || cost.m_eCostType == CashItemCreditType::FellowPoint;
  const kv_IconInfoType icon = CashPrice::icon(cost);
  const Panel panel = this;
  panel.show("gacha_group_item_info", isShown);
  panel.icon("gacha_icon_top_item_info", icon.m_eIconType, icon.m_nIconIndex);
  panel.text("gacha_label_top_item_info", std::to_string(CashPrice::balance(cost)));
}

void kv_TileBillingGachaV1_2::showLimit(const CCashItemEventData& sale) {
  const int left = drawsLeft(sale);
  // Both are needed: a count of 0 means nothing for a lottery without a limit.
  const bool isUsedUp = sale.m_bIsBuyLimitGacha && left == 0;
  const Panel panel = this;
  panel.enable("gacha_group_limit_info", sale.m_bIsBuyLimitGacha);
  panel.enable("gacha_group_bottom_limit", sale.m_bIsBuyLimitGacha);
  panel.text("gacha_label_middle_limit_count", fmt::format("{}/{}", left, sale.m_nBuyLimitCount));
  panel.text("gacha_label_bottom_hour", isUsedUp ? reopeningText() : "", isUsedUp);
}

// --- A way to draw ---

void kv_TileBillingGachaV1_2::showDraw(Draw& draw, bool isOffered, const kv_CashItemGoodsDetailType& option,
                                       const CCashItemEventData& sale) {
  // Null for a way that does not apply and for an option of 0 goods; buy() then does nothing. A
  // used-up limit keeps the option, so the label and price are still brought up to date.
  draw.option = isOffered && option.m_nGoodsCount > 0 ? &option : nullptr;
  const bool canDraw = draw.option && !(sale.m_bIsBuyLimitGacha && drawsLeft(sale) == 0);
  SetEnableUI(draw.button.get(), draw.option);
  // Comes after SetEnableUI(), so that a used-up limit has the last word over the mere presence of
  // an option.
  draw.button->SetEnable(canDraw);
  draw.group->setVisible(canDraw);
  if (!draw.option) return;
  draw.button->setLabelText(kv_TextL10N::INST().GetFormat(TID::BILLINGGACHA_GOODS_COUNT_V12, option.m_nGoodsCount));
  const int price = lotteryPrice(*lottery(), option, sale, int(std::time(nullptr)));
  // The model is given the same price that the button shows, with the sale taken into account.
  kv_UserDB::GachaModel().SetDiscountCost(option, price);
  // Too small a balance only reddens the price and stops the pulse; the button still takes the
  // tap.
  const bool isPayable = price <= CashPrice::balance(option.m_GoodsCost);
  showPrice(draw, option.m_GoodsCost, price, isPayable);
  if (&draw == &m_limited) pulse(canDraw && isPayable);
  else draw.button->setMaterial(pictureFor(option.m_GoodsCost, &draw == &m_once));
}

// The three controls lie round the middle, as wide as the price is.
void kv_TileBillingGachaV1_2::showPrice(const Draw& draw, const kv_CashItemCostType& cost, int price, bool isPayable) {
  constexpr std::uint32_t LABEL_COLOR_DEFAULT = 0xF5F5F5, LABLE_COLOR_SHORTAGE = 0xEF6565;
  constexpr int m_IconPedding = -13, m_LabelCostPedding = 70, m_LabelXPedding = 7, PADDING = -7;
  const std::string digits = std::to_string(price);
  // Each digit moves all three controls 7 to the left. For a price of 300 the shift is -21, which
  // puts the icon at -34, the times at -14 and the cost at 49.
  const int shift = PADDING * int(digits.size());
  const kv_IconInfoType icon = CashPrice::icon(cost);
  draw.icon->SetCategory(icon.m_eIconType);
  draw.icon->index = icon.m_nIconIndex;
  draw.icon->setPadding_center(m_IconPedding + shift);
  draw.times->setPadding_center(m_LabelXPedding + shift);
  draw.cost->setPadding_center(m_LabelCostPedding + shift);
  draw.cost->DefaultFormat().color = isPayable ? LABEL_COLOR_DEFAULT : LABLE_COLOR_SHORTAGE;
  draw.cost->setText(digits);
}

void kv_TileBillingGachaV1_2::pulse(bool on) {
  kv_Animator& animator = m_limited.button->GetAnimator();
  // Rewinds in either case, so that a button that stops pulsing is not left in mid-movement.
  animator.GoToFrameStop(0);
  if (on) animator.PlayAnimation(0, -1);
}

void kv_TileBillingGachaV1_2::buy(const Draw& draw) const {
  auto* const store = kv_OpenScreen<BillingStore_UI>(UIFileCID::BillingStore);
  if (store && lottery() && draw.option) store->OnClickBtnGachaGoods(*lottery(), *draw.option);
}

/*
 * Lets the player exchange service points for goods, and shows the history and the help.
 * DunPoint_UI draws the cached balance at once, then asks for the balance and the goods through
 * its delayed load, and each answer redraws from the shared caches. A tile's button leads to
 * ExchangePointToItem(), whose dialog leads to exchange(), and both outcomes of the request end in
 * onExchanged(), which unlocks the screen and decides what to ask for again. The history takes the
 * names of its rows from the same cache of goods.
 */
#include "game/social/points_screen.h"

#include <algorithm>

#include "base/lists/lookup.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "data/text_l10n.h"
#include "game/fillers/buffs/info_popup.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/fillers/requirement_rows.h"
#include "game/fillers/row_item.h"
#include "game/login/login_helper.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/panel.h"
#include "game/social/dunnet/dunnet_caches.h"
#include "game/social/dunnet/dunnet_link.h"
#include "game/social/dunnet/dunnet_points.h"
#include "platform/network.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/network_util.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/icon.h"
#include "ui/documents/data_forms.h"
#include "ui/lists/list_control.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using namespace qd_DunnetHelper;
using DunnetStruct::DunPointHistory;
using DunnetStruct::DunPointItem;
using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::Panel;
using qd_UIDataSettingHelper::takeItem;
using TID = kv_ConstTIDs;

namespace {

constexpr double TOAST_SECONDS = 2;
// An end date from this year on is shown as having no end.
constexpr int FOR_EVER = 2030;

std::string pointsText(int points, std::uint32_t unit) { return std::to_string(points) + localText(unit); }
// The id comes as text; one that does not begin with a number gives 0.
int contentId(const DunPointItem& item) { return std::atoi(item.id.c_str()); }

// Friend points have a picture of their own here.
void showIcon(const Panel& panel, const DunPointItem& item) {
  const int type = DunnetRewardTypeToPresentTypeTable().Find(item.type);
  qd_UIHelper::SetUpIconByPresentType(type, contentId(item), panel.find<kv_Icon>("icon_item"));
  // Has to follow the general call, whose icon it replaces.
  if (type == int(PresentType::FriendPoint)) panel.icon("icon_item", IconType::ETC_64, kv_ConstVars::COMMON_ICON_FP);
}

// Clothes for the other gender are not.
bool isOnOffer(const DunPointItem& item) {
  if (item.alive == 0) return false;
  // Only items are looked up in the item table, so other rewards pass without a check of gender.
  if (DunnetRewardTypeToPresentTypeTable().Find(item.type) != int(PresentType::Item)) return true;
  const auto* const row = kv_DataFactory::ItemBaseInfo().Get(contentId(item));
  // An item that the table does not know stays on offer.
  return !row || suitsPlayersGender(*row);
}

// The limit is tested first, so a daily_limit of 0 gives its own text whatever remaining holds.
// With a limit of 5 and 2 remaining, the third text is formatted with 2.
std::string buttonText(const DunPointItem& item) {
  if (item.daily_limit == 0) return localText(TID::DUNPOINT_ITEM_DAILYLIMIT_01);
  if (item.remaining == 0) return localText(TID::DUNPOINT_ITEM_DAILYLIMIT_03);
  return kv_TextL10N::INST().GetFormat(TID::DUNPOINT_ITEM_DAILYLIMIT_02, item.remaining);
}

}  // namespace

// --- The goods ---

void DunPoint_UI::dispose() {
  // Comes before the base class's dispose(), because it still looks up a control and has to remove
  // the scheduled event that would call this screen.
  hideToast();
  Popup_UI::dispose();
}

void DunPoint_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
  bind("list_item", m_list);
  m_list->setItemRendererClass<DunPoint_Item_Tile>();
  onClick("btn_help", [] { kv_UIMgr::INST->ckey_active(UIFileCID::DunPoint_Help); });
  onClick("btn_log", [] { kv_UIMgr::INST->ckey_active(UIFileCID::DunPoint_Log); });
  onClick("btn_close", [this] { close(); });
  Set_UIControlVisible("group_toast", false);
  // The cached balance fills the label until the delayed request brings the current one.
  showBalance();
}

void DunPoint_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  m_load->start({this, [this] {
                   requestBalance();
                   requestGoods();
                 }});
}

void DunPoint_UI::DeActivatingCall() {
  hideToast();
  Popup_UI::DeActivatingCall();
}

void DunPoint_UI::requestBalance() {
  RequestPoint({{this, [this](const kv_WebValue&) { showBalance(); }}});
}
void DunPoint_UI::requestGoods() {
  RequestPointItemList({{this, [this](const kv_WebValue&) { showGoods(); }}});
}

void DunPoint_UI::showBalance() { Set_UILabelText("label_point", pointsText(caches().Point, TID::DUNPOINT_DUNPOINT)); }

void DunPoint_UI::showGoods() {
  std::vector<DunPointItem> goods;
  // The filter works on a copy. The cache keeps the goods that are not on offer, and the history
  // can still find their names.
  std::ranges::copy_if(caches().PointItemList, std::back_inserter(goods), isOnOffer);
  m_list->DataProvider().Set(goods);
}

// --- An exchange. A lost answer may have taken the points, so it is never sent again. ---

void DunPoint_UI::ExchangePointToItem(const DunPointItem& item) {
  if (m_isExchanging) return;
  kv_DialogCloser closer;
  // Only the id is captured, because the dialog can stay open longer than the reference to the
  // item is good for.
  const auto confirm = [this, id = item.item_id] { exchange(id); };
  // Both buttons close the dialog, and only the second goes on to the exchange.
  closer.watch(kv_PopupManager::INST->Popup(kv_PopupManager::E_POPUP_STYLE01, kv_ConstVars::DUNPOINT_RES_EXCHANGE_POINT,
                                            {.handlers = {closer.closing(), closer.closing({this, confirm})}}));
  const auto window = closer.dialog();
  if (!window) return;
  const Panel panel = &window->content();
  panel.foreignText("label_name", item.name);
  panel.text("label_point", pointsText(item.point, TID::DUNPOINT_DUNPOINT));
  showIcon(panel, item);
}

void DunPoint_UI::exchange(int itemId) {
  // Tests and sets the flag in one step. The check in ExchangePointToItem() comes before the
  // dialog and sets nothing, so this one is what stops a second confirmation from sending a second
  // request.
  if (std::exchange(m_isExchanging, true)) return;
  qd_LoadingBarHelper::StartSemiLoading();
  const auto onAnswer = [this](const std::string& text) { onExchanged(text); };
  // A failed request passes through onExchanged() with an empty text, which unlocks the screen,
  // ends the loading display and asks for the balance, since the points may be gone. The error is
  // told after that.
  const auto onError = [this](const platform::IoError& error) {
    onExchanged("");
    kv_DialogCloser::tell("", kv_TextMarkup::plain(error.text), localText(TID::BTN_OK_02));
  };
  RequestPointExchange(itemId, 1, {{this, onAnswer}, {this, onError}});
}

// What is asked for again depends on the code: success refreshes the balance and the goods, "001"
// neither, "002" only the balance, "003" only the goods. Another code refreshes only the balance.
void DunPoint_UI::onExchanged(const std::string& text) {
  // The flag and the loading display are released before the answer is looked at, so no code can
  // leave the screen locked.
  m_isExchanging = false;
  qd_LoadingBarHelper::EndSemiLoading();
  const kv_WebAnswer answer(text);
  const std::string code = answer.code();
  if (code == kv_ConstVars::DUNNETHELPER_RESULT_CODE_SUCCESS) {
    OpenToast(localText(TID::DUNPOINT_EXCHANGE_000));
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_PRESENT_INFO_REQ{});  // or the mailbox would show them minutes later
  }
  if (code == "001") OpenToast(kv_TextMarkup::plain(answer.message()));
  if (code == "002") OpenToast(localText(TID::DUNPOINT_EXCHANGE_002));
  if (code == "003") OpenToast(localText(TID::DUNPOINT_EXCHANGE_003));
  if (code != "001" && code != "003") requestBalance();
  if (code == kv_ConstVars::DUNNETHELPER_RESULT_CODE_SUCCESS || code == "003") requestGoods();
}

// --- The toast ---

void DunPoint_UI::OpenToast(const std::string& text) {
  // Removes the timer of an earlier toast, which would otherwise close the new one too soon: with
  // a first toast at 0 s and a second at 1.5 s, the second would vanish at 2 s.
  hideToast();
  Set_UILabelText("label_toast", text);
  Set_UIControlVisible("group_toast", true);
  m_hold = kv_InputHold(*this, kv_InputHold::WHOLE);
  m_toast = kv_EventScheduleMgr::INST->RegistDuration(TOAST_SECONDS, {this, [this] {
                                                                        // Cleared first, so that hideToast() does not try to
                                                                        // remove the event that is just running.
                                                                        m_toast = nullptr;
                                                                        hideToast();
                                                                      }});
}

void DunPoint_UI::hideToast() {
  // Can be called with no toast showing. The manager is checked because this also runs from
  // dispose(), when it may no longer exist.
  if (const auto pending = std::exchange(m_toast, nullptr); pending && kv_EventScheduleMgr::INST)
    kv_EventScheduleMgr::INST->Remove(pending);
  m_hold.release();
  if (FindCustomId("group_toast")) Set_UIControlVisible("group_toast", false);
}

void DunPoint_Item_Tile::InitializedCall() {
  kv_TileControl::InitializedCall();
  onClick("btn_exchange", [this] {
    auto* const screen = kv_OpenScreen<DunPoint_UI>(UIFileCID::DunPoint);
    // The item is read at the click, so a tile that has been given other data exchanges what it
    // shows now.
    const auto* const item = dataAs<DunPointItem>();
    if (screen && item) screen->ExchangePointToItem(*item);
  });
}

void DunPoint_Item_Tile::setData(kv_ListItem item) {
  const auto* const good = takeItem<DunPointItem>(*this, std::move(item));
  if (!good) return;
  const Panel panel = this;
  panel.foreignText("label_name", good->name);
  panel.text("label_point", pointsText(good->point, TID::DUNPOINTITEM_DUNPOINT));
  // Reads the leading digits only: "2026-12-27 09:05:00" gives 2026 and is shown as it stands,
  // while "2030-01-01" or a text without a year gets the text for goods that do not expire.
  const int year = std::atoi(good->end_at.c_str());
  panel.text("label_time", year > 0 && year < FOR_EVER ? good->end_at : localText(TID::DUNPOINTITEM_FOREVER));
  showIcon(panel, *good);
  Set_UIButtonText("btn_exchange", 0, buttonText(*good));
  panel.enable("panel_inactive", good->remaining == 0);
}

// --- The history ---

void DunPoint_Log_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
  onClick("btn_close", [this] { close(); });
  bind("list_log", m_list);
  m_list->setItemRendererClass<DunPoint_Log_Tile>();
}

void DunPoint_Log_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  const auto show = [this](const kv_WebValue&) {
    std::vector<DunPoint_Log_Tile::Row> rows;
    // The name is looked up by item_id among the cached goods; an entry whose item is not there is
    // left out of the list.
    for (const DunPointHistory& entry : caches().PointLogList)
      if (const auto* const good = kv_FirstWith(caches().PointItemList, &DunPointItem::item_id, entry.item_id))
        rows.push_back({good->name, std::to_string(entry.point), entry.created_at});
    m_list->DataProvider().Set(rows);
  };
  RequestPointLogList({{this, show}});
}

void DunPoint_Log_Tile::setData(kv_ListItem item) {
  const auto* const row = takeItem<Row>(*this, std::move(item));
  if (!row) return;
  const Panel panel = this;
  panel.foreignText("label_item", row->name);
  panel.text("label_point", row->point);
  panel.text("label_time", row->time);
}

// --- Help ---

void DunPoint_Help_UI::InitializedCall() {
  Popup_UI::InitializedCall();
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { close(); }}));
  onClick("btn_close", [this] { close(); });
  onClick("btn_detail", [this] {
    platform::openUrl(qd_LoginHelper::IsUsePyxLogin() ? kv_ConstVars::DUNPOINTHELP_URL_REQUEST_PYX_RELEASE
                                                      : kv_ConstVars::DUNPOINTHELP_URL_REQUEST_NUV_RELEASE);
    close();
  });
  onClick("btn_get_point", [] {
    const kv_CoreLayerUI* const content = InfoPopup().open(kv_ConstVars::DUNPOINTHELP_RES_POINTPOP);
    if (!content) return;
    // Its one row says all that there is to say.
    auto& list = content->FindCustomId_Safety<kv_ListControl>("list_info");
    list.setItemRendererClass<kv_ItemRenderer>();
    // One blank form item is enough to make the list draw its row, which needs no data.
    list.DataProvider().Set(std::vector{kv_Make<kv_FormItem>()});
  });
}

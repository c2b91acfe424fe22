/*
 * Fills three lists of the options with buttons, each a title and what a tap on it does. The three
 * public functions only put together their rows, and fill() turns these into list items. Most taps
 * open a web page or another screen, while the campaign row starts a whole exchange with the
 * server. Addresses are looked up at the tap and not when the list is filled.
 */
#include "game/options/link_tabs.h"

#include "base/capabilities_helper.h"
#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "game/login/login_helper.h"
#include "game/login/nuv_helper.h"
#include "game/options/campagin_code_helper.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/channeling_helper.h"
#include "game/scenes/web/policy_tab.h"
#include "game/scenes/web/step_web_view.h"
#include "game/scenes/web/web_view_helper.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;

namespace {

constexpr std::uint32_t TID_ACCOUNT = 7690010, TID_LINK = 7690011, TID_EXIT = 7690012;

// Rows of buttons; a tap runs the second.
using Links = std::vector<std::pair<std::uint32_t, kv_UIHandler>>;

void fill(kv_CoreLayerUI& options, std::string_view listId, const Links& links) {
  std::vector<kv_Ref<kv_FormItem>> rows;
  for (const auto& [title, follow] : links) {
    const kv_UIValue text = localText(title);
    rows.push_back(
        kv_Make<kv_FormItem>(std::vector<kv_UIValue>{text, text, text, text, true}, std::vector<kv_UIHandler>{follow}));
  }
  auto& list = options.FindCustomId_Safety<kv_ListControl>(listId);
  // The account list is filled again at each opening, so the renderer is set only while the list
  // has none.
  if (!list.ItemRendererClass()) list.setItemRendererClass<kv_ItemRenderer>();
  list.DataProvider().Set(rows);
}

// The handler keeps only a view of the kind, so callers must pass text that lives as long as the
// row, as the literals here do.
auto openPage(std::string_view kind, std::uint32_t title) {
  return [kind, title] {
    WebViewHelper::LoadUrlViewWebPage(qd_ChannelingHelper::GetUrlByCurChannel(kind), nullptr,
                                      Step_WebView::FULLVIEW_MODE, localText(title));
  };
}

void linkAccount() {
  if (NUVHelper::IsNUV()) NUVHelper::Nuv_Id_LinkFlow();
  else kv_UIMgr::INST->ckey_active(UIFileCID::PrepareLogin);
}

}  // namespace

void fillPolicyPages(kv_CoreLayerUI& options) {
  using Policy = ItemrendererPolicyTab;
  // The address is captured by reference on purpose: these are static strings that may still be
  // empty when the list is filled, and a copy would keep them so. The reference stays good after
  // this lambda returns, since it names the static string itself.
  const auto page = [](const std::string& address, std::uint32_t title) {
    return std::pair{title, kv_UIHandler([&address, title] { Policy::open(address, localText(title)); })};
  };
  fill(options, "list_policy",
       {page(Policy::OptionETC_UseAgreeMentPageUrl, TID::POLICYOPTION_BTN_01),
        page(Policy::OptionETC_PayMentPageUrl, TID::POLICYOPTION_BTN_02),
        page(Policy::OptionETC_EcommerceWebPageUrl, TID::POLICYOPTION_BTN_03)});
}

void fillCustomerPages(kv_CoreLayerUI& options) {
  const auto page = [](std::uint32_t title, std::string_view kind) { return std::pair{title, openPage(kind, title)}; };
  fill(options, "list_service",
       {page(TID::USERSERVICEOPTION_BTN_01, "NOTICE"),
        page(TID::USERSERVICEOPTION_BTN_02, "MANUAL"),
        page(TID::USERSERVICEOPTION_BTN_03, "INQUIRY"),
        {TID::USERSERVICEOPTION_BTN_05, [] { kv_UIMgr::INST->ckey_active(UIFileCID::BillingHistory); }},
        page(TID::BULLETIN_BOARD_BUTTON_TEXT, "BBS_PRODUCTION")});
}

// Rows are built from nothing each time, so one that no longer applies drops out. A guest on a
// device other than iOS, with no masking, gets all four: account, link, campaign, exit.
void fillAccountRows(kv_CoreLayerUI& options) {
  Links rows{{TID_ACCOUNT, openPage("ABOUT", TID_ACCOUNT)}};
  if (qd_LoginHelper::IsGuestLogin()) rows.push_back({TID_LINK, linkAccount});
  if (!qd_LoginHelper::IsContentsMasking())
    rows.push_back({TID::OPTION_BUTTON_CAMPAGIN, CampaginCodeHelper::Send_Require_CampaginCodeList});
  if (!qd_CapabilitiesHelper::IsIOS())
    rows.push_back({TID_EXIT, [] { PopupHelper::askToExit(localText(TID::APPLICATION_EXIT)); }});
  fill(options, "list_account", rows);
}

/*
 * Leads the player through campaign pages in a web view: a list, the contents of one campaign, and
 * the entry of a code. The server's answers arrive through the Set functions, which build the
 * pages, and the requests of a page come back through takeRequest(). State links the steps: the
 * chosen campaign's id is needed to check the code, and a code that was accepted is needed to ask
 * for the present. The last contents page is kept so that a failed attempt can return to it.
 */
#include "game/options/campagin_code_helper.h"

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "game/login/nuv_request.h"
#include "game/options/campaign_pages.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/step_web_view.h"
#include "game/scenes/web/web_view_helper.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"
#include "protocol/web_request_helper.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace {

constexpr std::uint32_t TID_LOCKED = 7120751, TID_BACK_TO_LIST = 7010198;
constexpr std::uint32_t TID_CODE_INVALID = 7120683, TID_CODE_USED = 7120684, TID_CAMPAIGN_JOINED = 7120685,
                        TID_TOO_MANY_CODES = 7120750;

// The list is kept because the page names a campaign only by its position. strCampaginCode is
// filled once a code has been accepted, not when it is typed.
struct State {
  kv_List<CCampaignData> m_vecCampaginList;
  int m_curCampaginCodeDBID = 0;
  std::string strCampaginCode;
  bool CAMPAGINCODEINPUT_BAN = false;
  std::string CURRENTWEBVIEWCAMPAGINCONTENTSINFO;
};
State& state = kv_ClientState<State>();
// A weak reference, so remembering the page does not keep its view alive. The holder is allocated
// and not deleted, so no destructor runs for it when the program ends.
kv_Weak<Step_WebView>& page = *new kv_Weak<Step_WebView>;  // the latest

bool takeRequest(const WebBridge::Request& request);

void show(const std::string& html) {
  CampaginCodeHelper::CURRENTHTMLBUTTONTEXTTID = int(kv_ConstTIDs::OPTION_BUTTON_CAMPAGIN);
  WebViewHelper::LoadHtml(html, localText(kv_ConstTIDs::OPTION_BUTTON_CAMPAGIN), takeRequest);
  // Read after the page is loaded, so that it refers to the view that shows it.
  page = WebViewHelper::StepWebView();
}

bool takeRequest(const WebBridge::Request& request) {
  using namespace CampaginCodeHelper;
  // The first match wins: a request with a code is handled as such even if it carries other
  // fields. False tells the caller that nothing here has taken the request.
  if (request.code) {
    // The view closes before the code is checked; a retry opens the contents page anew.
    WebViewHelper::CloseWebView();
    RequestCampaginCode_C2WEB(*request.code);
  } else if (request.goesBack) {
    // Uses the kept list page, so going back asks the server for nothing.
    show(CURRENTWEBVIEWCAMPAGINLIST);
  } else if (request.campaign && !IsCampaginCodeInputBan()) {
    // Reached only without a ban. With one, IsCampaginCodeInputBan() has already told the player,
    // and the request ends as not taken.
    SendSelectCampaginDataInfo(*request.campaign);
  } else {
    return false;
  }
  return true;
}

// The page waits below the popup, unless the player has left the options meanwhile.
void tellAndReload(std::string_view title, std::string_view message, std::uint32_t button, const std::string& html) {
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::OptionSetting)) show(html);
  PopupHelper::OpenPopupStype1InputString(title, message, button);
}

void onCodeAnswer(const std::string& result, const std::string& typed) {
  using Vars = kv_ConstVars;
  // Used where another attempt makes sense: the player gets the contents page back together with
  // the message. After too many failures or a lock only the message appears. A result that matches
  // none of the constants does nothing.
  const auto retry = [](std::uint32_t id) {
    CampaginCodeHelper::ErrorPopupCloseReloadCampaginContentsInfo("", localText(id));
  };
  const auto tell = [](std::uint32_t id) { PopupHelper::OpenPopupStype1InputString("", localText(id)); };
  if (result == Vars::CAMPAGINCODEHELPER_RESULT_CODE_SUCESS) {
    // Stored before the next call, which reads the code from the state. If that request cannot be
    // sent, the player is told of the lost connection.
    CampaginCodeHelper::setCampaginCode(typed);
    if (!CampaginCodeHelper::SendCampaignPresentInfoRequest()) retry(kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING);
  } else if (result == Vars::CAMPAGINCODEHELPER_RESULT_CODE_BADREQUEST ||
             result == Vars::CAMPAGINCODEHELPER_RESULT_CODE_CAMPAGINCODE_FORMAT_INVALID ||
             result == Vars::CAMPAGINCODEHELPER_RESULT_CODE_CAMPAGINCODE_VALUE_INVALID) {
    retry(TID_CODE_INVALID);
  } else if (result == Vars::CAMPAGINCODEHELPER_RESULT_CODE_CAMPAGINCODE_IS_USED) {
    retry(TID_CODE_USED);
  } else if (result == Vars::CAMPAGINCODEHELPER_RESULT_CODE_CAMPAGIN_IS_JOINED) {
    retry(TID_CAMPAIGN_JOINED);
  } else if (result == Vars::CAMPAGINCODEHELPER_RESULT_CODE_CAMPAIGN_FAIL_COUNT_OVER) {
    tell(TID_TOO_MANY_CODES);
  } else if (result == Vars::CAMPAGINCODEHELPER_RESULT_CODE_CAMPAIGN_IS_LOCK) {
    tell(TID_LOCKED);
  }
}

}  // namespace

void NUVHelper::RequestCampaginCode(const std::string& strCampaginCode) {
  post(
      qd_WebRequestHelper::APIRequestURL() + kv_ConstVars::CAMPAGIN,
      {{"id", std::to_string(state.m_curCampaginCodeDBID)}, {"code", strCampaginCode}},
      [strCampaginCode](const kv_WebAnswer& answer) { onCodeAnswer(answer.code(), strCampaginCode); },
      [](const std::string&) {
        CampaginCodeHelper::ErrorPopupCloseReloadCampaginContentsInfo(
            "", localText(kv_ConstTIDs::SYSTEM_DISCONNECTED_WARNING));
      });
}

namespace CampaginCodeHelper {

void Send_Require_CampaginCodeList() { kv_NetworkUtil::PhysicalSocket().Send(CPacket_ACCOUNT_RESTRICT_INFO_REQ{}); }

void SetCampaginCodeInputRedirectionInfo(int /*redictionNumber*/, int redictionTime) {
  // Any time other than 0 sets the ban, and 0 lifts it. The time is not counted down here: the
  // flag holds until the next call.
  state.CAMPAGINCODEINPUT_BAN = redictionTime != 0;
}

void SetCampaginListWebView(const kv_List<CCampaignData>& vecCampaginList) {
  // The list and its page are replaced together, so that a position on the page finds the same
  // campaign in the list.
  state.m_vecCampaginList = vecCampaginList;
  CURRENTWEBVIEWCAMPAGINLIST = HtmlStringHelper::listPage(HtmlStringHelper::_campaginListHtmlFrome(), vecCampaginList);
  show(CURRENTWEBVIEWCAMPAGINLIST);
}

void SetCampaginContentsInfo(const std::string& strCampaginContens) {
  // Kept so that ErrorPopupCloseReloadCampaginContentsInfo() can show it again without asking the
  // server.
  state.CURRENTWEBVIEWCAMPAGINCONTENTSINFO = HtmlStringHelper::contentsPage(strCampaginContens);
  show(state.CURRENTWEBVIEWCAMPAGINCONTENTSINFO);
}

bool isPageOpen() { return bool(page.lock()); }

// More than a question: with a ban in force it also opens a popup and, if the options are still
// open, shows the list again. Each call repeats that.
bool IsCampaginCodeInputBan() {
  if (state.CAMPAGINCODEINPUT_BAN)
    tellAndReload("", localText(TID_LOCKED), TID_BACK_TO_LIST, CURRENTWEBVIEWCAMPAGINLIST);
  return state.CAMPAGINCODEINPUT_BAN;
}

void SendSelectCampaginDataInfo(int campaginListIndex) {
  // The page counts from 1: in a list of three, 1 picks the first entry and 3 the last, while 0
  // and 4 are ignored.
  if (campaginListIndex < 1 || campaginListIndex > int(state.m_vecCampaginList.size())) return;
  const std::uint32_t id = state.m_vecCampaginList[std::size_t(campaginListIndex) - 1].m_unCampaignDBID;
  // Stored before the contents are asked for, as the check of the code and the request for the
  // present both send this id.
  state.m_curCampaginCodeDBID = int(id);
  SendCampaginInfoREQ(id);
}

void SendCampaginInfoREQ(std::uint32_t selectCampaginContentesCID) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CAMPAIGN_CONTENTS_REQ{selectCampaginContentesCID});
}

void RequestCampaginCode_C2WEB(const std::string& strCampaginCode) { NUVHelper::RequestCampaginCode(strCampaginCode); }

int CurrentCampaginCodeDBID() { return state.m_curCampaginCodeDBID; }

void setCampaginCode(std::string code) { state.strCampaginCode = std::move(code); }

// Sends the stored id and code, so both must be set before. The result tells whether the request
// could be sent, not whether there is a present.
bool SendCampaignPresentInfoRequest() {
  return kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_CAMPAIGN_PRESENT_REQ{std::uint32_t(state.m_curCampaginCodeDBID), state.strCampaginCode});
}

void ErrorPopupCloseReloadCampaginContentsInfo(std::string_view title, std::string_view message) {
  // If the options have been closed meanwhile, only the popup appears and no page is loaded.
  tellAndReload(title, message, 0, state.CURRENTWEBVIEWCAMPAGINCONTENTSINFO);
}

}  // namespace CampaginCodeHelper

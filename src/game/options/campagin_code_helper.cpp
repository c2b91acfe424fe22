#include "game/options/campagin_code_helper.h"

#include "data/constants/const_tids.h"
#include "game/fillers/panel.h"
#include "game/login/nuv_helper.h"
#include "game/options/campaign_pages.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/web_view_helper.h"
#include "protocol/messages/shop_messages.h"
#include "protocol/network_util.h"

using qd_UIDataSettingHelper::localText;

namespace {

constexpr std::uint32_t TID_LOCKED = 7120751, TID_BACK_TO_LIST = 7010198;

struct State {
  kv_List<CCampaignData> m_vecCampaginList;
  int m_curCampaginCodeDBID = 0;
  std::string strCampaginCode;
  bool CAMPAGINCODEINPUT_BAN = false;
  std::string CURRENTWEBVIEWCAMPAGINCONTENTSINFO;
};
State& state = *new State;

void show(const std::string& page) {
  CampaginCodeHelper::CURRENTHTMLBUTTONTEXTTID = int(kv_ConstTIDs::OPTION_BUTTON_CAMPAGIN);
  WebViewHelper::LoadHtml(page, localText(kv_ConstTIDs::OPTION_BUTTON_CAMPAGIN));
}

// Popups lie below the web view.
void tellAndReload(std::string_view title, std::string_view message, std::uint32_t button, std::string page) {
  WebViewHelper::CloseWebView();
  PopupHelper::OpenPopupStype1InputString(title, message, button, 0, false, [page = std::move(page)] { show(page); });
}

}  // namespace

namespace CampaginCodeHelper {

void Send_Require_CampaginCodeList() { kv_NetworkUtil::PhysicalSocket().Send(CPacket_ACCOUNT_RESTRICT_INFO_REQ{}); }

void SetCampaginCodeInputRedirectionInfo(int /*redictionNumber*/, int redictionTime) {
  state.CAMPAGINCODEINPUT_BAN = redictionTime != 0;
}

void SetCampaginListWebView(const kv_List<CCampaignData>& vecCampaginList) {
  state.m_vecCampaginList = vecCampaginList;
  CURRENTWEBVIEWCAMPAGINLIST = HtmlStringHelper::listPage(HtmlStringHelper::_campaginListHtmlFrome(), vecCampaginList);
  show(CURRENTWEBVIEWCAMPAGINLIST);
}

void SetCampaginContentsInfo(const std::string& strCampaginContens) {
  state.CURRENTWEBVIEWCAMPAGINCONTENTSINFO = HtmlStringHelper::contentsPage(strCampaginContens);
  show(state.CURRENTWEBVIEWCAMPAGINCONTENTSINFO);
}

bool IsCampaginCodeInputBan() {
  if (state.CAMPAGINCODEINPUT_BAN)
    tellAndReload("", localText(TID_LOCKED), TID_BACK_TO_LIST, CURRENTWEBVIEWCAMPAGINLIST);
  return state.CAMPAGINCODEINPUT_BAN;
}

void SendSelectCampaginDataInfo(int campaginListIndex) {
  if (campaginListIndex < 1 || campaginListIndex > int(state.m_vecCampaginList.size())) return;
  const std::uint32_t id = state.m_vecCampaginList[std::size_t(campaginListIndex) - 1].m_unCampaignDBID;
  state.m_curCampaginCodeDBID = int(id);
  SendCampaginInfoREQ(id);
}

void SendCampaginInfoREQ(std::uint32_t selectCampaginContentesCID) {
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_CAMPAIGN_CONTENTS_REQ{selectCampaginContentesCID});
}

void RequestCampaginCode_C2WEB(const std::string& strCampaginCode) { NUVHelper::RequestCampaginCode(strCampaginCode); }

int CurrentCampaginCodeDBID() { return state.m_curCampaginCodeDBID; }

void setCampaginCode(std::string code) { state.strCampaginCode = std::move(code); }

bool SendCampaignPresentInfoRequest() {
  return kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_CAMPAIGN_PRESENT_REQ{std::uint32_t(state.m_curCampaginCodeDBID), state.strCampaginCode});
}

void ErrorPopupCloseReloadCampaginContentsInfo(std::string_view title, std::string_view message) {
  tellAndReload(title, message, 0, state.CURRENTWEBVIEWCAMPAGINCONTENTSINFO);
}

}  // namespace CampaginCodeHelper

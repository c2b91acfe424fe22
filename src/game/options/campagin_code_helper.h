#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "objects/client_state.h"
#include "protocol/records/shop_records.h"

// Campaign codes. The player opens the list from the options, chooses a campaign in the web view, and types its code
// there. The web API checks the code, and only then is the game server asked for the present. The pages are made from
// templates of the game's files, and talk back through the web view's scene (game/scenes/web/web_bridge.h).
namespace CampaginCodeHelper {

void Send_Require_CampaginCodeList();  // begins a visit: first whether the player may enter codes at all

// --- For the hooks ---

void SetCampaginCodeInputRedirectionInfo(int redictionNumber, int redictionTime);  // any time but 0 is a ban
void SetCampaginListWebView(const kv_List<CCampaignData>& vecCampaginList);
void SetCampaginContentsInfo(const std::string& strCampaginContens);  // a campaign's page
bool isPageOpen();                                                    // one of these

// --- What the player does on a page ---

inline std::string& CURRENTWEBVIEWCAMPAGINLIST = kv_ClientState<std::string>();  // the list as it was last shown
inline int& CURRENTHTMLBUTTONTEXTTID = kv_ClientState<int>();                    // its title
bool IsCampaginCodeInputBan();                                                   // tells the player so, too
void SendSelectCampaginDataInfo(int campaginListIndex);                          // counted from 1
void SendCampaginInfoREQ(std::uint32_t selectCampaginContentesCID);  // asks for a page; the chosen campaign stays
void RequestCampaginCode_C2WEB(const std::string& strCampaginCode);

// --- For the web API's answer ---

int CurrentCampaginCodeDBID();  // the campaign that was chosen last; 0 before that
void setCampaginCode(std::string code);
bool SendCampaignPresentInfoRequest();  // for that campaign and code
// A popup over the closed web view, whose OK leads back to the campaign's page.
void ErrorPopupCloseReloadCampaginContentsInfo(std::string_view title, std::string_view message);

}  // namespace CampaginCodeHelper

namespace NUVHelper {

void RequestCampaginCode(const std::string& strCampaginCode);  // for the campaign that is selected

}  // namespace NUVHelper

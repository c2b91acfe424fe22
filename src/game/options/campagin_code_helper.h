#pragma once

#include <string>

#include "game/scenes/popup_helper.h"
#include "platform/trace.h"

// Campaign codes.
namespace CampaginCodeHelper {

struct WebCheck {
  std::string state, acceptedCode;
};
inline WebCheck& webCheck = *new WebCheck;

inline int CurrentCampaginCodeDBID() { return 0; }
inline void setState(std::string resultCode) { webCheck.state = std::move(resultCode); }
inline void setCampaginCode(std::string code) { webCheck.acceptedCode = std::move(code); }
inline void SendCampaignPresentInfoRequest() {}
inline void ErrorPopupCloseReloadCampaginContentsInfo(std::string_view title, std::string_view message) {
  PopupHelper::OpenPopupStype1InputString(title, message);
}

// --- For the web view ---

inline std::string CURRENTWEBVIEWCAMPAGINLIST;  // the HTML of the list last shown
inline int CURRENTHTMLBUTTONTEXTTID = 0;        // its title

inline bool IsCampaginCodeInputBan() { return false; }
inline void SendSelectCampaginDataInfo(int index) { platform::trace("[campaign] chosen: " + std::to_string(index)); }
inline void RequestCampaginCode_C2WEB(const std::string& strCampaginCode) {
  platform::trace("[campaign] a code of " + std::to_string(strCampaginCode.size()) + " bytes");
}

}  // namespace CampaginCodeHelper

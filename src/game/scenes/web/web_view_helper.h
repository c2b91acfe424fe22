#pragma once

#include <string>

#include "game/scenes/web/web_bridge.h"
#include "objects/call.h"

class Step_WebView;

// Web pages over the game, one at a time: a new one closes the one before. On a device without a web view nothing
// opens and no callback is called.
namespace WebViewHelper {

enum : int {  // kinds of pages
  NONE,
  CAMPAGINCODE_INTPUT,
  FRIENDCODE_INTPUT,
  USE_AGREEMENMT,
  PAYMENT,
  ECOMMERCE,
  NEWREGISTRATION,
  FORGOT_ID,
  HELP,
  PURCHACE,
  NOTICE,
  LINKAGE_ID,
  ACCOUNTINFO,
  NUV_TEST,
  BBS
};

// The modes are those of Step_WebView (step_web_view.h): 0 has a close button, 1 asks to agree to the terms. When the
// page goes, the end callback is called (in mode 1 only if the player has agreed), and then the close callback.
void LoadUrlViewWebPage(const std::string& strUrl, kv_Call<> evtWebViewEndFnc = nullptr, int webViewMode = 0,
                        const std::string& strTitle = "", bool bCacheOff = false, kv_Call<> evtClose = nullptr);
// Loads it unseen.
void CachingUrl(const std::string& strUrl, kv_Call<> evtWebViewEndFnc = nullptr, int webViewMode = 0,
                const std::string& strTitle = "", bool bCacheOff = false, kv_Call<> evtClose = nullptr);
// Shows the page that is loaded, with the arguments of that time, if its address contains this one. Else loads it.
void OpenUrlWebView(const std::string& strUrl, kv_Call<> evtWebViewEndFnc = nullptr, int webViewMode = 0,
                    const std::string& strTitle = "", bool bCacheOff = false, kv_Call<> evtClose = nullptr);
// A page of the client's own. Only these are heard.
void LoadHtml(const std::string& strHtml, const std::string& strTitle = "", WebBridge::Handler onRequest = nullptr);

void CloseWebView();
Step_WebView* StepWebView();  // null when there is none
bool IsOpenWebView();         // also one that is loaded unseen

void reset();  // as at the start of the program; no callback is called

}  // namespace WebViewHelper

/*
 * Keeps the one page scene there may be, and replaces, shows or closes it. A new page goes through
 * replaceScene(), gets its address or text and enters the engine. CachingUrl() leaves out the
 * entering, so OpenUrlWebView() can show the loaded page later.
 */
#include "game/scenes/web/web_view_helper.h"

#include <fmt/format.h>

#include "base/maths/math_helper.h"
#include "engine/core_engine.h"
#include "game/scenes/web/step_web_view.h"
#include "platform/trace.h"
#include "ui/ui_mgr.h"

namespace WebViewHelper {
namespace {

kv_Ref<Step_WebView>& current = *new kv_Ref<Step_WebView>;

void abandon() {
  // The variable is emptied before the scene is touched, so code that runs meanwhile finds no page
  // instead of a half-closed one.
  if (const auto scene = std::exchange(current, nullptr)) scene->abandon();
}

kv_Ref<Step_WebView> replaceScene(kv_Call<> evtClose) {
  // The view is made before anything is closed: on a device without one, the old page stays as it
  // is.
  auto view = kv_UIMgr::INST ? platform::makeWebView() : nullptr;
  if (!view) {
    platform::trace("This Device is not Support WebView");
    return nullptr;
  }
  // The old page still calls its callbacks here, and these may open another page. That one is then
  // dropped without a call, or the replacing could go round in circles.
  CloseWebView();
  abandon();  // what its callbacks have opened
  return current = kv_Make<Step_WebView>(std::move(view), std::move(evtClose));
}

kv_Ref<Step_WebView> load(std::string url, kv_Call<> onEnd, int mode, const std::string& title, bool isCacheOff,
                          kv_Call<> onClose) {
  const auto scene = replaceScene(std::move(onClose));
  if (!scene) return nullptr;
  // A random query makes the address a new one for any cache. It brings its own question mark, so
  // the address must come without a query.
  if (isCacheOff) url += fmt::format("?{:.16f}", qd_MathHelper::RandomRangeNumber(0, 1));
  scene->SetUrl(std::move(url), std::move(onEnd), mode, title);
  scene->LoadUrl();
  return scene;
}

}  // namespace

void LoadUrlViewWebPage(const std::string& strUrl, kv_Call<> evtWebViewEndFnc, int webViewMode,
                        const std::string& strTitle, bool bCacheOff, kv_Call<> evtClose) {
  if (const auto scene =
          load(strUrl, std::move(evtWebViewEndFnc), webViewMode, strTitle, bCacheOff, std::move(evtClose)))
    kv_EngineINST->Enter(scene);
}

void CachingUrl(const std::string& strUrl, kv_Call<> evtWebViewEndFnc, int webViewMode, const std::string& strTitle,
                bool bCacheOff, kv_Call<> evtClose) {
  load(strUrl, std::move(evtWebViewEndFnc), webViewMode, strTitle, bCacheOff, std::move(evtClose));
}

void OpenUrlWebView(const std::string& strUrl, kv_Call<> evtWebViewEndFnc, int webViewMode, const std::string& strTitle,
                    bool bCacheOff, kv_Call<> evtClose) {
  // A search instead of a comparison, because the loaded address may have the random query at its
  // end. An empty address is found in every page.
  if (StepWebView() && current->GetUrl().find(strUrl) != std::string::npos) kv_EngineINST->Enter(current);
  else LoadUrlViewWebPage(strUrl, std::move(evtWebViewEndFnc), webViewMode, strTitle, bCacheOff, std::move(evtClose));
}

void LoadHtml(const std::string& strHtml, const std::string& strTitle, WebBridge::Handler onRequest) {
  const auto scene = replaceScene(nullptr);
  if (!scene) return;
  scene->SetHtml(strHtml, strTitle, std::move(onRequest));
  kv_EngineINST->Enter(scene);
  scene->LoadHtml();
}

void CloseWebView() {
  if (const auto scene = std::exchange(current, nullptr)) scene->dispose();
}

// A page closed by its own button is still held here, so being gone has to count as none.
Step_WebView* StepWebView() { return current && !current->IsGone() ? current.get() : nullptr; }
bool IsOpenWebView() { return StepWebView() && current->IsOpenWebView(); }

void reset() {
  abandon();
  // The failed title lives outside the scene, so dropping the page does not clear it.
  Step_WebView::forgetFailure();
}

}  // namespace WebViewHelper

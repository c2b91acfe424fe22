#pragma once

#include <string>

#include "game/scenes/core_scene.h"
#include "game/scenes/web/web_bridge.h"
#include "objects/call.h"
#include "platform/web/web_view.h"

class WebFrame;

// One web page in its frame, above the interface, which it hides. It is made by WebViewHelper. While a dialog is open
// that has come since, the page steps aside: whoever tells the player something need not know of it.
class Step_WebView final : public kv_CoreScene {
 public:
  enum : int { NONE, USEAGREEMENTCHECK_MODE, FULLVIEW_MODE };

  Step_WebView(kv_Ref<platform::WebView> view, kv_Call<> evtClose);
  void dispose() override;  // closes it
  void abandon();           // the same, but calls nobody
  static void forgetFailure();

  void SetUrl(std::string strUrl, kv_Call<> evtWebViewEndFnc = nullptr, int webViewMode = NONE,
              const std::string& strTitle = "");
  void SetHtml(std::string strHtml, const std::string& strTitle, WebBridge::Handler onRequest = nullptr);
  void LoadUrl();
  void LoadHtml();
  const std::string& GetUrl() const { return m_url; }
  bool IsOpenWebView() const { return m_isOpened; }
  WebFrame* frame() const;  // null when its document has failed

  bool OnEntering() override;
  void OnBeforeRunning() override {}
  void OnLeaving() override;
  void Update(double elapsed) override;
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;
  int OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) override;
  int OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice& device) override;
  void setVisible(bool shown) override;
  bool IsSkipNextRendering() const override { return isVisible(); }
  int EPriority() const override { return 8000; }

 private:
  ~Step_WebView() override;
  bool asksToAgree() const { return m_mode == USEAGREEMENTCHECK_MODE; }
  void setTitle(const std::string& title);
  void insistOnTerms();
  void onLocationChanging(platform::WebView::LocationChange* change);
  void onLoadError(const std::string& why);

  const kv_Ref<platform::WebView> m_view;
  const kv_Ref<WebFrame> m_frame;
  kv_Call<> m_onEnd, m_onClose;
  WebBridge::Handler m_onRequest;
  std::string m_url, m_html;
  int m_mode = NONE;
  bool m_isOpened = false, m_hasAgreed = false, m_isClosing = false;
};

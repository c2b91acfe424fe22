#pragma once

#include <string>

#include "game/scenes/step_core_running.h"
#include "objects/call.h"
#include "platform/web/web_view.h"

class WebFrame;

// One web page in its frame, above the interface, which it hides. It is an ordinary layer, never the running scene, and
// is made by WebViewHelper. It steps aside while a popup of its own is open.
class Step_WebView final : public Step_CoreRunning {
 public:
  enum : int { NONE, USEAGREEMENTCHECK_MODE, FULLVIEW_MODE };

  Step_WebView(kv_Ref<platform::WebView> view, kv_Call<> evtClose);
  void dispose() override;  // closes it
  void abandon();           // the same, but calls nobody
  static void forgetFailure();

  void SetUrl(std::string strUrl, kv_Call<> evtWebViewEndFnc = nullptr, int webViewMode = NONE,
              const std::string& strTitle = "");
  void SetHtml(std::string strHtml, const std::string& strTitle);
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
  kv_CoreEntity* Player() const override { return nullptr; }

 private:
  ~Step_WebView() override;
  bool asksToAgree() const { return m_mode == USEAGREEMENTCHECK_MODE; }
  void setTitle(const std::string& title);
  void insistOnTerms();
  void tell(const std::string& title, const std::string& message);
  void onLocationChanging(platform::WebView::LocationChange* change);
  void onLoadError(const std::string& why);

  const kv_Ref<platform::WebView> m_view;
  const kv_Ref<WebFrame> m_frame;
  kv_Call<> m_onEnd, m_onClose;
  std::string m_url, m_html;
  int m_mode = NONE;
  bool m_isOpened = false, m_hasAgreed = false, m_waitsForPopup = false, m_isClosing = false;
};

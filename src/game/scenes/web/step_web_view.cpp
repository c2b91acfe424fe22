/*
 * Runs one web page as a scene, which ties the platform's web view to a drawn frame with the title
 * and the buttons. The address or text is set first and then loaded; entering the engine places
 * and attaches the view, and leaving it detaches the view and calls the callbacks. Presses and the
 * back key are judged here, because the frame takes no input itself. The title of a failed page
 * outlives its scene, for the next page to show.
 */
#include "game/scenes/web/step_web_view.h"

#include <optional>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/text_l10n.h"
#include "engine/core_engine.h"
#include "game/scenes/popup_helper.h"
#include "game/scenes/web/web_frame.h"
#include "render/render_stacks.h"
#include "ui/core/ui_args.h"
#include "ui/ui_mgr.h"

using Code = kv_ReturnCodeType;

namespace {

constexpr int INPUT_PAUSE_MS = 200;

std::optional<std::string>& failedTitle =
    *new std::optional<std::string>;  // the next page shows it in place of its own

// A page that is loaded unseen may wait through a change of place.
kv_Ref<WebFrame> makeFrame() {
  const auto layer = kv_UIMgr::INST->DontDestoryCreateUI_Immediately(kv_ConstVars::WEBVIEW_UI_SKINRES,
                                                                     makeScreen<WebFrame>, UILayerGroup::TOP);
  return static_cast<WebFrame*>(layer.get());
}

}  // namespace

Step_WebView::Step_WebView(kv_Ref<platform::WebView> view, kv_Call<> evtClose)
    : m_view(std::move(view)), m_frame(makeFrame()), m_onClose(std::move(evtClose)) {
  m_view->add<&Step_WebView::onLocationChanging>(platform::WebView::LOCATION_CHANGING, this);
  m_view->add<&Step_WebView::onLoadError>(platform::WebView::LOAD_ERROR, this);
}

Step_WebView::~Step_WebView() = default;

void Step_WebView::dispose() {
  // A callback may close the page again while it is closing; the second call ends here.
  if (std::exchange(m_isClosing, true)) return;
  // Others may let go of the scene on the way, so this reference keeps it alive to the last line.
  const kv_Ref held(this);
  if (frame() && kv_UIMgr::INST) kv_UIMgr::INST->Destroy(frame());
  m_view->dispose();
  // The callbacks are cleared after this, because OnLeaving() still needs them.
  if (kv_EngineINST) kv_EngineINST->Leave(this);
  m_onEnd = m_onClose = nullptr;
  kv_CoreScene::dispose();
}

// With the callbacks gone before dispose(), OnLeaving() finds nobody to call.
void Step_WebView::abandon() {
  m_onEnd = m_onClose = nullptr;
  dispose();
}

void Step_WebView::forgetFailure() { failedTitle.reset(); }

// The reference outlasts the layer itself, so a frame that was destroyed counts as none.
WebFrame* Step_WebView::frame() const { return m_frame && !m_frame->IsGone() ? m_frame.get() : nullptr; }

// --- The page ---

void Step_WebView::SetUrl(std::string strUrl, kv_Call<> evtWebViewEndFnc, int webViewMode,
                          const std::string& strTitle) {
  m_url = std::move(strUrl);
  m_onEnd = std::move(evtWebViewEndFnc);
  m_mode = webViewMode;
  setTitle(strTitle);
}

void Step_WebView::SetHtml(std::string strHtml, const std::string& strTitle, WebBridge::Handler onRequest) {
  m_html = std::move(strHtml);
  m_onRequest = std::move(onRequest);
  m_mode = FULLVIEW_MODE;
  setTitle(strTitle);
}

void Step_WebView::setTitle(const std::string& title) {
  // The kept title is used up here, so it shows once: after "Notice" has failed, a page opened as
  // "Help" is called "Notice", and the one after it has its own title. A kept title that is empty
  // wins too.
  const std::string shown = std::exchange(failedTitle, std::nullopt).value_or(title);
  if (frame()) frame()->setTitle(shown);
}

void Step_WebView::LoadUrl() {
  platform::trace("[ WebView ] LoadURL " + m_url.substr(0, m_url.find_first_of("?#")));  // a query may hold a key
  m_isOpened = true;
  m_view->loadUrl(m_url);
}

// Without the rewriting, the scripts' short targets would not be whole addresses that
// onLocationChanging() can read.
void Step_WebView::LoadHtml() {
  m_isOpened = true;
  m_view->loadText(WebBridge::rewrite(m_html));
}

void Step_WebView::onLocationChanging(platform::WebView::LocationChange* change) {
  if (!change->isFromText || !m_onRequest) return;
  // The handler may close this page, so the scene is held until the answer is stored.
  const kv_Ref held(this);
  change->cancelled = m_onRequest(WebBridge::read(change->location));
}

void Step_WebView::onLoadError(const std::string& why) {
  failedTitle = frame() ? frame()->title() : "";
  PopupHelper::OpenPopupStype1InputString("WebViewURLLoadError", why);
}

void Step_WebView::insistOnTerms() {
  kv_EngineINST->OnLock_Input(INPUT_PAUSE_MS);
  PopupHelper::OpenPopupStype1InputString("", kv_TextL10N::INST().Get(kv_ConstTIDs::WEBVIEW_USEAGREEMENTCHECK_BACK));
}

// --- The layer ---

bool Step_WebView::OnEntering() {
  const bool enters = kv_CoreScene::OnEntering();
  const kv_Rectangle window = kv_EngineINST->GetOriginalViewPort();
  m_view->setArea(frame() ? frame()->layOut(asksToAgree())
                          : platform::Area{int(window.x), int(window.y), int(window.width), int(window.height)});
  // A scene that is hidden as it enters gets its view later, from setVisible().
  if (isVisible()) m_view->attach(*kv_EngineINST->MainStage());
  return enters;
}

void Step_WebView::OnLeaving() {
  const kv_Ref held(this);
  if (!m_view->IsGone()) m_view->detach();
  const kv_Call<> onClose = m_onClose;  // the end callback may close the scene
  // Consent and end callback are both taken out as they are read, so a second leaving cannot use
  // them again. The consent stands first in the condition, so it is cleared in every mode.
  if (std::exchange(m_hasAgreed, false) || !asksToAgree()) std::exchange(m_onEnd, nullptr)();
  onClose();
  m_isOpened = false;
  kv_CoreScene::OnLeaving();
}

void Step_WebView::setVisible(bool shown) {
  kv_CoreScene::setVisible(shown);
  // Outside the engine the view is left alone, so a page that is loaded unseen stays unseen.
  if (m_view->IsGone() || !kv_EngineINST->IsExist(this)) return;
  shown ? m_view->attach(*kv_EngineINST->MainStage()) : m_view->detach();
}

void Step_WebView::Update(double elapsed) {
  // Equal values mean that something must change: a dialog is open and the page shows, or there is
  // none and the page is hidden. Otherwise setVisible() is not called, and the view is not
  // attached anew with each update.
  if (const bool isTold = kv_UIMgr::INST->IsExistActivedPopupWindow(m_frame->GetID()); isTold == isVisible())
    setVisible(!isTold);
  if (frame()) frame()->Update(elapsed);
}

void Step_WebView::Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (!frame()) return;
  const kv_Pushed pushed;
  // The frame is already scaled to the window's pixels, so no other transform may be left on the
  // stack.
  kv_MatrixStack::Current().identity();
  const kv_UIArgs args;
  frame()->Render(renderer, &args);
}

int Step_WebView::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice&) {
  if (!isVisible() || !keyboard.IsKeyUpOnce(kv_BackKey::KEY)) return Code::S_OK_CONTINUE;
  // The page's own history comes first. At its beginning, the terms cannot be left by this key,
  // while other pages close.
  if (m_view->canGoBack()) m_view->historyBack();
  else if (asksToAgree()) insistOnTerms();
  else dispose();
  return Code::S_OK_BREAK;
}

int Step_WebView::OnMouseEventProc(kv_Mouse& mouse, kv_Touch&, kv_InputDevice&) {
  using enum WebFrame::Button;
  if (!isVisible()) return Code::S_OK_CONTINUE;
  // A visible page swallows mouse events that hit no button too, so that nothing beneath it is
  // pressed.
  if (!frame() || !mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) return Code::S_OK_BREAK;
  const WebFrame::Button button = frame()->buttonAt(mouse.CurPos());
  if (button == CANCEL) insistOnTerms();
  // The consent must be set before dispose() below, since OnLeaving() reads it on the way out.
  if (button == CONFIRM) kv_EngineINST->OnLock_Input(INPUT_PAUSE_MS), m_hasAgreed = true;
  if (button == CONFIRM || button == CLOSE) dispose();
  return Code::S_OK_BREAK;
}

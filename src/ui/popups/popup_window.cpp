/*
 * Measures, draws and closes the frame of a dialog. The back key, the close button and the closing
 * clicks meet in refuse(), which runs the stored answer and then makes sure that the window goes.
 * Closing from outside plays an animation first; both ways end in close(), which waits for the
 * manager's event that the layer has left and only then destroys the window.
 */
#include "ui/popups/popup_window.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "engine/render_helper.h"
#include "ui/animation/animator.h"
#include "ui/controls/group.h"
#include "ui/controls/skinable.h"
#include "ui/ui_mgr.h"

using Code = kv_ReturnCodeType;

kv_PopupWindow::kv_PopupWindow() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { refuse(); }}));
}

kv_PopupWindow::~kv_PopupWindow() = default;

void kv_PopupWindow::InitializedCall() {
  bind("group_title", m_groupTitle);
  bind("group_btn_list", m_groupBtnList);
  bind(SKINABLE_CONTENT, m_contentSkin);
}

void kv_PopupWindow::dispose() {
  m_contentSkin = nullptr;
  m_refusal = nullptr;
  kv_CoreLayerUI::dispose();
}

kv_CoreLayerUI& kv_PopupWindow::content() const {
  kv_CoreLayerUI* layer = m_contentSkin ? m_contentSkin->Content() : nullptr;
  return layer ? *layer : kv_ControlFactory::IDENTITY<kv_CoreLayerUI>();
}

// --- Its parts and its size ---

void kv_PopupWindow::SetUseTitle(bool flag) {
  m_bUseTitle = flag;
  if (m_groupTitle) m_groupTitle->setVisible(flag);
}

void kv_PopupWindow::SetUseClose(bool flag) {
  Set_UIControlVisible("btn_x", flag);
  Set_UIInputEnable("btn_x", flag);
}

void kv_PopupWindow::SetButtonGroup(bool flag) {
  m_bUseBtnGroup = flag;
  if (!m_groupBtnList) return;
  m_groupBtnList->setVisible(flag);
  m_groupBtnList->inputchildren = flag;
}

void kv_PopupWindow::Validate() {
  kv_CoreLayerUI::Validate();
  if (!m_contentSkin) return;  // its document is being read
  if (!m_bUseTitle) m_groupTitle->setHeight(0);

  kv_Skinable& holder = *m_contentSkin;
  // The sums are made in double and clamped before they become int, so large sizes cannot
  // overflow. With a top padding of 10, a title of 60, content of 200, a bottom padding of 10 and
  // a row of 53 + 5, above is 70 and the height 338.
  const double above = double(holder.padding_top()) + m_groupTitle->height();
  const double buttons = m_bUseBtnGroup ? double(m_groupBtnList->height()) + m_groupBtnList->padding_bottom() : 0;
  const auto size = [](double sum) { return int(std::clamp<double>(sum, 0, MAX_SIZE)); };
  m_nWidth = size(double(holder.padding_left()) + holder.width() + holder.padding_right());
  m_nHeight = size(above + holder.height() + holder.padding_bottom() + buttons);
  setPivot_x(0.5);
  setPivot_y(0.5);
  holder.MoveTo(kv_ToInt(localPivot().x + holder.padding_left()), kv_ToInt(localPivot().y + above));
}

// --- Input and picture ---

int kv_PopupWindow::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  const int answer = kv_CoreLayerUI::OnMouseDown(point, mouse);
  return m_bIsModal ? Code::S_OK_BREAK : answer;
}

int kv_PopupWindow::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  // The children get the release first. If a handler has marked the window closed by the time
  // refuse() runs, that call does nothing, so one click does not give two answers.
  const int answer = kv_CoreLayerUI::OnMouseUp(point, mouse);
  if (m_bClickAnywhereToClose || (m_bClickOutToClose && !CheckIsPicked(point, false)))
    qd_EventHelper::DispatchEvent(0, {this, [this] { refuse(); }});
  return m_bIsModal ? Code::S_OK_BREAK : answer;
}

void kv_PopupWindow::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // Drawn before the window itself, so the dimming lies beneath it.
  if (m_bIsModal) qd_RenderHelper::RenderDimmedScreen(renderer);
  kv_CoreLayerUI::Render(renderer, args);
}

// --- Closing ---

void kv_PopupWindow::refuse() {
  if (m_bIsClosed) return;  // it has been answered, and is on its way out
  // The answer may drop the last reference to this window, which is still used after it.
  const kv_Ref held(this);
  m_refusal(*this);
  // A handler that went through kv_PopupManager::Close has set the mark, and the animation closes
  // the window later. Otherwise it closes here, without one.
  if (!m_bIsClosed) close();
}

// One that was never shown is not updated, and would wait for its animation for good.
void kv_PopupWindow::playClosing() {
  if (!IsActivated() || !OnAnimationPlayInfo<&kv_PopupWindow::onClosingEnded>("CLOSE", kv_AnimationEvent::OVER, this))
    close();
}

void kv_PopupWindow::onClosingEnded() {
  GetAnimator().removeEventListener<&kv_PopupWindow::onClosingEnded>(kv_AnimationEvent::OVER, this);
  close();
}

void kv_PopupWindow::close() {
  if (!kv_UIMgr::INST || IsGone()) return;
  const kv_Ref held(this);
  // Listening starts before the base class closes the layer, so the event is heard even if it
  // comes during that call.
  kv_UIMgr::INST->addEventListener<&kv_PopupWindow::onLayerLeft>(kv_UIMgrEvent::DEACTIVATE_COMPLETE, this);
  kv_CoreLayerUI::close();
}

void kv_PopupWindow::onLayerLeft(std::uint32_t id) {
  // The event is sent for other layers too, so the id decides. The listener is removed before the
  // window is destroyed.
  if (id != GetID()) return;
  kv_UIMgr::INST->removeEventListener<&kv_PopupWindow::onLayerLeft>(kv_UIMgrEvent::DEACTIVATE_COMPLETE, this);
  kv_UIMgr::INST->Destroy(this);
}

// What the UI manager does in a frame: input, update, drawing.

#include <algorithm>

#include "base/maths/math_helper.h"
#include "engine/core_engine.h"
#include "engine/guarded_turn.h"
#include "engine/vars.h"
#include "render/render_stacks.h"
#include "ui/animation/animator.h"
#include "ui/core/ui_args.h"
#include "ui/screens/layer_manager.h"

using Code = kv_ReturnCodeType;

// The active layers that stand by themselves; one that was put into a control is that control's to call.
template <class Visit>
void kv_baseUIMgr::eachFromTop(Visit goesOn) {
  for (std::size_t i = m_listActivated.size(); i-- > 0;) {
    if (i >= m_listActivated.size()) continue;
    const auto layer = m_listActivated[i];
    if (!layer->IsGone() && !layer->Parent() && !goesOn(*layer)) return;
  }
}

// --- Input ---

template <class Offer>
int kv_baseUIMgr::offer(Offer procedure) {
  int result = Code::S_OK_CONTINUE;
  eachFromTop([&](kv_CoreLayerUI& layer) {
    if (layer.IsEnable()) result = procedure(layer);
    return Code::CONTINUE(result);
  });
  return result;
}

// Below a window that wants an answer, the Tab key would begin to edit an input.
int kv_baseUIMgr::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  return offer([&](kv_CoreLayerUI& layer) {
    const int answer = layer.OnKeyboardEventProc(keyboard, device);
    return layer.wantsAnswer() && keyboard.IsKeyDownOnce('\t') ? int(Code::S_OK_BREAK) : answer;
  });
}

int kv_baseUIMgr::OnMouseEventProc(kv_Mouse& mouse, kv_Touch& touch, kv_InputDevice&) {
  if (m_hoveredAt != mouse.CurPos()) hover(mouse);
  const bool isPress = mouse.IsKeyDownOnce(kv_MouseType::LBUTTON);
  const bool isHeld = mouse.IsKeyDown(kv_MouseType::LBUTTON) && !isPress;
  // A release is lost while input is locked, and when the window loses the focus.
  if (m_isPressed && !isHeld && !mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) m_isPressed = false, endDrags();
  if (isPress) m_isPressed = true;
  const int result = offerAction(mouse, touch);
  if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) m_isPressed = false, endDrags();
  return result;
}

int kv_baseUIMgr::offerAction(kv_Mouse& mouse, kv_Touch& touch) {
  using Layer = kv_CoreLayerUI;
  const kv_Point point = mouse.CurPos();
  if (IsPinchZoom(touch)) {
    const int answer = offer([&](Layer& layer) { return layer.OnPinchZoom(touch); });
    if (!Code::CONTINUE(answer)) m_isPinched = true;
    return answer;
  }
  if (mouse.IsMovingOnce()) return offer([&](Layer& layer) { return layer.OnMouseMove(point, mouse); });
  if (mouse.IsKeyDownOnce(kv_MouseType::LBUTTON)) return offerPress(mouse);
  if (mouse.IsKeyUpOnce(kv_MouseType::LBUTTON)) return offerRelease(mouse);
  if (mouse.IsWheelingOnce()) return offer([&](Layer& layer) { return layer.OnMouseWheeling(point, mouse); });
  if (mouse.IsLeaveOut()) endDrags();
  return Code::S_OK_CONTINUE;
}

// What a layer would answer that does not act.
static int cover(kv_CoreLayerUI& layer, kv_Mouse& mouse) {
  return layer.wantsAnswer() ? int(Code::S_OK_BREAK) : layer.OnMouseOver(mouse.CurPos(), mouse);
}

int kv_baseUIMgr::offerPress(kv_Mouse& mouse) {
  m_pressTaker = {}, m_isPinched = false;
  return offer([&](kv_CoreLayerUI& layer) {
    const int own = isLeaving(layer.GetID()) ? cover(layer, mouse) : layer.OnMouseDown(mouse.CurPos(), mouse);
    if (!Code::CONTINUE(own)) m_pressTaker = &layer;
    return own;
  });
}

// A window that wants an answer takes every press: one that has not had this one has come under a finger that was down.
int kv_baseUIMgr::offerRelease(kv_Mouse& mouse) {
  if (m_isPinched) return Code::S_OK_BREAK;
  return offer([&](kv_CoreLayerUI& layer) {
    const bool hasPress = m_isPressed && m_pressTaker.refersTo(&layer);
    const bool acts = !isLeaving(layer.GetID()) && (hasPress || !layer.wantsAnswer());
    return acts ? layer.OnMouseUp(mouse.CurPos(), mouse) : cover(layer, mouse);
  });
}

// On all of them: one that was not offered the release would follow the mouse.
void kv_baseUIMgr::endDrags() {
  eachFromTop([](kv_CoreLayerUI& layer) { return layer.OnEndDrag(), true; });
}

bool kv_baseUIMgr::IsPinchZoom(const kv_Touch& touch) {
  return touch.GetHowManyTouch() == 2 &&
         !qd_MathHelper::IsZero(-touch.GetPinchMoved() / kv_EngineINST->GetViewPort().height * 2);
}

void kv_baseUIMgr::hover(kv_Mouse& mouse) {
  const kv_Point point = mouse.CurPos();
  kv_Ref<kv_CoreLayerUI> overed;
  offer([&](kv_CoreLayerUI& layer) {
    const int answer = layer.OnMouseOver(point, mouse);
    if (answer == Code::S_OK_BREAK) overed = &layer;
    return answer;
  });
  setOvered(overed.get());
  m_hoveredAt = point;
}

void kv_baseUIMgr::setOvered(kv_CoreLayerUI* layer) {
  if (m_pOvered.refersTo(layer)) return;
  if (const auto before = std::exchange(m_pOvered, layer).lock()) before->OnMouseOverOut();
}

bool kv_baseUIMgr::IsOveredLeaf() const {
  for (const kv_CoreControl* control = m_pOvered.lock().get(); control; control = control->Overed()) {
    const auto* layer = dynamic_cast<const kv_CoreLayerUI*>(control);
    if ((layer && layer->IsFullScreen()) || control->inputenable || control->IsLeaf()) return true;
  }
  return false;
}

// --- Update and drawing ---

void kv_baseUIMgr::Update(double elapsed) {
  eachFromTop([&](kv_CoreLayerUI& layer) {
    kv_GuardedTurn([&] { updateLayer(layer, elapsed * kv_Vars::BattleSpeedInv); });
    return true;
  });
  // Each may open what the next one has to wait for.
  for (auto& [isTrue, call] : std::exchange(m_waiting, {})) when(std::move(isTrue), std::move(call));
}

void kv_baseUIMgr::updateLayer(kv_CoreLayerUI& layer, double elapsed) {
  // Whoever stops the closing animation without its notice must not keep the screen open for good.
  if (isInPhase(layer.GetID(), Entry::LEAVING) && !layer.GetAnimator().IsPlayedAnimation())
    return completeLeaving(&layer);
  layer.IsEnable() ? layer.Update(elapsed) : layer.advanceAnimator(elapsed);
}

bool kv_baseUIMgr::IsSkipNextRendering() const {
  return std::ranges::any_of(m_listActivated, [](const auto& layer) {
    return !layer->IsGone() && layer->IsEnable() && layer->visible() && layer->IsFullScreen();
  });
}

void kv_baseUIMgr::Render(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (!kv_Vars::ViewUI || !isVisible()) return;
  const kv_Pushed pushed;
  for (std::size_t i = 0; i < m_listActivated.size(); ++i) {
    const auto layer = m_listActivated[i];
    if (layer->IsGone() || layer->Parent()) continue;
    if (m_UIArgs) m_UIArgs->Reset();
    if (layer->visible()) layer->Render(renderer, m_UIArgs.get());
  }
}

/*
 * Carries pointer and key input down the tree of controls and turns it into focus, drags, clicks
 * and handler calls. A pointer handler converts the point, asks CheckInputValidation about the
 * control itself, then lets askChildren pass the event to the children from the top until one
 * breaks. A press sets focus and opens the path for moves, which OnEndDrag closes again. Keys
 * follow the focused child of each level instead of the pointer.
 */
#include <algorithm>

#include "base/maths/numbers.h"
#include "engine/keyboard.h"
#include "engine/mouse.h"
#include "ui/animation/ui_sound_player.h"
#include "ui/core/control.h"
#include "ui/core/input_hold.h"
#include "ui/ui_mgr.h"

using Code = kv_ReturnCodeType;

// --- The pointer ---

int kv_CoreControl::CheckInputValidation(kv_Point vLocal) {
  // Three answers: failed means not hit, break means the control takes the input, and continue
  // means it was hit but leaves the input to its children.
  if (IsGone() || !m_bEnable || !IsIn(kv_ToInt(vLocal.x), kv_ToInt(vLocal.y))) return Code::E_FAILED_CONTINUE;
  return inputenable ? Code::S_OK_BREAK : Code::S_OK_CONTINUE;
}

// Whether some descendant would take the input here. It looks inside a child that is hit but takes
// nothing itself, as long as that child lets its children have input.
static bool isCovered(const kv_CoreControl& control, kv_Point local) {
  return std::ranges::any_of(control.Children(), [&](const auto& child) {
    const kv_Point within = child->GlobalToLocal(local);
    const int own = child->CheckInputValidation(within);
    return Code::BREAK(own) || (!Code::FAILED(own) && child->inputchildren && isCovered(*child, within));
  });
}

// Asks from the top until one breaks. A control that takes no input itself answers as the last one asked; a modal layer
// breaks whatever its flag says.
int kv_CoreControl::askChildren(PointerHandler handler, kv_Point local, kv_Mouse& mouse, int own,
                                kv_Ref<kv_CoreControl>* taker) {
  // While only the children are held, a point that one of them would have taken ends here without
  // reaching it, so it does not fall through to what lies below.
  if (kv_InputHold::covers(*this) && isCovered(*this, local)) return Code::S_OK_BREAK;
  if (!inputchildren) return own;
  // With no children to ask, the control's own answer stands.
  int last = own;
  eachChildFromTop([&](kv_CoreControl& child) {
    last = (child.*handler)(local, mouse);
    if (taker && Code::BREAK(last)) *taker = &child;
    return !Code::BREAK(last);
  });
  // For example, a group with inputenable off answers continue for itself; if a button in it
  // breaks, the group answers break, and its parent asks nothing further down.
  return inputenable || Code::BREAK(own) ? own : last;
}

int kv_CoreControl::OnMouseDown(kv_Point point, kv_Mouse& mouse) {
  if (IsGone()) return Code::E_FAILED_CONTINUE;
  const kv_Point local = GlobalToLocal(point);
  const int own = CheckInputValidation(local);
  if (Code::FAILED(own)) {
    unfocusChild();
    OnFocusOut();
    return own;
  }
  // Before the children are asked, so that a list scrolls from a button in its row.
  if (own == Code::S_OK_BREAK) {
    // Has to come before the children are asked: a child that takes the press enters itself as the
    // focused one, and a later unfocusChild would undo that.
    unfocusChild();
    OnFocusIn();
    m_bReadyToDrag = true;
    leadMovesHere();
  }
  const int answer = askChildren(&kv_CoreControl::OnMouseDown, local, mouse, own);
  if (m_bFocused && m_uType != kv_EControlType::BUTTON) playSound(kv_eUISoundTrigger::CLICK);
  return answer;
}

int kv_CoreControl::OnMouseUp(kv_Point point, kv_Mouse& mouse) {
  if (IsGone()) return Code::E_FAILED_CONTINUE;
  const kv_Point local = GlobalToLocal(point);
  const int own = CheckInputValidation(local);
  if (Code::FAILED(own)) return own;
  const int answer = askChildren(&kv_CoreControl::OnMouseUp, local, mouse, own);
  // Both sides are squared, which saves the root: a release 3 across and 4 down from the press
  // gives 25 and is a click if CLICK_AREA is at least 5.
  const double moved = qd_PointHelper::DistSQ(mouse.GetDownPos(kv_MouseType::LBUTTON), mouse.CurPos());
  if (Code::BREAK(answer) && holdsPress() && moved <= CLICK_AREA * CLICK_AREA)
    dispatchEventWith(kv_EventType_UIEvent::CLICK);
  return answer;
}

int kv_CoreControl::OnMouseWheeling(kv_Point point, kv_Mouse& mouse) {
  if (IsGone()) return Code::E_FAILED_CONTINUE;
  const kv_Point local = GlobalToLocal(point);
  const int own = CheckInputValidation(local);
  return Code::FAILED(own) ? own : askChildren(&kv_CoreControl::OnMouseWheeling, local, mouse, own);
}

int kv_CoreControl::OnMouseOver(kv_Point point, kv_Mouse& mouse) {
  if (IsGone()) return Code::E_FAILED_CONTINUE;
  const kv_Point local = GlobalToLocal(point);
  const int own = CheckInputValidation(local);
  if (Code::FAILED(own)) return own;
  kv_Ref<kv_CoreControl> overed;
  const int answer = askChildren(&kv_CoreControl::OnMouseOver, local, mouse, own, &overed);
  // The new child has been told already when the old one hears that the pointer left. If no child
  // broke, overed is empty and the old one is still told.
  if (const auto before = m_pOvered.lock(); before != overed) {
    if (before) before->OnMouseOverOut();
    m_pOvered = overed.get();
  }
  return answer;
}

void kv_CoreControl::OnMouseOverOut() {
  // Passes the news down the chain of overed controls. The pointer is emptied first, so a second
  // call finds nothing to tell.
  if (const auto overed = std::exchange(m_pOvered, {}).lock()) overed->OnMouseOverOut();
}

// --- Moves and drags ---

int kv_CoreControl::OnMouseMove(kv_Point point, kv_Mouse& mouse) {
  if (IsGone()) return Code::E_FAILED_CONTINUE;
  if (!m_needsMoves) return Code::S_OK_CONTINUE;
  // OnDrag gets the point in the parent's coordinates, not in the control's own.
  if (m_bReadyToDrag && mouse.IsDrag(kv_MouseType::LBUTTON)) OnDrag(point);
  const kv_Point local = GlobalToLocal(point);
  // No bounds are checked and no child ends the round, so a drag goes on after the pointer has
  // left the control.
  eachChildFromTop([&](kv_CoreControl& child) {
    if (child.m_needsMoves || child.m_hearsMoves) child.OnMouseMove(local, mouse);
    return true;
  });
  return Code::S_OK_CONTINUE;
}

// Marks the ancestors as well, since OnMouseMove stops at a control without the mark and would not
// get down to this one.
void kv_CoreControl::leadMovesHere() {
  for (kv_CoreControl* control = this; control; control = control->Parent()) control->m_needsMoves = true;
}

void kv_CoreControl::OnEndDrag() {
  if (IsGone()) return;
  // Children come first, because the check below reads the marks they have just settled. A mark
  // stays only where a child still needs or hears moves.
  eachChildFromTop([](kv_CoreControl& child) { return child.OnEndDrag(), true; });
  m_bReadyToDrag = false;
  if (m_needsMoves)
    m_needsMoves =
        std::ranges::any_of(m_children, [](const auto& child) { return child->m_needsMoves || child->m_hearsMoves; });
}

// --- Focus and keys ---

int kv_CoreControl::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  constexpr int TAB = 9;
  if (IsGone()) return Code::E_FAILED_CONTINUE;
  if (keyboard.IsKeyDownOnce(TAB)) {
    // Looked up before unfocusChild, which forgets the child whose order is the starting point.
    // The same key state then goes on to the newly focused child.
    if (const kv_Ref next = GetNextFocusableChild(FocusedChild() ? FocusedChild()->order : -1)) {
      unfocusChild();
      next->OnFocusIn();
    }
  }
  if (const auto focused = m_pFocusedChild.lock()) focused->OnKeyboardEventProc(keyboard, device);
  return Code::S_OK_CONTINUE;
}

// Takes the lowest order above the current one. With orders 1, 2 and 5 and a maximum of 5, 2 leads
// to 5, and 5 starts over and leads to 1. Of children with equal orders only the first in the list
// is reached.
kv_CoreControl* kv_CoreControl::GetNextFocusableChild(int curOrder) const {
  if (curOrder >= m_nMaxOrder) curOrder = -1;
  kv_CoreControl* next = nullptr;
  for (const auto& child : m_children)
    if (child->m_bFocusEnable && child->order > curOrder && (!next || child->order < next->order)) next = child.get();
  return next;
}

void kv_CoreControl::unfocusChild() {
  if (const auto focused = std::exchange(m_pFocusedChild, {}).lock()) focused->OnFocusOut();
}

// Does not take the focus from a sibling; callers run unfocusChild on the parent first.
void kv_CoreControl::OnFocusIn() {
  if (kv_CoreControl* parent = Parent()) parent->m_pFocusedChild = this;
  m_bFocused = true;
  dispatchEventWith(kv_EventType_UIEvent::FOCUS_IN);
}

void kv_CoreControl::OnFocusOut() {
  m_bFocused = false;
  dispatchEventWith(kv_EventType_UIEvent::FOCUS_OUT);
}

// --- Handlers ---

void kv_CoreControl::SetEventFormHandler(const kv_EventType<>& type, kv_UIHandler handler) {
  // A type has at most one handler, so the old one goes first, and passing an empty handler just
  // removes it. Types are told apart by address.
  removeEventListener<&kv_CoreControl::runHandler>(type, this);
  std::erase_if(m_handlers, [&](const Handler& entry) { return entry.type == &type; });
  if (!handler || m_isNullObject || IsGone()) return;
  m_handlers.push_back({&type, std::move(handler)});
  addEventListener<&kv_CoreControl::runHandler>(type, this);
}

kv_UIHandler kv_CoreControl::EventFormHandler(const kv_EventType<>& type) const {
  const auto found = std::ranges::find(m_handlers, &type, &Handler::type);
  return found == m_handlers.end() ? kv_UIHandler() : found->handler;
}

// It comes late, and by then the screen may be leaving.
void kv_CoreControl::runHandler(kv_Event& event) {
  const kv_CoreControl* screen = this;
  while (screen->Parent()) screen = screen->Parent();
  // Only clicks are dropped on a screen that is leaving; other events still run.
  if (&event.type == &kv_EventType_UIEvent::CLICK && kv_UIMgr::INST && kv_UIMgr::INST->isLeaving(screen->GetID()))
    return;
  // Calls a copy, so a handler may replace or remove itself while it runs.
  EventFormHandler(static_cast<const kv_EventType<>&>(event.type))(*this);
}

// SafeDisposeEvent has to take the entry out of m_handlers, as the loop ends only when the list is
// empty.
void kv_CoreControl::DisposeEventProperty() {
  while (!m_handlers.empty()) SafeDisposeEvent(*m_handlers.back().type);
}

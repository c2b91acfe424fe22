/*
 * Builds, links, updates, draws and takes apart the tree of controls. A parent holds its children
 * by owning references, while a child points back only weakly. Each frame runs downwards: Update
 * aligns a control and advances its animator before its children, and Render puts its matrix and
 * colour on the stacks around theirs. Handlers may dispose of a control in the middle of a call,
 * so code here holds a reference where needed and asks IsGone() before going on.
 */
#include "ui/core/control.h"

#include <algorithm>

#include "data/enums/character_types.h"
#include "render/render_stacks.h"
#include "ui/animation/animator.h"
#include "ui/animation/play_info.h"
#include "ui/animation/tweener.h"
#include "ui/animation/ui_sound_player.h"
#include "ui/core/control_factory.h"

// --- Life ---

kv_CoreControl::kv_CoreControl() {
  const auto [id, type] = kv_ControlFactory::takeAnnounced();
  m_uID = id, m_uType = type, m_bLeaf = IsLeafControl(type);
}

// After dispose() this is the second call for the same control, so forget() must bear one that it
// has dropped already.
kv_CoreControl::~kv_CoreControl() { kv_ControlFactory::forget(*this); }

// Binary documents rest on this list: a leaf has no count of children.
bool kv_CoreControl::IsLeafControl(int type) {
  using enum kv_EControlType::Word;
  // A type that is not named here, a registered one included, counts as having children.
  constexpr int LEAVES[] = {BUTTON,      COLORPANEL, SLICE9PANEL, IMAGE,       IMAGELOADABLE, LABEL,         TEXT_INPUT,
                            SCROLLBAR,   SLIDEBAR,   ICON,        SLIDER,      LIST,          LISTSELECTION, SKINABLE,
                            TEXTUREMASK, UI_ENTITY,  ITEM_ICON,   SCROLLARROW, SIMPLE_BUTTON, TAB_NAVIGATOR};
  return std::ranges::count(LEAVES, type) != 0;
}

void kv_CoreControl::becomeNullObject() {
  m_isNullObject = true;
  for (const auto& child : m_children) child->becomeNullObject();
}

void kv_CoreControl::Initialize(bool bForce) {
  if (m_initialized && !bForce) return;
  const kv_Ref held(this);
  InitializedCall();
  // A control disposed of by its own InitializedCall() stays uninitialised and sends no event.
  if (IsGone()) return;
  m_initialized = true;
  dispatchEventWith(kv_EventType_UIEvent::INITIALIZE);
  RegistCaching();
}

void kv_CoreControl::dispose() {
  const kv_Ref held(this);  // its parent may be the only other one
  disposeEffects();
  kv_ControlFactory::forget(*this);
  DisposeEventProperty();
  m_customID.clear();
  // A child's dispose() takes it out of this list, so the loop asks for the last one anew instead
  // of iterating. RemoveChild() then finds nothing, but it keeps the loop finite if an override
  // leaves the child in place.
  while (!m_children.empty()) {
    const auto child = m_children.back();
    child->dispose();
    RemoveChild(child.get());
  }
  if (kv_CoreControl* parent = Parent()) parent->RemoveChild(this);
  m_parent = m_pOvered = m_pFocusedChild = {};
  place(0, 0, 1, 1);
  m_needsAlignment = false;

  for (const auto& [state, tweeners] : std::exchange(m_TweenerMap, {}))
    for (const auto& tweener : tweeners) tweener->dispose();
  // m_Animator stays set until the listeners have run, since onHidden() still goes through it.
  if (const auto animator = m_Animator) animator->dispose();  // its listeners hear the end of a play here
  m_playInfos.reset();
  setSoundContainer(nullptr);
  m_Animator = nullptr;
  scissorClipping.reset();
  kv_EventDispatcher::dispose();
}

// --- The tree ---

bool kv_CoreControl::IsExist(const kv_CoreControl* child) const {
  return std::ranges::find(m_children, child, &kv_Ref<kv_CoreControl>::get) != m_children.end();
}

bool kv_CoreControl::AddChild(kv_Ref<kv_CoreControl> child) {
  if (!child || m_isNullObject || child->m_isNullObject || IsGone() || child->IsGone()) return false;
  // The walk starts at this control, so it cannot become its own child either. A ring would own
  // itself and make Update() recurse without end.
  for (const kv_CoreControl* above = this; above; above = above->Parent())
    if (above == child.get()) return false;
  if (kv_CoreControl* former = child->Parent()) {
    // setParent() may have named this parent without listing the child; such a child is still
    // added.
    if (former == this && IsExist(child.get())) return false;
    former->RemoveChild(child.get());
  }
  // Numbers are not used again: after 0, 1 and 2, removing 1 makes the next child 3.
  child->order = GetNextOrder();
  m_children.push_back(child);
  if (child->m_hearsMoves || child->m_needsMoves) leadMovesHere();
  child->OnAdded(*this);
  return true;
}

void kv_CoreControl::OnAdded(kv_CoreControl& parent) {
  m_parent = &parent;
  // OnActive() does not ask for the present state, so this test keeps a child that moves between
  // two active parents from starting again.
  if (parent.IsActivated() == IsActivated()) return;
  if (parent.IsActivated()) OnActive();
  else OnDeActive();
}

void kv_CoreControl::RemoveChild(kv_CoreControl* child) {
  for (std::size_t i = m_children.size(); i-- > 0;) {
    if (m_children[i].get() != child) continue;
    // Taken out before the erase, so the child lives on to hear OnRemoved() even if the list was
    // its last owner.
    const auto held = std::move(m_children[i]);
    m_children.erase(m_children.begin() + std::ptrdiff_t(i));
    return held->OnRemoved();
  }
}

void kv_CoreControl::OnRemoved() { m_parent = {}; }

void kv_CoreControl::RemoveChildrenTo(kv_CoreControl& dest) {
  // Each child lands on top of the one before, so A, B, C arrive as C, B, A. One that AddChild()
  // refuses stays here.
  eachChildFromTop([&](kv_CoreControl& child) { return dest.AddChild(&child), true; });
}

bool kv_CoreControl::UpHierarchy(kv_CoreControl* child) { return moveChild(child, -1); }

bool kv_CoreControl::DownHierarchy(kv_CoreControl* child) { return moveChild(child, 1); }

bool kv_CoreControl::moveChild(const kv_CoreControl* child, int places) {
  const auto found = std::ranges::find(m_children, child, &kv_Ref<kv_CoreControl>::get);
  const std::ptrdiff_t to = found - m_children.begin() + places;
  // With three children, index 2 moved by 1 gives 3 and is refused. The swap leaves `order` alone,
  // so the Tab key keeps its sequence.
  if (found == m_children.end() || to < 0 || to >= std::ssize(m_children)) return false;
  std::iter_swap(found, m_children.begin() + to);
  return true;
}

// --- The frame ---

void kv_CoreControl::Update(double elapsed) {
  if (IsGone()) return;
  if (m_needsAlignment) {
    validate_alignment();
    // Cleared after aligning, so a request that the aligning itself raises does not repeat it next
    // frame.
    m_needsAlignment = false;
  }
  advanceAnimator(elapsed);
  eachChild([&](kv_CoreControl& child) { child.m_bEnable ? child.Update(elapsed) : child.advanceAnimator(elapsed); });
}

void kv_CoreControl::advanceAnimator(double elapsed) {
  // The extra reference keeps the animator alive if a listener disposes of this control during the
  // play.
  if (m_Animator) kv_Ref(m_Animator)->Update(elapsed);
}

void kv_CoreControl::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // When BeginRender() says false, EndRender() is not called, so an override must leave nothing on
  // the stacks in that case.
  if (IsGone() || !BeginRender(renderer, args)) return;
  InRender(renderer, args);
  EndRender(renderer, args);
}

bool kv_CoreControl::BeginRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  if (!m_bVisible) return false;
  kv_MatrixStack::Push(m_localMatrix);
  kv_ColorStack::Push(m_localColor);
  renderEffects(renderer, DepthType::back);
  return true;
}

void kv_CoreControl::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  eachChild([&](kv_CoreControl& child) { child.Render(renderer, args); });
}

// Effects in front take the colour of its ancestors only.
void kv_CoreControl::EndRender(kv_IRenderer& renderer, const kv_IRenderableArgs*) {
  kv_ColorStack::Pop();
  kv_MatrixStack::Pop();
  if (!hasEffects(DepthType::front)) return;
  // The control's own matrix goes on again, as it was popped above, but with a neutral colour.
  const kv_Pushed pushed(m_localMatrix, kv_ColorMatrix::IDENTITY);
  renderEffects(renderer, DepthType::front);
}

/*
 * Keeps a node's place in the tree, its state and its marks, and calls a virtual hook when one of
 * them changes. Becoming open or active leads to InitUI(), where a subclass can make its screen. A
 * changed mark is computed anew from the node's own value and its children's results, then the
 * parent does the same, up to the root. Children are held by strong references, parents and
 * screens by weak ones.
 */
#include "game/menu/navi_node.h"

#include "base/maths/numbers.h"
#include "data/tables/client/menu_tables.h"
#include "data/text_l10n.h"
#include "ui/ui_mgr.h"

using Event = kv_EventType_Navigation;

void NaviNode::dispose() {
  kv_EventDispatcher::dispose();
  // The children are only released here, not disposed. Likewise only m_ownScreen is destroyed
  // below: a screen that was handed in through setControlUI() is just forgotten.
  m_Child.clear();
  m_ControlUI = {};
  if (kv_UIMgr::INST) kv_UIMgr::INST->Destroy(m_ownScreen.lock().get());
}

// Children arrive in an order that depends on which node was asked for first; GetChildByIndex()
// relies on this sort to be independent of that.
void NaviNode::Init() { std::ranges::sort(m_Child, {}, &NaviNode::key); }

int NaviNode::key() const { return m_Data.m_cidKey; }

std::string NaviNode::textOf(const std::string& idOrWords) {
  // "120" is looked up as text 120, while "120 gold" is returned as it stands. The test for empty
  // is needed because an empty string has no character that is not a digit.
  const bool isId = !idOrWords.empty() && idOrWords.find_first_not_of("0123456789") == std::string::npos;
  return isId ? kv_TextL10N::INST().Get(std::uint32_t(kv_LeadingInt(idOrWords))) : idOrWords;
}

// --- The screen ---

kv_CoreLayerUI* NaviNode::ControlUI() {
  // It runs at each call, and again on opening and activating, so an override must cope with being
  // repeated.
  InitUI();
  return screen();
}

void NaviNode::setControlUI(kv_CoreLayerUI* screen) { m_ControlUI = screen; }

kv_CoreLayerUI* NaviNode::screen() const { return m_ControlUI.lock().get(); }

kv_CoreLayerUI* NaviNode::makeOwnScreen(const std::string& layout, int layerGroup, kv_ScreenClass screenClass) {
  if (layout.empty() || !kv_UIMgr::INST || IsGone()) return nullptr;
  m_ownScreen = kv_UIMgr::INST->DontDestoryCreateUI_Immediately(layout, screenClass, layerGroup).get();
  if (const auto made = m_ownScreen.lock()) made->belongToPlace(), setControlUI(made.get());
  return screen();
}

// --- The tree ---

bool NaviNode::AddChild(NaviNode& child) {
  if (child.Parent() || GetChildByCID(child.key())) return false;
  // In a ring the climb to the root would never end, nor would the recursion that closes a node's
  // children.
  for (const NaviNode* above = this; above; above = above->Parent())
    if (above == &child) return false;
  child.setParent(this);
  m_Child.emplace_back(&child);
  return true;
}

NaviNode* NaviNode::GetChildByCID(int key) const {
  const auto found = std::ranges::find(m_Child, key, &NaviNode::key);
  return found == m_Child.end() ? nullptr : found->get();
}

NaviNode* NaviNode::GetChildByIndex(int index) const {
  return index >= 0 && index < GetChildCount() ? m_Child[std::size_t(index)].get() : nullptr;
}

// --- State ---

void NaviNode::setIsOpened(bool opened) {
  // The new value is stored before the hook runs, so the hook reads the new state and setting the
  // same value within it does nothing.
  if (std::exchange(m_bOpened, opened) != opened) OnChangeOpen();
}

void NaviNode::setIsActivated(bool activated) {
  if (std::exchange(m_bActivated, activated) != activated) OnChangeActivate();
}

void NaviNode::setIsEnabled(bool enabled) {
  if (std::exchange(m_bEnabled, enabled) != enabled) OnChangeEnable();
}

void NaviNode::OnChangeOpen() {
  if (m_bOpened) InitUI();
}

void NaviNode::OnChangeActivate() {
  if (m_bActivated) InitUI();
}

// --- Marks ---

void NaviNode::setNotiCount(std::uint32_t count) {
  if (std::exchange(m_NotiCount, count) != count) OnChangeNotiCount();
}

void NaviNode::setAlarm(bool on) {
  if (std::exchange(m_Alarm.own, on) != on) OnChangeAlarm();
}

void NaviNode::setEmergency(bool on) {
  if (std::exchange(m_Emergency.own, on) != on) OnChangeEmergency();
}

void NaviNode::setBonus(bool on) {
  if (std::exchange(m_Bonus.own, on) != on) OnChangeBonus();
}

void NaviNode::OnChangeNotiCount() {
  // The sum must be complete before the parent is called, since the parent adds up these results.
  // With 2 of its own and children at 3 and 1 it is 6.
  m_CalcNotiCount = m_NotiCount;
  for (const auto& child : m_Child) m_CalcNotiCount += child->m_CalcNotiCount;
  if (NaviNode* const parent = Parent()) parent->OnChangeNotiCount();
  dispatchEventWith(Event::CHANGE_NOTI);
}

void NaviNode::OnChangeAlarm() { recompute(&NaviNode::m_Alarm, &NaviNode::OnChangeAlarm, Event::CHANGE_ALARM); }

void NaviNode::OnChangeEmergency() {
  recompute(&NaviNode::m_Emergency, &NaviNode::OnChangeEmergency, Event::CHANGE_EMERGENCY);
}

void NaviNode::OnChangeBonus() { recompute(&NaviNode::m_Bonus, &NaviNode::OnChangeBonus, Event::CHANGE_BONUS); }

void NaviNode::recompute(Mark NaviNode::*mark, void (NaviNode::*onChange)(), const kv_EventType<>& event) {
  const auto isMarked = [mark](const auto& child) { return (*child.*mark).computed; };
  (this->*mark).computed = (this->*mark).own || std::ranges::any_of(m_Child, isMarked);
  // The call through the member pointer is virtual, so a parent's override of the hook runs too. A
  // parent stays marked while another child still is.
  if (NaviNode* const parent = Parent()) (parent->*onChange)();
  dispatchEventWith(event);
}

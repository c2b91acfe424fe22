/*
 * Shows system messages through animated copies of pattern labels. ShowText() shows a message or
 * queues it while the row is busy; JustShowText() takes a spare copy or makes one, onShown()
 * starts to hide it once it has appeared, and onHidden() gives it back to the spares. The next
 * message starts after the delay of the hiding animation, not after its end, so two can overlap. A
 * label is either out, with an entry in m_InstToTemplateMatchingTable, or at rest in
 * m_LbUIPoolMap.
 */
#include "game/scenes/ticker/system_message_screen.h"

#include "base/events/event_helper.h"
#include "data/enums/screen_ids.h"
#include "ui/animation/animator.h"
#include "ui/animation/keyframes.h"
#include "ui/animation/play_info.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

namespace {

constexpr std::string_view HIDING = "INVISIBLE";

// Walks nested bundles down to their keyframes, so that a cloned animation moves the copy and not
// the pattern.
void aimAt(kv_CoreControl& target, kv_Animation& animation) {
  if (auto* const keyframe = dynamic_cast<kv_ObjectAnimation*>(&animation)) keyframe->TargetObject = &target;
  if (auto* const bundle = dynamic_cast<kv_BundleAnimation*>(&animation))
    for (const auto& child : bundle->animations()) aimAt(target, *child);
}

kv_Ref<kv_TextLabel> copyOf(kv_TextLabel& pattern) {
  const auto copy = kv_ControlFactory::Create<kv_TextLabel>();
  copy->setWidth(pattern.width());
  copy->setHeight(pattern.height());
  copy->setLocalMatrix(pattern.LocalMatrix());
  copy->setLocalColor(pattern.LocalColor());
  copy->Initialize();
  copy->setPadding_left(pattern.padding_left()), copy->setPadding_right(pattern.padding_right());
  copy->setPadding_top(pattern.padding_top()), copy->setPadding_bottom(pattern.padding_bottom());
  copy->setPadding_center(pattern.padding_center()), copy->setPadding_middle(pattern.padding_middle());
  copy->setAlign_h(pattern.align_h()), copy->setAlign_v(pattern.align_v());
  copy->textGraphic().copyFrom(pattern.textGraphic());

  copy->GetAnimationPlayInfo() = pattern.GetAnimationPlayInfo();
  for (const auto& animation : pattern.GetAnimator().animations()) {
    const auto own = animation->Clone();
    aimAt(*copy, *own);
    copy->GetAnimator().InsertAnimation(own);
  }
  return copy;
}

// Without an entry for hiding the delay is 0, and the next message is not held back.
double hidingDelay(kv_TextLabel& label) {
  const auto found = label.GetAnimationPlayInfo().find(HIDING);
  return found == label.GetAnimationPlayInfo().end() ? 0 : found->second.DelayTime;
}

kv_Ref<kv_TextLabel> labelOf(const kv_Event& event) {
  const auto* const animator = dynamic_cast<const kv_Animator*>(&event.target);
  return animator ? dynamic_cast<kv_TextLabel*>(animator->Owner()) : nullptr;
}

}  // namespace

SystemMsg_UI* SystemMsg_UI::find() { return kv_AwakeScreen<SystemMsg_UI>(UIFileCID::SystemMessage); }

SystemMsg_UI::SystemMsg_UI() {
  outlivesPages = true;
  SetBackKey(BackKeyHelper::BackKeyContinueNone());
}

void SystemMsg_UI::dispose() {
  // Spares are no longer children of this screen, so they are disposed of here by hand.
  for (const auto& [pattern, spares] : m_LbUIPoolMap)
    for (const auto& spare : spares) spare->dispose();
  m_LbUIPoolMap.clear();
  m_InstToTemplateMatchingTable.clear();
  m_WaitQ.Clear();
  kv_CoreLayerUI::dispose();
}

void SystemMsg_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  SetInputEnable(false);
  bind("label_msg", m_LbTxt);
  bind("label_emergency_msg", m_LbEmergencyTxt);
  for (const auto& pattern : {m_LbTxt, m_LbEmergencyTxt}) {
    pattern->SetVisible_NoAnim(false);
    // The subscript creates an empty pool. Its presence marks the pattern as usable; a label
    // missing from the layout gets none, and its messages are dropped.
    if (!pattern->isNullObject()) m_LbUIPoolMap[pattern.get()];
  }
}

// --- The row of messages ---

void SystemMsg_UI::ShowText(MsgInfo message) {
  if (!m_LbUIPoolMap.contains(message.pattern.get())) return;  // it would never end, and hold up the others
  // The flag means that the row is busy, even with an empty queue: of three messages in a row the
  // first is shown and two are queued.
  if (std::exchange(m_IsWaiting, true)) return m_WaitQ.Enqueue(std::move(message));
  if (const auto standing = m_lastOfRow.lock()) {  // the row has been cleared
    startHiding(*standing);
    standing->GetAnimator().PlayAnimation();  // without the delay
  }
  m_lastOfRow = JustShowText(message);
}

void SystemMsg_UI::AllRemoveMsg() {
  m_WaitQ.Clear();
  // The standing label is left alone; the next ShowText() finds it through m_lastOfRow and hides
  // it.
  m_IsWaiting = false;
}

void SystemMsg_UI::showNext() {
  // With an empty queue the flag falls, so the next ShowText() shows its message at once.
  m_IsWaiting = m_WaitQ.GetSize() > 0;
  m_lastOfRow = m_IsWaiting ? JustShowText(m_WaitQ.Dequeue()) : nullptr;
}

// --- One message ---

kv_TextLabel* SystemMsg_UI::JustShowText(const MsgInfo& message) {
  const auto pool = m_LbUIPoolMap.find(message.pattern.get());
  if (pool == m_LbUIPoolMap.end()) return nullptr;
  auto& spares = pool->second;
  const auto label = spares.empty() ? copyOf(*message.pattern) : spares.back();
  if (!spares.empty()) spares.pop_back();
  m_InstToTemplateMatchingTable[label.get()] = pool->first;

  AddChild(label);
  ValidateNow();
  label->setText(message.text);
  // Registered before the label turns visible, so the end of even a very short animation is heard.
  label->GetAnimator().addEventListener<&SystemMsg_UI::onShown>(kv_AnimationEvent::OVER, this);
  label->setVisible(true);
  kv_UIMgr::INST->ckey_active(UIFileCID::SystemMessage);
  return label.get();
}

void SystemMsg_UI::onShown(kv_Event& event) {
  const auto label = labelOf(event);
  if (!label) return;
  startHiding(*label);
  qd_EventHelper::DispatchEvent(hidingDelay(*label), {this, [this, label = kv_Weak(label.get())] {
                                                        // Only the row's current label calls the next
                                                        // message; one that the row has already passed must
                                                        // not advance it again.
                                                        if (m_lastOfRow.refersTo(label.lock().get())) showNext();
                                                      }});
}

void SystemMsg_UI::startHiding(kv_TextLabel& label) {
  // Showing and hiding end with the same event, so the listeners are swapped before the hiding
  // starts; otherwise onShown() would answer its end too.
  label.GetAnimator().removeEventListener<&SystemMsg_UI::onShown>(kv_AnimationEvent::OVER, this);
  label.GetAnimator().addEventListener<&SystemMsg_UI::onHidden>(kv_AnimationEvent::OVER, this);
  label.setVisible(false);
}

void SystemMsg_UI::onHidden(kv_Event& event) {
  if (const auto label = labelOf(event)) retire(label);
}

void SystemMsg_UI::retire(const kv_Ref<kv_TextLabel>& label) {
  // A label can be retired in either phase, and a spare must carry no listener into its next use,
  // so both are removed.
  label->GetAnimator().removeEventListener<&SystemMsg_UI::onShown>(kv_AnimationEvent::OVER, this);
  label->GetAnimator().removeEventListener<&SystemMsg_UI::onHidden>(kv_AnimationEvent::OVER, this);
  RemoveChild(label.get());
  // Taking the entry out yields the pattern and also keeps a label retired twice from entering the
  // pool twice.
  const auto shown = m_InstToTemplateMatchingTable.extract(label.get());
  if (!shown.empty()) m_LbUIPoolMap[shown.mapped()].push_back(label);
}

void SystemMsg_UI::DeActivedCall() {
  kv_CoreLayerUI::DeActivedCall();
  AllRemoveMsg();
  // The loop below ends because retire() removes from the table the entry it is given.
  m_lastOfRow = {};
  while (!m_InstToTemplateMatchingTable.empty()) retire(m_InstToTemplateMatchingTable.begin()->first);
}

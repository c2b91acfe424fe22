/*
 * Passes a time down a tree of animations and keeps the durations in it up to date. ApplyAnimation
 * clamps the time and hands it to the node's own OnApplyAnimation, where a composite gives it to
 * its children unchanged and a sequence turns it into each child's own time. Durations travel the
 * other way, from a changed bundle up to the root.
 */
#include "ui/animation/animation.h"

#include <algorithm>

void kv_Animation::dispose() {
  TriggerEventContainer.clear();
  kv_IBase::dispose();
}

void kv_Animation::ApplyAnimation(double time, kv_CoreControl* owner) {
  if (!IsApplyAnimation) return;
  const kv_Ref held(this);  // what a keyframe sets may dispose of the whole animation
  // With a duration of 500, a time of 700 shows 500 and one of -20 shows 0.
  OnApplyAnimation(std::min(Duration, std::max(0.0, time)), owner);
}

// --- Lists ---

kv_Animation* kv_AnimationList::GetAnimationByIndex(int index) const {
  return index >= 0 && index < GetAnimationCount() ? m_AnimationContainer[std::size_t(index)].get() : nullptr;
}

kv_Animation* kv_AnimationList::GetAnimationByID(int id) const {
  const auto found = std::ranges::find(m_AnimationContainer, id, &kv_Animation::ID);
  return found == m_AnimationContainer.end() ? nullptr : found->get();
}

kv_Animation* kv_AnimationList::GetAnimationByName(std::string_view name) const {
  const auto found = std::ranges::find(m_AnimationContainer, name, &kv_Animation::Name);
  return found == m_AnimationContainer.end() ? nullptr : found->get();
}

bool kv_AnimationList::append(const kv_Ref<kv_Animation>& animation) {
  if (!animation || std::ranges::count(m_AnimationContainer, animation)) return false;
  m_AnimationContainer.push_back(animation);
  return true;
}

void kv_AnimationList::remove(kv_Animation* animation, bool isDestroy) {
  // Keeps the animation alive past the erase, which may drop the last other reference before
  // dispose is called.
  const kv_Ref held(animation);
  if (std::erase(m_AnimationContainer, held) && isDestroy) held->dispose();
}

void kv_AnimationList::disposeAll() {
  for (; !m_AnimationContainer.empty(); m_AnimationContainer.pop_back()) m_AnimationContainer.back()->dispose();
}

// --- Bundles ---

void kv_BundleAnimation::dispose() {
  disposeAll();
  kv_Animation::dispose();
}

void kv_BundleAnimation::InsertAnimation(const kv_Ref<kv_Animation>& child) {
  // A refused child keeps its parent, and no duration changes.
  if (!append(child)) return;
  child->Parent = this;
  updateDurations();
}

void kv_BundleAnimation::RemoveAnimation(kv_Animation* child, bool isDestroy) {
  remove(child, isDestroy);
  updateDurations();
}

void kv_BundleAnimation::updateDurations() {
  // Goes from the bottom up, because each parent reads the durations that its children have just
  // been given.
  for (kv_Ref bundle(this); bundle; bundle = bundle->Parent.lock()) bundle->OnUpdateFrameInfo();
}

kv_Ref<kv_Animation> kv_BundleAnimation::withOwnChildren(const kv_Ref<kv_BundleAnimation>& copy) {
  // The copied list still points to the original's children, so each entry is replaced by a clone
  // of its own.
  for (auto& child : copy->m_AnimationContainer) {
    child = child->Clone();
    child->Parent = copy.get();
    copy->OnUpdateFrameInfo();
  }
  return copy;
}

void kv_CompositeAnimation::OnApplyAnimation(double time, kv_CoreControl* owner) {
  // Goes by index and reads the size each time, because a keyframe may change this list during the
  // call.
  for (std::size_t i = 0; i < m_AnimationContainer.size(); ++i) m_AnimationContainer[i]->ApplyAnimation(time, owner);
}

void kv_CompositeAnimation::OnUpdateFrameInfo() {
  Duration = 0;
  for (const auto& child : m_AnimationContainer) Duration = std::max(Duration, child->Duration);
}

void kv_SequenceAnimation::OnApplyAnimation(double time, kv_CoreControl* owner) {
  // The starts are added up as the duration is, so that rounding cannot keep the last child from its end.
  double start = 0;
  for (std::size_t i = 0; i < m_AnimationContainer.size() && start <= time; ++i) {
    kv_Animation& child = *m_AnimationContainer[i];
    const double end = start + child.Duration;
    // With children of 200 and 300, a time of 250 sets the first to its end at 200 and the second
    // to 50. The end is worked out before this call, as the child may be gone after it.
    child.ApplyAnimation(time >= end ? child.Duration : time - start, owner);
    start = end;
  }
}

void kv_SequenceAnimation::OnUpdateFrameInfo() {
  Duration = 0;
  for (const auto& child : m_AnimationContainer) Duration += child->Duration;
}

/*
 * Carries out what keyframes do when they are applied at a time: settle on a control, work out the
 * values and set them on its properties. The control is looked up anew each time, with
 * TargetObject as the fallback when a finder yields nothing. Held values ignore the time, while
 * tweens blend between their two ends.
 */
#include "ui/animation/keyframes.h"

#include <algorithm>

#include "ui/core/control.h"

void kv_ObjectAnimation::dispose() {
  TargetObject = {};
  TargetFinder = nullptr;
  TargetFinderName.clear();
  kv_Animation::dispose();
}

kv_Ref<kv_CoreControl> kv_ObjectAnimation::GetTarget(kv_CoreControl* owner) const {
  if (kv_CoreControl* found = TargetFinder ? TargetFinder(owner) : nullptr) return found;
  return TargetObject.lock();
}

void kv_ValueAnimation::dispose() {
  AnimationValue.clear();
  kv_ObjectAnimation::dispose();
}

void kv_ValueAnimation::OnApplyAnimation(double, kv_CoreControl* owner) {
  const auto target = GetTarget(owner);
  for (std::size_t i = 0; target && i < AnimationValue.size(); ++i)
    AnimationValue[i].path.set(*target, AnimationValue[i].value);
}

void kv_TweenAnimation::dispose() {
  AnimationValueBegin.clear();
  AnimationValueEnd.clear();
  Easing = nullptr;
  m_driven = {};
  kv_ObjectAnimation::dispose();
}

void kv_TweenAnimation::OnApplyAnimation(double time, kv_CoreControl* owner) {
  // The end is met exactly: whole-number properties cut what an easing or a rounding leaves just short of it.
  const bool isAtEnd = time >= Duration;
  // With a duration of 0, any time from 0 on counts as the end, so the division is not reached.
  // Otherwise 150 of 300 gives 0.5, and a linear move from 0 to 80 stands at 40.
  const double way = isAtEnd ? 1 : Easing ? Easing(time / Duration) : time / Duration;
  const auto between = [&](double begin, double end) { return isAtEnd ? end : begin + (end - begin) * way; };

  const auto target = GetTarget(owner);
  for (std::size_t i = 0; target && i < AnimationValueBegin.size(); ++i) {
    const auto& [path, begin] = AnimationValueBegin[i];
    // Ends are matched by the text of the path, so the two lists need not have the same order.
    const auto end = std::ranges::find(
        AnimationValueEnd, path.text(), [](auto& entry) -> auto& { return entry.path.text(); });
    path.set(*target, end == AnimationValueEnd.end() ? begin : between(begin, end->value));
  }
  // Stands outside the loop, so it runs without a target too, and after the properties have been
  // set.
  m_driven.function(between(m_driven.begin, m_driven.end));
}

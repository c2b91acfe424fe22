#pragma once

#include <functional>

#include "base/time/transitions.h"
#include "ui/animation/animation.h"
#include "ui/core/property_path.h"

struct kv_AnimatedValue {
  kv_PropertyPath path;
  double value;
};
using kv_AnimatedValues = std::vector<kv_AnimatedValue>;

// What acts on a control. Without one it sets nothing.
class kv_ObjectAnimation : public kv_Animation {
 public:
  using kv_Animation::kv_Animation;
  void dispose() override;
  kv_Ref<kv_Animation> Clone() const override { return kv_Make<kv_ObjectAnimation>(*this); }

  kv_Weak<kv_CoreControl> TargetObject;
  std::function<kv_CoreControl*(kv_CoreControl* owner)> TargetFinder;  // asked first; the owner may be null
  std::string TargetFinderName;                                        // for the document
  kv_Ref<kv_CoreControl> GetTarget(kv_CoreControl* owner) const;
};

// Values are always absolute here. One that is not fixed is stored in a document as an offset from the property's own.

// Sets the same values all through its span.
class kv_ValueAnimation final : public kv_ObjectAnimation {
 public:
  using kv_ObjectAnimation::kv_ObjectAnimation;
  void dispose() override;
  kv_Ref<kv_Animation> Clone() const override { return kv_Make<kv_ValueAnimation>(*this); }

  kv_AnimatedValues AnimationValue;
  bool IsFixedValue = true;

 private:
  void OnApplyAnimation(double time, kv_CoreControl* owner) override;
};

// Moves values along an easing. One of no duration sets its ends.
//   const auto slide = kv_Make<kv_TweenAnimation>(-1, "", 300);
//   slide->TargetObject = button;
//   slide->AnimationValueBegin = {{"local_x", 0}};
//   slide->AnimationValueEnd = {{"local_x", 80}};
class kv_TweenAnimation final : public kv_ObjectAnimation {
 public:
  using kv_ObjectAnimation::kv_ObjectAnimation;
  void dispose() override;
  kv_Ref<kv_Animation> Clone() const override { return kv_Make<kv_TweenAnimation>(*this); }

  kv_AnimatedValues AnimationValueBegin, AnimationValueEnd;  // a path without an end stays at its beginning
  bool IsFixedBegin = true, IsFixedEnd = true;
  kv_Easing Easing = nullptr;                      // none is linear
  std::string EasingName{kv_Transitions::LINEAR};  // for the document: it does not choose the function

  // Hands the moving value to a function, which needs no target.
  //   tween->drive({this, [this](double progress) { UpdateCut(progress); }}, 0, 1);
  void drive(kv_Call<double> function, double begin, double end) { m_driven = {std::move(function), begin, end}; }

 private:
  void OnApplyAnimation(double time, kv_CoreControl* owner) override;

  struct Driven {
    kv_Call<double> function;
    double begin = 0, end = 0;
  } m_driven;
};

#pragma once

#include <string>
#include <string_view>
#include <vector>

#include "objects/ref.h"

class kv_BundleAnimation;
class kv_CoreControl;

// An animation is a tree: bundles play their children together or one after another, and the keyframes at its ends
// (keyframes.h) set properties. It knows no present time; an animator tells it which to show. Times are milliseconds.

class kv_IAnimation {
 public:
  virtual void ApplyAnimation(double time, kv_CoreControl* owner = nullptr) = 0;

 protected:
  ~kv_IAnimation() = default;
};

// A named point in time.
struct kv_AnimationTrigger {
  double Frame = 0;
  std::string Trigger;
};

class kv_Animation : public kv_IBase, public kv_IAnimation {
 public:
  explicit kv_Animation(int id = -1, std::string name = {}, double duration = 0, bool isApply = true)
      : Duration(duration), IsApplyAnimation(isApply), m_ID(id), m_Name(std::move(name)) {}
  void dispose() override;

  int ID() const { return m_ID; }
  const std::string& Name() const { return m_Name; }

  double Duration;  // a bundle reads it when it gains or loses a child, not when it is set
  bool IsApplyAnimation;
  kv_Weak<kv_BundleAnimation> Parent;
  std::vector<kv_AnimationTrigger> TriggerEventContainer;  // only those of the node that an animator binds are raised

  void ApplyAnimation(double time, kv_CoreControl* owner = nullptr) final;  // before and after its span: its ends
  virtual kv_Ref<kv_Animation> Clone() const { return kv_Make<kv_Animation>(*this); }  // with all below it

 protected:
  virtual void OnApplyAnimation(double /*time*/, kv_CoreControl* /*owner*/) {}

 private:
  int m_ID;
  std::string m_Name;
};

// The animations that a bundle or an animator owns. A search gives the first that fits, or null.
class kv_AnimationList {
 public:
  kv_Animation* GetAnimationByIndex(int index) const;
  kv_Animation* GetAnimationByID(int id) const;
  kv_Animation* GetAnimationByName(std::string_view name) const;
  int GetAnimationCount() const { return int(m_AnimationContainer.size()); }
  const std::vector<kv_Ref<kv_Animation>>& animations() const { return m_AnimationContainer; }

 protected:
  bool append(const kv_Ref<kv_Animation>& animation);  // false for none, and for one that is there
  void remove(kv_Animation* animation, bool isDestroy);
  void disposeAll();

  std::vector<kv_Ref<kv_Animation>> m_AnimationContainer;
};

// By itself it only holds its children.
class kv_BundleAnimation : public kv_Animation, public kv_AnimationList {
 public:
  using kv_Animation::kv_Animation;
  void dispose() override;

  void InsertAnimation(const kv_Ref<kv_Animation>& child);
  void RemoveAnimation(kv_Animation* child, bool isDestroy = true);
  kv_Ref<kv_Animation> Clone() const override { return withOwnChildren(kv_Make<kv_BundleAnimation>(*this)); }

 protected:
  virtual void OnUpdateFrameInfo() {}  // takes its duration from its children
  static kv_Ref<kv_Animation> withOwnChildren(const kv_Ref<kv_BundleAnimation>& copy);

 private:
  void updateDurations();
};

// Its children play together; a shorter one holds its end.
class kv_CompositeAnimation final : public kv_BundleAnimation {
 public:
  using kv_BundleAnimation::kv_BundleAnimation;
  kv_Ref<kv_Animation> Clone() const override { return withOwnChildren(kv_Make<kv_CompositeAnimation>(*this)); }

 private:
  void OnApplyAnimation(double time, kv_CoreControl* owner) override;
  void OnUpdateFrameInfo() override;
};

// Its children play one after another. Those that have passed set their ends first, so no step can skip one.
class kv_SequenceAnimation final : public kv_BundleAnimation {
 public:
  using kv_BundleAnimation::kv_BundleAnimation;
  kv_Ref<kv_Animation> Clone() const override { return withOwnChildren(kv_Make<kv_SequenceAnimation>(*this)); }

 private:
  void OnApplyAnimation(double time, kv_CoreControl* owner) override;
  void OnUpdateFrameInfo() override;
};

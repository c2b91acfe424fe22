/*
 * Turns animation records into playable trees and back. On the way in, the owner is looked up,
 * each object's target and finder are resolved once, and its tracks become sequences of keyframes
 * that end up in the owner's animator. On the way out, the tree is walked by the same levels and
 * empty branches are dropped. Both ways share one rule for values that are not fixed: the tree
 * holds absolute numbers, the record holds their distance from what the property reads at that
 * moment.
 */
#include "ui/animation/animation_record.h"

#include "base/misses.h"
#include "ui/animation/animator.h"
#include "ui/animation/keyframes.h"
#include "ui/core/property.h"
#include "ui/screens/custom_id_provider.h"

namespace {

using Record = kv_AnimationRecord;

// What a stored value counts from.
double originOf(const kv_ObjectAnimation& keyframe, const kv_PropertyPath& path, bool isFixed) {
  // Only TargetObject is asked, not the finder, so an offset in a keyframe that has just a finder
  // counts from 0. With a property at 100, a stored 20 becomes 120 in the tree, and 120 is written
  // back as 20. A reading that is not finite counts as 0, since it would spoil the sum.
  const auto target = keyframe.TargetObject.lock();
  const double present = isFixed || !target ? 0 : path.get(*target).number();
  return std::isfinite(present) ? present : 0;
}

// --- From the record to the tree ---

kv_CoreControl* findControl(kv_CustomIdProvider& layer, const std::string& customId) {
  kv_CoreControl* control = layer.FindCustomId(customId);
  if (!control) kv_Misses::report(kv_MissKind::CONTROL, customId);
  return control;
}

// What all keyframes of one object share.
struct Aim {
  Aim(kv_CustomIdProvider& layer, kv_CoreControl& owner, const Record::Object& object) : finderName(object.finder) {
    if (!object.name.empty()) target = object.name == Record::THIS ? &owner : findControl(layer, object.name);
    if (finderName.empty()) return;
    // A finder name that the owner does not know is reported but stays in finderName, so the
    // keyframes carry it and it is written out again.
    const kv_Property* property = owner.findProperty(finderName);
    if (!property || !property->find) {
      kv_Misses::report(kv_MissKind::CONTROL, finderName);
      return;
    }
    // The finder ignores the control it is handed and asks the record's owner, held weakly, so
    // that it finds nothing once that owner is gone.
    finder = [find = property->find, asked = kv_Weak(&owner)](kv_CoreControl*) {
      const auto control = asked.lock();
      return control ? find(*control) : nullptr;
    };
  }

  template <class T>
  kv_Ref<T> keyframe(double duration) const {
    const auto made = kv_Make<T>(-1, "", duration);
    made->TargetObject = target;
    made->TargetFinder = finder;
    made->TargetFinderName = finderName;
    return made;
  }

  kv_CoreControl* target = nullptr;
  decltype(kv_ObjectAnimation::TargetFinder) finder;
  std::string finderName;
};

kv_Ref<kv_Animation> makeTween(const Aim& aim, const kv_PropertyPath& path, const Record::Keyframe& stored) {
  const auto tween = aim.keyframe<kv_TweenAnimation>(stored.duration);
  tween->IsFixedBegin = stored.isBeginFixed;
  tween->IsFixedEnd = stored.isEndFixed;
  // The target has to be set by now, as originOf reads the property through it. Both ends count
  // from the same present value: at 100, offsets of 0 and 50 give a move from 100 to 150.
  tween->AnimationValueBegin = {{path, stored.begin + originOf(*tween, path, stored.isBeginFixed)}};
  tween->AnimationValueEnd = {{path, stored.end + originOf(*tween, path, stored.isEndFixed)}};
  tween->Easing = kv_Transitions::getTransitionOrLinear(stored.easing);
  tween->EasingName = stored.easing;
  return tween;
}

kv_Ref<kv_Animation> makeValue(const Aim& aim, const kv_PropertyPath& path, const Record::Keyframe& stored) {
  const auto value = aim.keyframe<kv_ValueAnimation>(stored.duration);
  value->IsFixedValue = stored.isBeginFixed;
  value->AnimationValue = {{path, stored.begin + originOf(*value, path, stored.isBeginFixed)}};
  return value;
}

kv_Ref<kv_Animation> makeTrack(const Aim& aim, const Record::Track& stored) {
  const auto track = kv_Make<kv_SequenceAnimation>(-1, stored.path);
  const kv_PropertyPath path = stored.path;
  if (aim.target && !aim.finder && !stored.keyframes.empty()) path.follow(*aim.target);  // once for all, and a miss now
  for (const Record::Keyframe& keyframe : stored.keyframes)
    track->InsertAnimation((stored.isTween ? makeTween : makeValue)(aim, path, keyframe));
  return track;
}

// --- From the tree to the record ---

double storedValue(const kv_ObjectAnimation& keyframe, const kv_AnimatedValues& values, bool isFixed) {
  // The inverse of the sums in makeTween and makeValue. The list must not be empty, which the
  // callers check, and entries after the first are not recorded.
  return values.front().value - originOf(keyframe, values.front().path, isFixed);
}

// The first keyframe decides the track's property and kind.
void addKeyframe(Record::Track& track, const kv_AnimatedValues& values, bool isTween, Record::Keyframe keyframe) {
  if (track.keyframes.empty()) track = {values.front().path.text(), {}, isTween};
  // A tween that lands in a track of values is kept as the value it ends on, because such a track
  // stores only begin.
  if (isTween && !track.isTween) keyframe.begin = keyframe.end, keyframe.isBeginFixed = keyframe.isEndFixed;
  track.keyframes.push_back(std::move(keyframe));
}

void addKeyframe(Record::Track& track, const kv_Animation& node) {
  if (const auto* tween = dynamic_cast<const kv_TweenAnimation*>(&node)) {
    if (tween->AnimationValueBegin.empty() || tween->AnimationValueEnd.empty()) return;
    addKeyframe(track, tween->AnimationValueBegin, true,
                {node.Duration, storedValue(*tween, tween->AnimationValueBegin, tween->IsFixedBegin),
                 storedValue(*tween, tween->AnimationValueEnd, tween->IsFixedEnd), tween->EasingName,
                 tween->IsFixedBegin, tween->IsFixedEnd});
  } else if (const auto* held = dynamic_cast<const kv_ValueAnimation*>(&node); held && !held->AnimationValue.empty()) {
    // Begin and end get the same value, so in a track of tweens this keyframe becomes a tween that
    // stands still.
    const double value = storedValue(*held, held->AnimationValue, held->IsFixedValue);
    addKeyframe(track, held->AnimationValue, false,
                {node.Duration, value, value, "linear", held->IsFixedValue, held->IsFixedValue});
  }
}

Record::Object recordOf(const kv_CompositeAnimation& object) {
  Record::Object stored{object.Name(), "", {}};
  for (const auto& child : object.animations()) {
    const auto* sequence = dynamic_cast<const kv_SequenceAnimation*>(child.get());
    if (!sequence) continue;
    Record::Track track;
    for (const auto& keyframe : sequence->animations()) addKeyframe(track, *keyframe);
    if (track.keyframes.empty()) continue;
    // The first track that is kept speaks for the whole object: the first keyframe of its sequence
    // gives the finder's name.
    const auto* first = dynamic_cast<const kv_ObjectAnimation*>(sequence->GetAnimationByIndex(0));
    if (first && stored.tracks.empty()) stored.finder = first->TargetFinderName;
    stored.tracks.push_back(std::move(track));
  }
  return stored;
}

}  // namespace

kv_CoreControl* kv_AnimationRecord::findOwner(kv_CustomIdProvider& layer, const std::string& owner) {
  return owner == THIS ? &layer : findControl(layer, owner);
}

void kv_AnimationRecord::insertInto(kv_CustomIdProvider& layer) const {
  kv_CoreControl* control = findOwner(layer, owner);
  if (!control) return;
  const auto animation = kv_Make<kv_CompositeAnimation>(id, name);
  // Has to come before the insertion below, which may bind the animation at once and copies the
  // triggers when it does.
  animation->TriggerEventContainer = triggers;
  for (const Object& stored : objects) {
    // An object whose control is not found is built all the same, without a target, and keeps its
    // name for a later record.
    const Aim aim(layer, *control, stored);
    const auto object = kv_Make<kv_CompositeAnimation>(-1, stored.name);
    for (const Track& track : stored.tracks) object->InsertAnimation(makeTrack(aim, track));
    animation->InsertAnimation(object);
  }
  control->GetAnimator().InsertAnimation(animation);
}

kv_AnimationRecord kv_AnimationRecord::of(const kv_CompositeAnimation& animation, std::string owner) {
  kv_AnimationRecord record{animation.ID(), animation.Name(), std::move(owner), {}, animation.TriggerEventContainer};
  for (const auto& child : animation.animations())
    if (const auto* object = dynamic_cast<const kv_CompositeAnimation*>(child.get()))
      if (Object stored = recordOf(*object); !stored.tracks.empty()) record.objects.push_back(std::move(stored));
  return record;
}

/*
 * Reads and writes the animations and play infos of a layer through one set of describe functions,
 * which serve XML and bytes in both directions. Writing first gathers the control tree into a
 * Section and then passes that to the record. Reading fills a Section and hands it to the controls
 * only once both lists are through and the record is still ok. The order of the fields in the
 * describe functions is the layout of the bytes, so moving one changes the format.
 */
#include "ui/animation/animation_serializer.h"

#include "base/maths/numbers.h"
#include "ui/animation/animation_record.h"
#include "ui/animation/animator.h"
#include "ui/animation/play_info.h"
#include "ui/documents/ui_record.h"
#include "ui/screens/layer_ui.h"

namespace {

using Animation = kv_AnimationRecord;
constexpr auto COUNT = kv_UIRecord::INT16;

struct OwnedPlayInfo {
  std::string owner = Animation::THIS;
  kv_AnimationPlayInfo info{.Trigger = "UNDEFINED", .LoopCount = 0};
};

struct Section {
  std::vector<Animation> animations;
  std::vector<OwnedPlayInfo> playInfos;
};

// --- Fields. An attribute that is absent or empty leaves the default, which the value holds beforehand. ---

void text(kv_UIRecord& record, const char* name, std::string& value) {
  if (std::string read = value; record.field(name, read) && !(record.isXml() && read.empty())) value = std::move(read);
}

// Not-a-number would keep a play, and whoever waits for it, from ever ending.
void real(kv_UIRecord& record, const char* name, double& value) {
  double read = value;
  if (!record.isXml() || !record.reads()) record.field(name, read);
  else if (std::string word; record.field(name, word) && !word.empty()) read = kv_TextNumber(word);
  if (std::isfinite(read)) value = read;
}

// The bytes hold only its whole part.
void milliseconds(kv_UIRecord& record, const char* name, double& value) {
  // Writing bytes also cuts the fraction off the value itself, which is the section's copy and not
  // the live animation's.
  if (record.isXml()) real(record, name, value);
  else if (int whole = kv_ToInt(value); record.field(name, whole)) value = whole;
}

void whole(kv_UIRecord& record, const char* name, int& value) {
  if (!record.isXml()) return void(record.field(name, value));
  double number = value;
  real(record, name, number);
  // Rounds down, not towards zero: 2.7 gives 2, and -0.5 gives -1.
  value = kv_ToInt(std::floor(number));
}

// In XML a number, so "true" is false.
void flag(kv_UIRecord& record, const char* name, bool& value) {
  if (!record.isXml()) record.field(name, value);
  else if (std::string word = value ? "1" : "0"; record.field(name, word) && !word.empty())
    value = std::abs(kv_TextNumber(word)) > 0;
}

// Attributes may be left out only while XML is written. Bytes need each field in its place, and a
// reader has to ask for all of them.
bool omitsDefaults(const kv_UIRecord& record) { return record.isXml() && !record.reads(); }

// --- Records ---

void describeTween(kv_UIRecord& record, Animation::Keyframe& keyframe) {
  milliseconds(record, "duration", keyframe.duration);
  flag(record, "beginFix", keyframe.isBeginFixed);
  flag(record, "endFix", keyframe.isEndFixed);
  real(record, "begin", keyframe.begin);
  real(record, "end", keyframe.end);
  text(record, "easing", keyframe.easing);
}

void describeValue(kv_UIRecord& record, Animation::Keyframe& keyframe) {
  milliseconds(record, "duration", keyframe.duration);
  flag(record, "valueFix", keyframe.isBeginFixed);
  real(record, "value", keyframe.begin);
}

void describeTrack(kv_UIRecord& record, Animation::Track& track) {
  text(record, "name", track.path);
  // The type goes before the keyframes, because it decides which fields each of them has. In XML
  // an unknown type leaves the track without keyframes, while bytes fail.
  std::string type = track.isTween ? "tween" : "value";
  record.fieldOr("type", type, "");
  track.isTween = type == "tween";
  if (track.isTween || type == "value")
    record.list("Frame", COUNT, track.keyframes, track.isTween ? describeTween : describeValue);
  else if (!record.isXml()) record.fail();  // nobody knows how long its keyframes are
}

void describeObject(kv_UIRecord& record, Animation::Object& object) {
  // An absent name means an empty one here, not the THIS that the struct starts with. So an empty
  // name can be left out of XML and still come back empty.
  if (!omitsDefaults(record) || !object.name.empty()) record.fieldOr("name", object.name, "");
  text(record, "finder", object.finder);
  record.list("Target", COUNT, object.tracks, describeTrack);
}

void describeAnimation(kv_UIRecord& record, Animation& animation) {
  if (!omitsDefaults(record) || animation.id != -1) whole(record, "id", animation.id);
  if (!omitsDefaults(record) || !animation.name.empty()) text(record, "name", animation.name);
  text(record, "owner", animation.owner);
  record.list("Object", COUNT, animation.objects, describeObject);
  record.list("Trigger", COUNT, animation.triggers, [](kv_UIRecord& entry, kv_AnimationTrigger& trigger) {
    milliseconds(entry, "frame", trigger.Frame);
    text(entry, "name", trigger.Trigger);
  });
}

void describePlayInfo(kv_UIRecord& record, OwnedPlayInfo& owned) {
  kv_AnimationPlayInfo& info = owned.info;
  text(record, "owner", owned.owner);
  whole(record, "id", info.TargetID);
  text(record, "name", info.TargetName);
  text(record, "trigger", info.Trigger);
  real(record, "delay", info.DelayTime);
  whole(record, "loop", info.LoopCount);
  flag(record, "loopIncludeDelay", info.IsIncludeLoopDelay);
  flag(record, "reverse", info.IsPlayReverse);
  real(record, "frame", info.GoToFrame);
  real(record, "speed", info.PlaySpeed);
}

// --- The layer ---

// False when something has an owner that the document cannot name.
bool collect(const kv_CoreLayerUI& layer, const kv_CoreControl& control, Section& section) {
  // An empty id stands for two cases, the layer itself and a control that the layer does not know.
  // The check after the counting tells them apart.
  std::string owner(layer.SearchCustomIDBy(control.GetID()));
  if (owner.empty()) owner = Animation::THIS;
  const std::size_t before = section.animations.size() + section.playInfos.size();

  if (const kv_Animator* animator = control.animator())
    for (const auto& animation : animator->animations())
      if (const auto* composite = dynamic_cast<const kv_CompositeAnimation*>(animation.get()))
        section.animations.push_back(Animation::of(*composite, owner));
  // The key of the map wins over the trigger inside the info, since handOut files the info under
  // that field again.
  if (const auto* infos = control.playInfos())
    for (const auto& [trigger, info] : *infos)
      section.playInfos.emplace_back(OwnedPlayInfo{owner, info}).info.Trigger = trigger;

  // Counted before the children are visited, so that what they add is not laid to this control. A
  // control without an id passes as long as it has nothing to record.
  const bool hasAny = section.animations.size() + section.playInfos.size() > before;
  if (hasAny && owner == Animation::THIS && &control != &layer) return false;
  for (const auto& child : control.Children())
    if (!dynamic_cast<const kv_CoreLayerUI*>(child.get()) && !collect(layer, *child, section)) return false;
  return true;
}

// Goes in the order of the section, so on a control with nothing bound the first of its animations
// becomes the bound one. An info replaces one with the same trigger, whether the control had it
// before or an earlier entry brought it.
void handOut(const Section& section, kv_CoreLayerUI& layer) {
  for (const Animation& animation : section.animations) animation.insertInto(layer);
  for (const auto& [owner, info] : section.playInfos)
    if (kv_CoreControl* control = Animation::findOwner(layer, owner))
      control->GetAnimationPlayInfo().insert_or_assign(info.Trigger, info);
}

}  // namespace

void kv_AnimationSerializer::describe(kv_UIRecord& record, kv_CoreLayerUI& layer) {
  layer.ValidateNow();
  Section section;
  // Collecting comes before the first list is written, so an owner without a name fails the record
  // before any of this section is in it.
  if (!record.reads() && !collect(layer, layer, section)) return record.fail();
  record.list("Animation", COUNT, section.animations, describeAnimation);
  record.list("PlayInfo", COUNT, section.playInfos, describePlayInfo);
  if (record.reads() && record.ok()) handOut(section, layer);
}

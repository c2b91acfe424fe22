/*
 * Turns XML rigs and actions into bones and timed poses, and works out where the points of a posed
 * puppet lie. Bone::read builds the list with the changes of one view, and Motion keeps poses by
 * bone and time. onGround joins the two: it asks Motion::at for the pose of a bone, applies
 * placeOf and climbs to the parent until there is none.
 */
#include "forge/figures/puppet.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <numbers>
#include <pugixml.hpp>
#include <stdexcept>

#include "base/maths/numbers.h"

namespace {

// "12,0,-3 hand_open"; what is missing stays as it is.
Motion::Pose poseOf(const std::string& text) {
  Motion::Pose pose;
  const auto space = text.find(' ');
  if (space != text.npos) pose.show = text.substr(space + 1);
  std::array<double, 6> numbers;
  kv_TextNumbers(text.substr(0, space), numbers);
  // The order of these members is the order of the numbers in the text; a NaN leaves the default
  // in place.
  const std::array members{&pose.turn, &pose.x, &pose.y, &pose.scaleX, &pose.scaleY, &pose.nearer};
  for (std::size_t i = 0; i < numbers.size(); ++i)
    if (!std::isnan(numbers[i])) *members[i] = numbers[i];
  return pose;
}

// Writes only what the element names, so a second call on the same bone changes just that: a view
// with show="head_back" keeps the place and depth read before.
void readBone(pugi::xml_node element, Bone& bone) {
  std::array<double, 2> at;
  std::array<double, 3> sole;
  for (const pugi::xml_attribute attribute : element.attributes()) {
    const std::string_view name = attribute.name();
    if (name == "name") bone.name = attribute.value();
    else if (name == "on") bone.on = attribute.value();
    else if (name == "show") bone.show = attribute.value();
    else if (name == "slot") bone.slot = attribute.value();
    else if (name == "depth") bone.depth = attribute.as_int();
    else if (name == "entry") bone.entry = attribute.as_int();
    else if (name == "hidden") bone.isHidden = attribute.as_bool();
    else if (name == "sole")
      kv_TextNumbers(attribute.value(), sole), bone.sole = {{sole[0], sole[2]}, {sole[1], sole[2]}};
    else if (name == "at") kv_TextNumbers(attribute.value(), at), bone.x = at[0], bone.y = at[1];
    else throw std::runtime_error("a bone has no " + std::string(name));
  }
}

}  // namespace

std::vector<Bone> Bone::read(const pugi::xml_node& rig, std::string_view view) {
  std::vector<Bone> bones;
  for (const pugi::xml_node element : rig.children("bone")) readBone(element, bones.emplace_back());
  for (const pugi::xml_node element : rig.children("view"))
    if (element.attribute("name").value() == view)
      for (const pugi::xml_node change : element.children("bone")) {
        const auto bone = std::ranges::find(bones, change.attribute("name").value(), &Bone::name);
        if (bone == bones.end())
          throw std::runtime_error("no such bone: " + std::string(change.attribute("name").value()));
        readBone(change, *bone);
      }
  // Checked after the view's changes, as these may hang a bone elsewhere. Only the bones before
  // this one are counted, which keeps onGround from climbing in a circle.
  for (const Bone& bone : bones)
    if (!bone.on.empty() && std::ranges::count(bones.data(), &bone, bone.on, &Bone::name) == 0)
      throw std::runtime_error(bone.name + " hangs on no bone before it: " + bone.on);
  return bones;
}

Motion::Motion(const pugi::xml_node& action, std::string_view view)
    : m_ms(action.attribute("ms").as_int()), m_step(action.attribute("step").as_int(50)) {
  // An action that was not found has ms 0 and ends here too.
  if (m_ms <= 0 || m_step <= 0)
    throw std::runtime_error(std::string(action.attribute("id").value()) + " lasts no time");
  for (const pugi::xml_node key : action.children("key")) {
    if (key.attribute("view") && key.attribute("view").value() != view) continue;
    for (const pugi::xml_attribute pose : key.attributes())
      if (const std::string_view name = pose.name(); name != "at" && name != "view")
        m_keys[pose.name()][key.attribute("at").as_int()] = poseOf(pose.value());
  }
  if (!action.attribute("loop").as_bool()) return;
  // A loop also gets its first key one round later and its last key one round earlier. With 1600
  // ms and keys at 0 and 800 these stand at 1600 and -800, so that 1200 lies between two keys.
  for (auto& [bone, keys] : m_keys) {
    const auto first = *keys.begin(), last = *keys.rbegin();
    keys[first.first + m_ms] = first.second;
    keys[last.first - m_ms] = last.second;
  }
}

Motion::Pose Motion::at(const std::string& bone, int ms) const {
  const auto moves = m_keys.find(bone);
  if (moves == m_keys.end()) return {};
  const auto next = moves->second.upper_bound(ms);
  if (next == moves->second.begin()) return next->second;
  const auto& [begin, before] = *std::prev(next);
  if (next == moves->second.end()) return before;
  const auto& [end, after] = *next;
  // Slow near both keys and fast between them: of 800 ms, 200 give about 0.15 and 400 give 0.5.
  // The two times always differ, as they are keys of one map.
  const double soft = (1 - std::cos(double(ms - begin) / (end - begin) * std::numbers::pi)) / 2;
  // The copy also brings show and nearer, which do not blend but hold until the next key.
  Pose pose = before;
  for (const auto member : {&Pose::turn, &Pose::x, &Pose::y, &Pose::scaleX, &Pose::scaleY})
    pose.*member = std::lerp(before.*member, after.*member, soft);
  return pose;
}

kv_Matrix placeOf(const Bone& bone, const Motion::Pose& pose) {
  // Scales first, then turns, then shifts by the bone's place and the pose's together.
  const double angle = pose.turn * std::numbers::pi / 180, c = std::cos(angle), s = std::sin(angle);
  return {c * pose.scaleX, s * pose.scaleX, -s * pose.scaleY, c * pose.scaleY, bone.x + pose.x, bone.y + pose.y};
}

kv_Point onGround(const std::vector<Bone>& bones, const Bone& bone, const Motion& motion, int ms, kv_Point point) {
  point = placeOf(bone, motion.at(bone.name, ms)).transform(point);
  const auto parent = std::ranges::find(bones, bone.on, &Bone::name);
  return parent == bones.end() ? point : onGround(bones, *parent, motion, ms, point);
}

double sunk(const std::vector<Bone>& bones, const Motion& motion, int ms) {
  // Starting from 0 means that a puppet with its soles in the air gives 0, not a negative depth.
  double lowest = 0;
  for (const Bone& foot : bones)
    for (const kv_Point point : foot.sole) lowest = std::max(lowest, onGround(bones, foot, motion, ms, point).y);
  return lowest;
}

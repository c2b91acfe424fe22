/*
 * Turns a frame animation into its XML or binary form and back, and works out which frame each
 * time step shows. Both readers fill the same trees, frames and total, and end in isSound(), which
 * decides whether the file is taken. The binary reader and writer must walk the fields in the same
 * order, as nothing in the data names them. The XML pair instead leaves out what equals a default,
 * so the defaults of reading and writing must agree.
 */
#include "model/mesh_ani_file.h"

#include <fmt/format.h>

#include <algorithm>
#include <array>
#include <iterator>
#include <pugixml.hpp>

#include "base/maths/numbers.h"

namespace {

// One byte for each part of a version: 0x030000 is 3.0.0, the first with trees.
constexpr std::uint32_t FIRST_READ = 0x020001, WITH_TREES = 0x030000;
// The least that an entry takes in the binary file, its texts being empty. A pose has no text:
// four int16, eight float32 and a uint32 make 8 + 32 + 4 = 44. These must follow the layout in
// readBinary().
constexpr std::size_t NODE_BYTES = 6, TREE_BYTES = 4, POSE_BYTES = 44, FRAME_BYTES = 10;

template <class T>
auto coordinates(T& pose) {  // in the order of the file
  // Binds to the members themselves, so the pointers lead into the pose, for reading or writing as
  // T is const or not. They hold only as long as the pose stays where it is.
  auto& [a, b, c, d, tx, ty] = pose.at;
  return std::array{&pose.pivot.x, &pose.pivot.y, &a, &b, &c, &d, &tx, &ty};
}

int integer(pugi::xml_node element, const char* name, int otherwise) {
  const pugi::xml_attribute attribute = element.attribute(name);
  return attribute ? kv_ToInt(kv_TextNumber(attribute.value())) : otherwise;
}

// What is no number counts as 0.
void numbers(pugi::xml_node element, const char* name, std::initializer_list<double*> values) {
  const pugi::xml_attribute attribute = element.attribute(name);
  // Without the attribute the values keep what the caller set, such as the defaults of a
  // kv_MeshPose. The array below has six places, so no more values may be asked for.
  if (!attribute) return;
  std::array<double, 6> read{};
  kv_TextNumbers(attribute.value(), std::span(read).first(values.size()));
  for (std::size_t i = 0; double* value : values) *value = std::isnan(read[i]) ? 0 : read[i], ++i;
}

std::string joined(std::initializer_list<double> values) {
  std::string text;
  for (const double value : values) text += (text.empty() ? "" : ",") + kv_NumberText(value);
  return text;
}

kv_MeshNode readNode(pugi::xml_node element) {
  return {integer(element, "id", 0), integer(element, "parent", -1), element.attribute("part").value()};
}

kv_MeshPose readPose(pugi::xml_node element) {
  // These fallbacks are the values that writePose() leaves out; change them only together.
  kv_MeshPose pose{.node = integer(element, "node", 0),
                   .cell = integer(element, "cell", -1),
                   .entry = integer(element, "entry", -1),
                   .depth = integer(element, "depth", 0)};
  numbers(element, "pivot", {&pose.pivot.x, &pose.pivot.y});
  auto& [a, b, c, d, tx, ty] = pose.at;
  numbers(element, "at", {&a, &b, &c, &d, &tx, &ty});
  // Hexadecimal without a prefix, alpha first: "80FFFFFF" is a half transparent white.
  if (const auto color = element.attribute("color"))
    pose.color = std::uint32_t(std::strtoul(color.value(), nullptr, 16));
  return pose;
}

void writePose(pugi::xml_node element, const kv_MeshPose& pose) {
  element.append_attribute("node") = pose.node;
  if (pose.cell != -1) element.append_attribute("cell") = pose.cell;
  if (pose.entry != -1) element.append_attribute("entry") = pose.entry;
  if (pose.pivot != kv_Point{}) element.append_attribute("pivot") = joined({pose.pivot.x, pose.pivot.y}).c_str();
  const auto& [a, b, c, d, tx, ty] = pose.at;
  if (pose.at != kv_Matrix{}) element.append_attribute("at") = joined({a, b, c, d, tx, ty}).c_str();
  if (pose.depth != 0) element.append_attribute("depth") = pose.depth;
  if (pose.color != 0xFFFFFFFF) element.append_attribute("color") = fmt::format("{:08X}", pose.color).c_str();
}

// Lets a single pass place a tree, and rules out loops and nodes that hang on themselves. Node 1
// with parent 0 passes below node 0, but fails above it, where the span of earlier nodes lacks
// that id.
bool parentsComeFirst(const kv_MeshTree& tree) {
  const auto isAbove = [&](const kv_MeshNode& node) {
    const auto above = std::span(tree.nodes.data(), &node);
    return node.parent == -1 || std::ranges::count(above, node.parent, &kv_MeshNode::id) > 0;
  };
  return std::ranges::all_of(tree.nodes, isAbove);
}

}  // namespace

// The sizes are tested first, which also bounds the quadratic search in parentsComeFirst(). A tree
// of 1024 nodes may have 1024 frames, just 1 << 20 places; one frame more is refused.
bool kv_MeshAniFile::isSound() const {
  for (const kv_MeshTree& tree : trees)
    if (tree.nodes.size() > MOST_NODES || tree.nodes.size() * frames.size() > MOST_PLACES) return false;
  return !frames.empty() && total >= 0 && total <= LONGEST && std::ranges::all_of(trees, parentsComeFirst);
}

// The total is taken as the file gives it, not summed up from the frames as in readXml().
bool kv_MeshAniFile::readBinary(kv_ByteReader& in, std::uint32_t) {
  total = in.i32();
  trees.resize(in.count(in.u16(), TREE_BYTES));
  for (kv_MeshTree& tree : trees) {
    tree.id = in.i16();
    tree.nodes.resize(in.count(in.u16(), NODE_BYTES));
    // Braces evaluate from left to right, so id, parent and part are read in the order of the
    // file. A call with the same arguments would not promise that.
    for (kv_MeshNode& node : tree.nodes) node = {in.i16(), in.i16(), std::string(in.text())};
  }
  frames.resize(in.count(in.u16(), FRAME_BYTES));
  for (kv_MeshFrame& frame : frames) {
    frame.tree = in.i16();
    frame.ms = in.f32();
    frame.material = in.text();
    frame.poses.resize(in.count(in.u16(), POSE_BYTES));
    for (kv_MeshPose& pose : frame.poses) {
      for (int* value : {&pose.node, &pose.cell, &pose.entry, &pose.depth}) *value = in.i16();
      for (double* value : coordinates(pose)) *value = in.f32();
      pose.color = in.u32();
    }
  }
  return isSound();
}

void kv_MeshAniFile::writeBinary(kv_ByteWriter& out) const {
  out.i32(total);
  out.u16(std::uint16_t(trees.size()));
  for (const kv_MeshTree& tree : trees) {
    out.i16(std::int16_t(tree.id));
    out.u16(std::uint16_t(tree.nodes.size()));
    for (const kv_MeshNode& node : tree.nodes) {
      out.i16(std::int16_t(node.id));
      out.i16(std::int16_t(node.parent));
      out.text(node.part);
    }
  }
  out.u16(std::uint16_t(frames.size()));
  for (const kv_MeshFrame& frame : frames) {
    out.i16(std::int16_t(frame.tree));
    out.f32(float(frame.ms));
    out.text(frame.material);
    out.u16(std::uint16_t(frame.poses.size()));
    for (const kv_MeshPose& pose : frame.poses) {
      for (const int value : {pose.node, pose.cell, pose.entry, pose.depth}) out.i16(std::int16_t(value));
      for (const double* value : coordinates(pose)) out.f32(float(*value));
      out.u32(pose.color);
    }
  }
}

bool kv_MeshAniFile::readXml(const pugi::xml_node& body, std::uint32_t version) {
  if (version < FIRST_READ) return false;
  const bool hasTrees = version >= WITH_TREES;
  if (hasTrees)
    for (const pugi::xml_node element : body.children("tree")) {
      kv_MeshTree& tree = trees.emplace_back(kv_MeshTree{integer(element, "id", 0)});
      for (const pugi::xml_node node : element.children("node")) tree.nodes.push_back(readNode(node));
    }
  for (const pugi::xml_node element : body.children("frameANI")) {
    const pugi::xml_node mesh = element.child("frameMesh");
    if (!mesh) return false;
    const double ms = kv_TextNumber(element.attribute("ms").value());
    kv_MeshFrame& frame = frames.emplace_back(kv_MeshFrame{std::isnan(ms) ? 0 : ms});
    // The total is an int, so a fraction is lost at each frame and not carried on to the next.
    total = kv_ToInt(total + frame.ms);
    // Without trees in the file each frame gets one of its own, whose id is its place in the list.
    // The number must be taken before the tree is pushed below: 0 for the first frame, 1 for the
    // second.
    frame.tree = hasTrees ? integer(element, "treeid", 0) : int(trees.size());
    frame.material = mesh.attribute("material").value();
    if (!hasTrees) trees.push_back({frame.tree, {}});
    const auto poses = mesh.children("pose");
    frame.poses.reserve(std::size_t(std::distance(poses.begin(), poses.end())));
    for (const pugi::xml_node pose : poses) {
      frame.poses.push_back(readPose(pose));
      if (hasTrees) continue;
      trees.back().nodes.push_back(readNode(pose));
      // In the older form the element is node and pose at once, so the pose refers to the "id"
      // just read, whatever readPose() found under "node".
      frame.poses.back().node = trees.back().nodes.back().id;
    }
  }
  return isSound();
}

// Writes the form with trees, also for what was read without them. The total is not written, since
// readXml() adds it up again.
void kv_MeshAniFile::writeXml(pugi::xml_node body) const {
  for (const kv_MeshTree& tree : trees) {
    pugi::xml_node element = body.append_child("tree");
    element.append_attribute("id") = tree.id;
    for (const kv_MeshNode& node : tree.nodes) {
      pugi::xml_node child = element.append_child("node");
      child.append_attribute("id") = node.id;
      if (node.parent != -1) child.append_attribute("parent") = node.parent;
      if (!node.part.empty()) child.append_attribute("part") = node.part.c_str();
    }
  }
  for (const kv_MeshFrame& frame : frames) {
    pugi::xml_node element = body.append_child("frameANI");
    element.append_attribute("ms") = kv_NumberText(frame.ms).c_str();
    element.append_attribute("treeid") = frame.tree;
    pugi::xml_node mesh = element.append_child("frameMesh");
    if (!frame.material.empty()) mesh.append_attribute("material") = frame.material.c_str();
    for (const kv_MeshPose& pose : frame.poses) writePose(mesh.append_child("pose"), pose);
  }
}

std::vector<int> kv_MeshAniFile::frameCounter() const {
  std::vector<double> delays;
  for (const kv_MeshFrame& frame : frames) delays.push_back(frame.ms);
  return frameCounter(delays, total);
}

// Samples the middle of each step. Two frames of 100 ms, 200 in all, give five entries: at 25 and
// 75 ms frame 0, at 125 and 175 frame 1, and the last repeated: 0, 0, 1, 1, 1. A first frame of 25
// ms or less is passed over at once.
std::vector<int> kv_MeshAniFile::frameCounter(const std::vector<double>& delays, int total) {
  if (delays.size() == 1) return {0};
  std::vector<int> table(std::size_t(1 + std::clamp(total, 0, LONGEST) / STEP), 0);
  double time = -0.5 * STEP;
  for (std::size_t step = 0, frame = 0; step + 1 < table.size(); ++step) {
    time += STEP;
    // Time counts from the start of the current frame, so what runs over is kept for the next one.
    // The last frame is never left.
    if (frame + 1 < delays.size() && time >= delays[frame]) time -= delays[frame++];
    table[step] = int(frame);
  }
  // The extra entry stands for the very end, the moment `total`, and goes on showing the last
  // step's frame.
  if (table.size() > 1) table.back() = table[table.size() - 2];
  return table;
}

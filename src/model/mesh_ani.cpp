/*
 * Builds the frames of an animation from trees of nodes and draws the frame that is current. On
 * loading, a tree becomes a list of joints, and the poses of a frame run down that list to give
 * finished matrices, so drawing does no tree work. The drawable nodes are then sorted by depth,
 * which is the order of drawing. An instance adds its own matrix, colour, clip and clock.
 * Equipment handed to Render() can replace a node's picture or swap two nodes in the order.
 */
#include "model/mesh_ani.h"

#include <algorithm>

#include "base/maths/numbers.h"
#include "files/domain.h"
#include "model/equip_manager.h"
#include "render/render_stacks.h"
#include "render/scissor.h"
#include "resource/resource_factory.h"

// A node of a tree, where the frame that is being made has it.
struct kv_MeshJoint {
  // Points into the trees of the file being read, so joints must not outlive that file. parent is
  // an index into the same list and slot one into the table of parts, both -1 for none.
  const kv_MeshNode* node;
  int parent, slot;
  kv_Matrix3D at;
};

namespace {

using Joint = kv_MeshJoint;
constexpr std::string_view EFFECT_PART = "effect";

kv_Matrix3D flat(const kv_Matrix& m) { return {kv_Pair{m.a, m.b}, kv_Pair{m.c, m.d}, kv_Pair{m.tx, m.ty}}; }

std::vector<Joint> jointsOf(const kv_MeshTree& tree) {
  std::vector<Joint> joints;
  for (const kv_MeshNode& node : tree.nodes) {
    // The search covers the joints made so far, so a parent has to stand before its children;
    // otherwise the node becomes a root with -1. Node 5 followed by node 7 with parent 5 gives the
    // parents -1 and 0.
    const auto parent = std::ranges::find(joints, node.parent, [](const Joint& joint) { return joint.node->id; });
    // Slots are looked up while loading. Without a manager at that time the nodes get -1 and keep
    // the frame's own pictures, whatever is worn.
    const int slot = kv_EquipManager::INST ? kv_EquipManager::INST->GetPartsSlotIndex(node.part) : -1;
    joints.push_back({&node, parent == joints.end() ? -1 : int(parent - joints.begin()), slot, {}});
  }
  return joints;
}

// Ids, slots, cells and entries have to fit into 16 bits, and the matrix goes from double to
// float.
kv_NodeDataRenderable renderable(const Joint& joint, const kv_MeshPose& pose) {
  const kv_Matrix3D& m = joint.at;
  return {.a = float(m.xAxis()[0]),
          .b = float(m.xAxis()[1]),
          .c = float(m.yAxis()[0]),
          .d = float(m.yAxis()[1]),
          .tx = float(m.origin()[0]),
          .ty = float(m.origin()[1]),
          .pivotX = float(pose.pivot.x),
          .pivotY = float(pose.pivot.y),
          .color = pose.color,
          .node = std::int16_t(joint.node->id),
          .slot = std::int16_t(joint.slot),
          .iMaterial = std::int16_t(pose.cell),
          .entry = std::int16_t(pose.entry),
          .depth = pose.depth};
}

// What stands before a depth swap in which order. Kept, so that drawing allocates nothing.
using Order = std::vector<const kv_NodeDataRenderable*>;
const Order& swapped(const std::vector<kv_NodeDataRenderable>& nodes, const kv_Resource_CoreMeshANI& core,
                     const kv_EquipArgs& equip) {
  // One buffer serves all calls, so a result holds until the next call and two threads must not
  // use it at once. Its pointers lead into nodes, which must not change meanwhile.
  static Order& order = *new Order;
  order.clear();
  for (const kv_NodeDataRenderable& node : nodes) order.push_back(&node);
  // Pairs are applied one after another, on the result of those before. With nodes 3, 5, 8 in
  // order, swapping the slots of 5 and 8 gives 3, 8, 5. If one of the two is not drawn in this
  // frame, the pair is skipped.
  for (const auto [host, target] : equip.GetSwapDepthMap()) {
    const auto placeOf = [&](int slot) {
      return std::ranges::find(order, core.NodeOfSlot(slot), &kv_NodeDataRenderable::GetNodeId);
    };
    const auto first = placeOf(host), second = placeOf(target);
    if (first != order.end() && second != order.end()) std::iter_swap(first, second);
  }
  return order;
}

void drawNode(kv_IRenderer& renderer, const kv_FrameMeshSegmentANI& frame, const kv_NodeDataRenderable& node,
              const kv_EquipArgs* equip) {
  const kv_NodePicture picture = frame.Picture(node, equip);
  if (!picture.material) return;
  const kv_Pushed pushed(node.LinearMatrix(), picture.color ? *picture.color : kv_ColorMatrix::IDENTITY);
  if (node.color != 0xFFFFFFFF) kv_ColorStack::Current().concatToColor(node.color);
  // Prepended after the node's matrix and so applied before it: the pivot of the picture comes to
  // lie on the node's origin.
  kv_MatrixStack::Current().prependTranslation(-picture.pivotX, -picture.pivotY);
  picture.material->Render(renderer, picture.cell);
}

}  // namespace

kv_NodePicture kv_FrameMeshSegmentANI::Picture(const kv_NodeDataRenderable& node, const kv_EquipArgs* equip) const {
  // Without equipment that applies, a node shows the frame's own cell. With a known slot and an
  // entry, the worn set decides, and an empty result means that nothing is drawn: slot 2 with
  // entry 0 and nothing worn stays bare, while entry -1 in that slot still shows the frame's cell.
  if (!equip || node.slot < 0 || node.entry < 0 || std::size_t(node.slot) >= equip->mMatsetList.size())
    return {m_material.get(), node.iMaterial, node.pivotX, node.pivotY};
  const auto& worn = equip->mMatsetList[std::size_t(node.slot)];
  const auto* set = worn ? worn->Core() : nullptr;
  if (!set || !set->IsTag(kv_VitalType::READY) || std::size_t(node.entry) >= set->mMaterialSetList().size()) return {};
  const kv_MaterialSetInfo& entry = set->mMaterialSetList()[std::size_t(node.entry)];
  // mColorList is indexed by the same slot and has to be as long as mMatsetList. The pointer
  // returned leads into equip, so the picture is for use at once.
  const auto& color = equip->mColorList[std::size_t(node.slot)];
  return {set->mMaterial(), entry.imat, entry.pivot_u * entry.width, entry.pivot_v * entry.height,
          color ? &*color : nullptr};
}

void kv_FrameMeshSegmentANI::place(std::vector<kv_MeshJoint>& joints, const std::vector<kv_MeshPose>& poses) {
  // Parents stand before their children, so one pass forward finds the parent's matrix already
  // made for this frame.
  for (std::size_t i = 0; i < joints.size(); ++i) {
    kv_MeshJoint& joint = joints[i];
    // Poses mostly stand in the order of the nodes.
    auto pose = i < poses.size() && poses[i].node == joint.node->id
                    ? poses.begin() + std::ptrdiff_t(i)
                    : std::ranges::find(poses, joint.node->id, &kv_MeshPose::node);
    // A node without a pose gets the default matrix, not the one left from the frame before, as
    // the joints are reused between frames.
    joint.at = pose == poses.end() ? kv_Matrix3D() : flat(pose->at);
    if (joint.parent >= 0) joint.at.append(joints[std::size_t(joint.parent)].at);
    if (joint.node->part == EFFECT_PART) m_effect = joint.at;
    // Nodes with neither cell nor entry pass their matrix on to their children but are not drawn.
    if (pose != poses.end() && (pose->cell >= 0 || pose->entry >= 0)) m_nodes.push_back(renderable(joint, *pose));
  }
}

void kv_Resource_CoreMeshANI::dispose() {
  m_frames.clear();
  kv_Resource_Core::dispose();
}

bool kv_Resource_CoreMeshANI::Deserialize(const kv_Content& content) {
  kv_MeshAniFile file;
  if (file.read(content) < 0) return false;
  m_total = file.total;

  std::map<int, std::vector<Joint>> trees;
  for (const kv_MeshTree& tree : file.trees) trees.emplace(tree.id, jointsOf(tree));
  for (const kv_MeshFrame& source : file.frames) {
    const auto tree = trees.find(source.tree);
    if (tree == trees.end()) return false;
    // The map from slot to node comes from the tree of the first frame, and the first node of a
    // slot wins. Depth swaps in later frames use it too, so other trees need the same ids for
    // these parts.
    if (m_frames.empty())
      for (const Joint& joint : tree->second) m_nodeOfSlot.emplace(joint.slot, joint.node->id);
    m_frames.push_back(std::make_shared<kv_FrameMeshSegmentANI>(source.ms, materialOf(source)));
    m_frames.back()->place(tree->second, source.poses);
    SortByDepthOrderAt(MaxFrame() - 1);
  }
  RefreshFrameCounter();
  OnDecorded(0);
  return true;
}

kv_Ref<kv_Resource_Material> kv_Resource_CoreMeshANI::materialOf(const kv_MeshFrame& frame) const {
  // Runs before the new frame is added, so back() is the previous one. Frames in a row with the
  // same path, or with none, share its material; a first frame without a path gets null.
  auto before = m_frames.empty() ? nullptr : m_frames.back()->m_material;
  if (frame.material.empty()) return before;
  if (before && before->Core()->GetURL() == kv_DOMAIN::REDO(frame.material)) return before;
  return kv_ResourceFactory::Create<kv_Resource_Material>(frame.material, kv_ResourceType::MATERIAL,
                                                          {.dontDestoryForce = LinkedDontDestoryForce()});
}

int kv_Resource_CoreMeshANI::FrameAt(int ms) const {
  const int step = ms / kv_MeshAniFile::STEP;
  // A time outside the table gives frame 0, even when there are no frames at all.
  return step >= 0 && step < int(m_frameCounter.size()) ? m_frameCounter[std::size_t(step)] : 0;
}

int kv_Resource_CoreMeshANI::NodeOfSlot(int slot) const {
  const auto found = m_nodeOfSlot.find(slot);
  // Parts outside the table were stored under -1, so negative slots are turned away here and do
  // not match them.
  return slot < 0 || found == m_nodeOfSlot.end() ? -1 : found->second;
}

int kv_Resource_CoreMeshANI::FindLastDepthAt(int index) const {
  if (!has(index) || Get(index)->Nodes().empty()) return 0;
  return std::ranges::max(Get(index)->Nodes(), {}, &kv_NodeDataRenderable::depth).depth;
}

int kv_Resource_CoreMeshANI::Add(Frame frame) {
  AddAt(std::move(frame), MaxFrame());
  // This is the number of frames, not the index of the new one: 1 after the first.
  return MaxFrame();
}

void kv_Resource_CoreMeshANI::AddAt(Frame frame, int index) {
  if (!frame || index < 0 || index > MaxFrame()) return;
  // Whole ticks are counted: a delay of 33.7 adds 33, and RemoveAt() takes the same 33 off.
  // FrameAt() goes by the old table until RefreshFrameCounter() runs.
  m_total = kv_ToInt(m_total + std::trunc(frame->m_delayTick));
  m_frames.insert(m_frames.begin() + index, std::move(frame));
}

void kv_Resource_CoreMeshANI::RemoveAt(int index) {
  if (!has(index)) return;
  m_total = kv_ToInt(m_total - std::trunc(Get(index)->m_delayTick));
  m_frames.erase(m_frames.begin() + index);
}

bool kv_Resource_CoreMeshANI::Has(const Frame& frame) const {
  // Compares pointers, so a copy with the same content is not found.
  return std::ranges::find(m_frames, frame) != m_frames.end();
}

void kv_Resource_CoreMeshANI::SortByDepthOrderAt(int index) {
  // Smaller depths are drawn first and end up below. The sort is stable, so nodes of equal depth
  // keep the order of the tree after loading.
  if (has(index)) std::ranges::stable_sort(m_frames[std::size_t(index)]->m_nodes, {}, &kv_NodeDataRenderable::depth);
}

void kv_Resource_CoreMeshANI::RefreshFrameCounter() {
  std::vector<double> delays;
  for (const Frame& frame : m_frames) delays.push_back(frame->m_delayTick);
  m_frameCounter = kv_MeshAniFile::frameCounter(delays, m_total);
}

bool kv_Resource_MeshANI::CreateInst(int code) {
  if (!kv_Resource_Inst::CreateInst(code)) return false;
  m_clock.Initialize(GetTotalTick());
  return true;
}

void kv_Resource_MeshANI::SetTimeScale(double scale) {
  if (Core() && Core()->IsTag(kv_VitalType::READY)) return m_clock.setTimeScale(scale);
  kv_ResourceFactory::ReserveEvent({this, [this, scale] { m_clock.setTimeScale(scale); }});
}

void kv_Resource_MeshANI::SetTimeScaleToSec(double ms) {
  if (Core() && Core()->IsTag(kv_VitalType::READY)) return m_clock.setTimeScale(GetTotalTick() / ms);
  // The total comes from the loaded core, so it is read inside the event and not now. A total of
  // 1200 and ms 600 give the scale 2; ms must not be 0.
  kv_ResourceFactory::ReserveEvent({this, [this, ms] { m_clock.setTimeScale(GetTotalTick() / ms); }});
}

void kv_Resource_MeshANI::SetInvertHor(bool invert) {
  // The matrix is flipped on a change alone: two calls with true mirror once, and false then
  // mirrors back.
  if (std::exchange(m_isInverted, invert) != invert) m_matrix.appendScale(-1, 1);
}

void kv_Resource_MeshANI::SetClipRect2(bool enable, int left, int top, int right, int bottom) {
  // Edges become origin and size: left 10 and right 50 give a width of 40.
  SetClipRect(enable, {double(left), double(top), double(right) - left, double(bottom) - top});
}

kv_Ref<kv_Resource_MeshANI> kv_Resource_MeshANI::Clone() const {
  if (!Core()) return nullptr;
  const auto clone = kv_ResourceFactory::Create<kv_Resource_MeshANI>(Core()->GetURL(), kv_ResourceType::MESHANI);
  if (clone) clone->m_matrix = m_matrix, clone->m_color = m_color;
  return clone;
}

void kv_Resource_MeshANI::copyLook(const kv_Resource_MeshANI& other) {
  m_isInverted = other.m_isInverted;
  m_matrix = other.m_matrix;
  m_color = other.m_color;
  SetClipRect(other.m_isClipped, other.m_clip);
  // The clock takes this animation's own total; the other's time blocks are then added in their
  // order.
  m_clock.Initialize(GetTotalTick());
  for (int i = 0; i < other.m_clock.GetTimeBlockCount(); ++i) m_clock.AddTimeBlock(*other.m_clock.GetTimeBlockData(i));
}

void kv_Resource_MeshANI::Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  if (!Core() || !Core()->IsTag(kv_VitalType::READY)) return;
  const auto* equip = dynamic_cast<const kv_EquipArgs*>(args);
  // An empty clip rectangle means no clipping here, not that nothing is drawn.
  if (!m_isClipped || m_clip.isEmpty()) {
    const kv_Pushed pushed(m_matrix, m_color);
    return draw(renderer, equip);
  }
  // With equipment the clip is pushed while the caller's matrix is current, without it after
  // m_matrix has been applied. Declaring clip before pushed makes the matrix go back first and the
  // scissor last in both cases.
  std::optional<kv_PushedScissor> clip;
  if (equip) clip.emplace(renderer, m_clip);
  const kv_Pushed pushed(m_matrix, m_color);
  if (!equip) clip.emplace(renderer, m_clip);
  if (!clip->isEmpty()) draw(renderer, equip);
}

void kv_Resource_MeshANI::draw(kv_IRenderer& renderer, const kv_EquipArgs* equip) const {
  const kv_FrameMeshSegmentANI* frame = GetCurFrame();
  if (!frame) return;
  // Without swaps the stored order serves as it is, and the list of pointers is not built.
  if (equip && !equip->GetSwapDepthMap().empty()) {
    for (const auto* node : swapped(frame->Nodes(), *Core(), *equip)) drawNode(renderer, *frame, *node, equip);
  } else {
    for (const auto& node : frame->Nodes()) drawNode(renderer, *frame, node, equip);
  }
}

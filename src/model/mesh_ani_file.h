#pragma once

#include <vector>

#include "base/maths/geometry.h"
#include "files/engine_file.h"

// A frame animation: a character of cut-out parts in one action, seen from one side.
//
// The parts hang on each other like those of a puppet. Such a tree names its nodes and says what each hangs on; all
// frames of an animation usually share one. A frame then gives each node its pose: where it is on its parent, what it
// shows, how near it is. A node without a pose in some frame shows nothing there and does not move what hangs on it.
//
// The name of a node is that of a part of the character. Where the table "partsslottable" has that part, equipment can
// dress it: it draws the entry that the pose names from the set that is worn there. Without any equipment the node
// shows its own cell, if it has one. The node called "effect" shows nothing: effects are anchored to it.
//
// As XML, in the body of a KANI file:
//   <tree id="0">
//     <node id="0" part="hips"/>
//     <node id="1" parent="0" part="head"/>                 parents come first
//   </tree>
//   <frameANI ms="100" treeid="0">
//     <frameMesh material="media/model/man.mat.xml">         none: that of the frame before
//       <pose node="1" cell="4" pivot="12,20" at="1,0,0,1,0,-35" depth="3" entry="0" color="FFFFFFFF"/>
//     </frameMesh>                                           what is as here without numbers may be left out
//   </frameANI>
// "at" is the matrix a, b, c, d, tx, ty onto the parent, "pivot" the point of the cell that lies at the node's origin,
// in pixels, and "depth" grows towards the viewer. The colour is ARGB and multiplies. Versions before 3.0.0 have no
// trees: there the poses carry the "id", "parent" and "part" of their nodes.
//
// The binary file holds the same after its header: int32 ms in all; int16 trees, each with int16 id, int16 nodes, and
// for each int16 id, int16 parent, text part. Then int16 frames, each with int16 tree, float32 ms, text material, int16
// poses, and for each int16 node, cell, entry and depth, float32 pivot (2) and matrix (6), uint32 colour.

struct kv_MeshNode {
  int id = 0, parent = -1;  // -1 hangs on nothing
  std::string part;
};

struct kv_MeshTree {
  int id = 0;
  std::vector<kv_MeshNode> nodes;
};

struct kv_MeshPose {
  int node = 0;
  int cell = -1, entry = -1;  // of the frame's material, and of the set that equipment puts on the part; -1: none
  kv_Point pivot;
  kv_Matrix at;
  int depth = 0;
  std::uint32_t color = 0xFFFFFFFF;
};

struct kv_MeshFrame {
  double ms = 0;
  int tree = 0;
  std::string material;
  std::vector<kv_MeshPose> poses;
};

struct kv_MeshAniFile final : kv_EngineFile {
  static constexpr int LONGEST = 3'600'000;  // ms
  // Loading places every node of its tree in every frame, however few poses the file has.
  static constexpr std::size_t MOST_NODES = 1024, MOST_PLACES = 1 << 20;  // of a tree; times the frames

  kv_MeshAniFile() : kv_EngineFile(kv_EngineFormats::KANI) {}

  int total = 0;  // ms, of all frames
  std::vector<kv_MeshTree> trees;
  std::vector<kv_MeshFrame> frames;

  // Which frame is shown in each step of 50 ms. At most one begins in a step, so that shorter ones push the others
  // back; what is pushed over the end is not shown.
  static constexpr int STEP = 50;
  std::vector<int> frameCounter() const;
  static std::vector<int> frameCounter(const std::vector<double>& delays, int total);

 private:
  bool readBinary(kv_ByteReader& in, std::uint32_t version) override;
  bool readXml(const pugi::xml_node& body, std::uint32_t version) override;
  void writeBinary(kv_ByteWriter& out) const override;
  void writeXml(pugi::xml_node body) const override;
  bool isSound() const;
};

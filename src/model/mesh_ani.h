#pragma once

#include <memory>

#include "base/maths/matrix3d.h"
#include "model/animation_clock.h"
#include "model/equip_args.h"
#include "model/mesh_ani_file.h"
#include "render/color_matrix.h"

// Frame animations as they play: mesh_ani_file.h tells what they consist of. The core holds the frames ready to be
// drawn; each instance has a clock, a place and a colour of its own. The table of parts is read by then: see
// kv_EquipManager.

// A part of a frame, where it finally stands.
struct kv_NodeDataRenderable {
  float a = 1, b = 0, c = 0, d = 1, tx = 0, ty = 0;
  float pivotX = 0, pivotY = 0;  // of its own cell, in pixels
  std::uint32_t color = 0xFFFFFFFF;
  std::int16_t node = -1, slot = -1;        // a part that equipment can dress has a slot
  std::int16_t iMaterial = -1, entry = -1;  // its own cell, and its entry in the set that is worn
  int depth = 0;                            // grows towards the viewer

  int GetNodeId() const { return node; }
  int GetPartsSlotIndex() const { return slot; }
  int MaterialSetIndex() const { return entry; }
  kv_Matrix3D LinearMatrix() const { return {kv_Pair{a, b}, kv_Pair{c, d}, kv_Pair{tx, ty}}; }
};

// What such a part shows: a cell whose pivot lies at the part's place. Without a material it shows nothing.
struct kv_NodePicture {
  const kv_Resource_Material* material = nullptr;
  int cell = -1;
  double pivotX = 0, pivotY = 0;          // in pixels of the cell
  const kv_ColorMatrix* color = nullptr;  // of the equipment; null: as it is
};

struct kv_MeshJoint;

class kv_FrameMeshSegmentANI {
 public:
  kv_FrameMeshSegmentANI(double ms, kv_Ref<kv_Resource_Material> material,
                         std::vector<kv_NodeDataRenderable> nodes = {})
      : m_delayTick(ms), m_material(std::move(material)), m_nodes(std::move(nodes)) {}

  const double m_delayTick;  // ms
  kv_Resource_Material* Material() const { return m_material.get(); }
  const std::vector<kv_NodeDataRenderable>& Nodes() const { return m_nodes; }  // from the back to the front
  const kv_Matrix3D& GetEffectPartsMatrix() const { return m_effect; }         // where effects are anchored
  kv_NodePicture Picture(const kv_NodeDataRenderable& node, const kv_EquipArgs* equip) const;
  // The foremost part under the point, or null: by its material's mask, in which small cells count for more, or else by
  // its whole cell. `placed` leads from the frame to where the point is given.
  const kv_NodeDataRenderable* GetPickNode(kv_Point point, const kv_EquipArgs* equip, bool testsMask,
                                           const kv_Matrix3D& placed = {}) const;

 private:
  friend class kv_Resource_CoreMeshANI;
  void place(std::vector<kv_MeshJoint>& joints, const std::vector<kv_MeshPose>& poses);

  kv_Ref<kv_Resource_Material> m_material;  // frames share it
  std::vector<kv_NodeDataRenderable> m_nodes;
  kv_Matrix3D m_effect;
};

class kv_Resource_CoreMeshANI final : public kv_Resource_Core {
 public:
  using kv_Resource_Core::kv_Resource_Core;
  void dispose() override;

  int MaxFrame() const { return int(m_frames.size()); }
  const kv_FrameMeshSegmentANI* Get(int index) const {
    return has(index) ? m_frames[std::size_t(index)].get() : nullptr;
  }
  int TotalTick() const { return m_total; }  // ms
  int FrameAt(int ms) const;                 // 0 past the end
  int NodeOfSlot(int slot) const;            // the first one in the tree of the first frame, or -1
  int FindLastDepthAt(int index) const;      // of the frame's foremost part; 0 without one
  const kv_NodeDataRenderable* GetPickNodeAt(int index, kv_Point point, const kv_EquipArgs* equip,
                                             bool testsMask) const;

  // Editing, for tools. It keeps the total, and leaves the last two calls to the editor. An index outside the list does
  // nothing.
  using Frame = std::shared_ptr<kv_FrameMeshSegmentANI>;
  int Add(Frame frame);  // gives the number of frames
  void AddAt(Frame frame, int index);
  void RemoveAt(int index);
  bool Has(const Frame& frame) const;
  void SortByDepthOrderAt(int index);
  void RefreshFrameCounter();

 protected:
  bool Deserialize(const kv_Content& content) override;

 private:
  kv_Ref<kv_Resource_Material> materialOf(const kv_MeshFrame& frame) const;
  bool has(int index) const { return index >= 0 && index < MaxFrame(); }

  std::vector<Frame> m_frames;
  std::vector<int> m_frameCounter;
  std::map<int, int> m_nodeOfSlot;
  int m_total = 0;
};

class kv_Resource_MeshANI final : public kv_Resource_Inst, public kv_IRenderable, public kv_IRenderableProperty {
 public:
  using kv_Resource_Inst::kv_Resource_Inst;
  bool CreateInst(int code) override;
  kv_Resource_CoreMeshANI* Core() const { return static_cast<kv_Resource_CoreMeshANI*>(core()); }

  int GetTotalTick() const { return Core() ? Core()->TotalTick() : 0; }
  int GetCurIndex() const { return Core() ? Core()->FrameAt(m_clock.AccTick()) : 0; }
  const kv_FrameMeshSegmentANI* GetCurFrame() const { return Core() ? Core()->Get(GetCurIndex()) : nullptr; }

  kv_AniTimeController& TimeController() { return m_clock; }
  const kv_AniTimeController& TimeController() const { return m_clock; }
  // So that one round takes these milliseconds of game time. Waits for the file, like SetTimeScale().
  void SetTimeScaleToSec(double ms);
  void SetTimeScale(double scale);

  const kv_Matrix3D& LocalMatrix() const override { return m_matrix; }
  void setLocalMatrix(const kv_Matrix3D& matrix) override { m_matrix = matrix; }
  const kv_ColorMatrix& LocalColor() const override { return m_color; }
  void setLocalColor(const kv_ColorMatrix& color) override { m_color = color; }
  bool InvertHor() const { return m_isInverted; }
  void SetInvertHor(bool invert);  // mirrors at its owner's origin

  // Clips what is drawn, unless the rectangle is empty: one of the owner for a dressed character, else one of the
  // animation's own, which its matrix moves.
  bool IsClip() const { return m_isClipped; }
  const kv_Rectangle& GetClipRect() const { return m_clip; }
  void SetClipRect(bool enable, const kv_Rectangle& clip) { m_isClipped = enable, m_clip = clip; }
  void SetClipRect2(bool enable, int left, int top, int right, int bottom);

  kv_Ref<kv_Resource_MeshANI> Clone() const;  // at its start, with the matrix and the colour only; null once disposed
  void copyLook(const kv_Resource_MeshANI& other);  // mirror, matrix, colour, clip and the blocks of the clock

  // The frame of this moment, in the clothes of a kv_EquipArgs or in none.
  void Render(kv_IRenderer& renderer, const kv_IRenderableArgs* args = nullptr) override;

 private:
  void draw(kv_IRenderer& renderer, const kv_EquipArgs* equip) const;

  kv_AniTimeController m_clock;
  kv_Matrix3D m_matrix;
  kv_ColorMatrix m_color;
  kv_Rectangle m_clip;
  bool m_isInverted = false, m_isClipped = false;
};

#pragma once

#include <any>
#include <map>

#include "base/maths/matrix3d.h"
#include "objects/blocks.h"
#include "render/renderable.h"

class kv_IEffectOwner;

// What an owner hands to the effects that it draws. The effect that is being drawn adds its own values for its layers.
struct kv_EffectArgs final : kv_IRenderableArgs, kv_Blocks::Pooled {
  explicit kv_EffectArgs(kv_IEffectOwner* owner = nullptr, const kv_Vector3D* ownerPos = nullptr)
      : m_pOwner(owner), m_OwnerPos(ownerPos) {}

  kv_IEffectOwner* Owner() const { return m_pOwner; }

  // Anything that effects and their owner want to remember from one drawing to the next.
  void setVar(int key, std::any value) { m_vars[key] = std::move(value); }
  const std::any* getVar(int key) const {
    const auto found = m_vars.find(key);
    return found == m_vars.end() ? nullptr : &found->second;
  }

  // Of the owner.
  kv_IEffectOwner* m_pOwner;
  const kv_Vector3D* m_OwnerPos;  // only entities have one
  kv_Matrix3D m_PartsOrigin;      // where effects that are attached to its model are anchored
  int m_depthType = 0;

  // Of the effect that is being drawn.
  bool m_bAttachParts = false;
  const kv_Matrix3D* m_TempMatrix = nullptr;
  const kv_ColorMatrix* m_TempColor = nullptr;
  int m_CurrentMs = 0, m_iLayer = 0;
  int m_iRandomize = 0;  // its variant, 0 to 4
  int m_iRepeated = 0;   // rounds that are over

 private:
  std::map<int, std::any> m_vars;
};

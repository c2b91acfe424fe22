#pragma once

#include "model/shared_resource.h"
#include "render/renderable.h"

// Render arguments that carry the material from which images and slice panels take their cells.
class kv_MaterialArgs : public kv_IRenderableArgs {
 public:
  explicit kv_MaterialArgs(kv_Resource_Material* material = nullptr) : m_Material(material) {}
  void SetMaterial(kv_Resource_Material* material) { m_Material = material; }
  // Null unless the arguments are of this kind and their material can be drawn.
  static const kv_Resource_Material* readyMaterial(const kv_IRenderableArgs* args);

  kv_Ref<kv_Resource_Material> m_Material;  // whoever made it disposes of it
};

// What the UI manager hands to every screen: the common material of the interface.
class kv_UIArgs final : public kv_MaterialArgs {
 public:
  kv_UIArgs() : kv_MaterialArgs(qd_SharedResource::INST ? qd_SharedResource::INST->UICommonMaterial() : nullptr) {}
  void Reset() { m_loaderableCounter = 0; }  // before each screen

  mutable int m_loaderableCounter = 0;  // counted by those who are drawn
};

// A cell that a document names. One that the material lacks is null and a miss; a number below 0 means none.
const kv_MaterialUV* kv_ExpectedCell(const kv_Resource_Material& material, int index);

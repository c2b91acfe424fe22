/*
 * Tests a point against the current frame's mesh, placed by the matrices of animation and model
 * core; without a frame or a core, nothing is hit.
 */
#include "model/model.h"
#include "world/entities/entity_helper.h"

bool qd_EntityHelper::IsColorPixel(kv_Point point, const kv_Resource_MeshANI& animation, const kv_Resource_Model& model,
                                   const kv_EquipArgs* equip) {
  const kv_FrameMeshSegmentANI* frame = animation.GetCurFrame();
  if (!frame || !model.Core()) return false;
  kv_Matrix3D placed;
  placed.combine(animation.LocalMatrix(), model.Core()->LocalMatrix());
  return frame->GetPickNode(point, equip, true, placed) != nullptr;
}

// Which part of a frame lies under a point.
#include <algorithm>
#include <cmath>
#include <optional>

#include "base/maths/numbers.h"
#include "model/mesh_ani.h"

namespace {

// 2 up to some 35 pixels, 1 from some 266 on.
double enlargement(double side) { return std::clamp(side * -0.004347826 + 2.1538461538, 1.0, 2.0); }

// Along one side of a cell: the pixel of the mask that is tested for a place in the cell, or none outside of the cell.
std::optional<std::uint32_t> testedPixel(double place, double begin, double size) {
  begin = std::trunc(begin), size = std::trunc(size);
  const double pixel = std::trunc(begin + size / 2 + (place - size / 2) / enlargement(size));
  if (!(pixel >= begin && pixel <= begin + size)) return std::nullopt;
  return kv_ToUint(pixel);
}

// `toPoint` leads from the part's place to where the point is given.
bool covers(const kv_NodePicture& picture, kv_Matrix3D toPoint, kv_Point point, bool testsMask) {
  const kv_Resource_CoreMaterial* material = picture.material ? picture.material->Core() : nullptr;
  if (!material || !material->IsTag(kv_VitalType::READY)) return false;
  const kv_MaterialUV* cell = material->Get(picture.cell, false);
  const kv_Resource_RawTexture* mask = material->CompressedRaw();
  if (!cell || (testsMask && !mask)) return false;

  toPoint.prependTranslation(-picture.pivotX, -picture.pivotY);
  toPoint.prependScale(material->LocalScaling(), material->LocalScaling());
  if (!toPoint.invert()) return false;
  const kv_Vector3D inCell = toPoint.transformVector({point.x, point.y});
  if (!testsMask) return inCell.x >= 0 && inCell.x < cell->width && inCell.y >= 0 && inCell.y < cell->height;
  const kv_Rectangle pixels = qd_ResourceHelper::Conv_MaterialUVToRect(mask->Width(), mask->Height(), *cell);
  const auto x = testedPixel(inCell.x, pixels.x, pixels.width), y = testedPixel(inCell.y, pixels.y, pixels.height);
  return x && y && mask->GetPixel(*x, *y) != 0;
}

}  // namespace

const kv_NodeDataRenderable* kv_FrameMeshSegmentANI::GetPickNode(kv_Point point, const kv_EquipArgs* equip,
                                                                 bool testsMask, const kv_Matrix3D& placed) const {
  const auto hit = std::find_if(m_nodes.rbegin(), m_nodes.rend(), [&](const kv_NodeDataRenderable& node) {
    kv_Matrix3D toPoint;
    toPoint.combine(node.LinearMatrix(), placed);
    return covers(Picture(node, equip), toPoint, point, testsMask);
  });
  return hit == m_nodes.rend() ? nullptr : &*hit;
}

const kv_NodeDataRenderable* kv_Resource_CoreMeshANI::GetPickNodeAt(int index, kv_Point point,
                                                                    const kv_EquipArgs* equip, bool testsMask) const {
  return has(index) ? Get(index)->GetPickNode(point, equip, testsMask) : nullptr;
}

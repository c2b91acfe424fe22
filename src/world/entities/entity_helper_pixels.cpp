#include "base/numbers.h"
#include "model/model.h"
#include "world/entities/entity_helper.h"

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

// `toFoot` leads from the part's place to the entity's foot.
bool covers(const kv_NodePicture& picture, kv_Matrix3D toFoot, kv_Point point) {
  const kv_Resource_CoreMaterial* material = picture.material ? picture.material->Core() : nullptr;
  if (!material || !material->IsTag(kv_VitalType::READY)) return false;
  const kv_MaterialUV* cell = material->Get(picture.cell, false);
  const kv_Resource_RawTexture* mask = material->CompressedRaw();
  if (!cell || !mask) return false;

  toFoot.prependTranslation(-picture.pivotX, -picture.pivotY);
  toFoot.prependScale(material->LocalScaling(), material->LocalScaling());
  if (!toFoot.invert()) return false;
  const kv_Vector3D inCell = toFoot.transformVector({point.x, point.y});
  const kv_Rectangle pixels = qd_ResourceHelper::Conv_MaterialUVToRect(mask->Width(), mask->Height(), *cell);
  const auto x = testedPixel(inCell.x, pixels.x, pixels.width), y = testedPixel(inCell.y, pixels.y, pixels.height);
  return x && y && mask->GetPixel(*x, *y) != 0;
}

}  // namespace

bool qd_EntityHelper::IsColorPixel(kv_Point point, const kv_Resource_MeshANI& animation, const kv_Resource_Model& model,
                                   const kv_EquipArgs* equip) {
  const kv_FrameMeshSegmentANI* frame = animation.GetCurFrame();
  if (!frame || !model.Core()) return false;
  kv_Matrix3D placed;
  placed.combine(animation.LocalMatrix(), model.Core()->LocalMatrix());
  return std::ranges::any_of(frame->Nodes(), [&](const kv_NodeDataRenderable& node) {
    kv_Matrix3D toFoot;
    toFoot.combine(node.LinearMatrix(), placed);
    return covers(frame->Picture(node, equip), toFoot, point);
  });
}

#include "ui/core/ui_args.h"

#include <typeinfo>

#include "base/misses.h"

const kv_Resource_Material* kv_MaterialArgs::readyMaterial(const kv_IRenderableArgs* args) {
  if (!args) return nullptr;
  // Thousands ask in every frame, and nearly all of them about the same kind.
  const kv_MaterialArgs* carrier = typeid(*args) == typeid(kv_UIArgs) ? static_cast<const kv_UIArgs*>(args)
                                                                      : dynamic_cast<const kv_MaterialArgs*>(args);
  const kv_Resource_Material* material = carrier ? carrier->m_Material.get() : nullptr;
  const kv_Resource_CoreMaterial* core = material ? material->Core() : nullptr;
  return core && core->IsTag(kv_VitalType::READY) && core->DeviceTexture() ? material : nullptr;
}

const kv_MaterialUV* kv_ExpectedCell(const kv_Resource_Material& material, int index) {
  const kv_MaterialUV* cell = material.Get(index);
  if (cell && !cell->isDeletedMark) return cell;
  if (index >= 0) kv_Misses::report(kv_MissKind::FILE, "cell " + std::to_string(index));
  return nullptr;
}

/*
 * Measures cell 0 of a material and draws it centred on a point. The size stays 0 until the
 * material is ready, which is what isReady tests.
 */
#include "world/maps/shadow_blot.h"

#include "model/material.h"
#include "render/render_stacks.h"

kv_ShadowBlot::kv_ShadowBlot(const kv_Resource_Material* material) : m_material(material) {
  const auto* core = material ? material->Core() : nullptr;
  if (const kv_MaterialUV* cell = core && core->IsTag(kv_VitalType::READY) ? material->Get(0) : nullptr)
    m_size = {cell->width * core->LocalScaling(), cell->height * core->LocalScaling()};
}

void kv_ShadowBlot::render(kv_IRenderer& renderer, kv_Point centre, kv_Point scale) const {
  const kv_PushedOrigin origin(centre.x, centre.y);
  kv_MatrixStack::Current().prependScale(scale.x, scale.y);
  // Prepended after the scale, so half the unscaled size centres it at any scale.
  kv_MatrixStack::Current().prependTranslation(-m_size.x / 2, -m_size.y / 2);
  m_material->Render(renderer, 0);
}

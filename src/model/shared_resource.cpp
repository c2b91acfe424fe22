/*
 * Loads the materials and the texture that many screens share, holds a counted reference to each,
 * and publishes itself through INST. The constructor also lends the render helper the pattern and
 * a lookup from cell to glyph; dispose() withdraws both before it drops the references.
 */
#include "model/shared_resource.h"

#include "engine/render_helper.h"
#include "resource/resource_factory.h"

namespace {

template <class Inst>
kv_Ref<Inst> keep(std::string_view path, std::uint32_t type) {
  return kv_ResourceFactory::Create<Inst>(path, type, {.dontDestoryForce = true});
}
kv_Ref<kv_Resource_Material> keepMaterial(std::string_view path) {
  return keep<kv_Resource_Material>(path, kv_ResourceType::MATERIAL);
}

}  // namespace

qd_SharedResource::qd_SharedResource()
    : m_uiCommon(keepMaterial("media/UI/material/common_layout.mat.xml")),
      m_commonShadow(keepMaterial("media/common/material/mics.mat.xml")),
      m_userShadow(keepMaterial("media/model/player/material/pc_shadow.mat.xml")),
      m_number(keepMaterial("media/UI/material/common_number.mat.xml")),
      m_pattern(keep<kv_Resource_Texture>("media/ui/instant/bg_pattern.png", kv_ResourceType::TEXTURE)) {
  INST = this;
  qd_RenderHelper::SetPatternBG(m_pattern);
  // The lambda captures a reference of its own, so the material lives as long as the callback
  // does, even after m_number is cleared.
  if (m_number)
    qd_RenderHelper::SetNumberFont([material = m_number](int cell) -> std::optional<qd_RenderHelper::Glyph> {
      const kv_MaterialUV* uv = material->Get(cell);
      if (!uv) return std::nullopt;
      return qd_RenderHelper::Glyph{material->Core()->DeviceTexture(), uv->u0, uv->v0, uv->u1, uv->v1};
    });
}

void qd_SharedResource::dispose() {
  qd_RenderHelper::SetNumberFont(nullptr);
  qd_RenderHelper::SetPatternBG(nullptr);
  m_uiCommon = m_commonShadow = m_userShadow = m_number = nullptr;
  m_pattern = nullptr;
  // A later instance may have replaced INST, and disposing this one must not clear that.
  if (INST == this) INST = nullptr;
  kv_IBase::dispose();
}

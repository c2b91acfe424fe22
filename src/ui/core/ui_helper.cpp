#include "ui/core/ui_helper.h"

#include "render/render_stacks.h"
#include "render/texture_proxy.h"
#include "ui/core/control.h"

namespace qd_UIHelper {

void RenderUtil(kv_IRenderer& renderer, kv_TextureProxy& texture, double u0, double v0, double u1, double v1, int x,
                int y, double xScale, double yScale) {
  if (xScale == 0 || yScale == 0) return;
  if (xScale < 0) x = kv_ToInt(x - texture.width() * (u1 - u0) * xScale);
  if (yScale < 0) y = kv_ToInt(y - texture.height() * (v1 - v0) * yScale);
  const kv_Pushed pushed;
  kv_MatrixStack::Current().prependTranslation(x, y);
  kv_MatrixStack::Current().prependScale(xScale, yScale);
  renderer.RenderUV(&texture, u0, v0, u1, v1);
}

kv_UIValue GetComponetPropertyValue(kv_CoreControl& control, std::string_view name) {
  if (control.findProperty(name)) return control.getProperty(name);
  for (const auto& child : control.Children())
    if (kv_UIValue value = GetComponetPropertyValue(*child, name); !value.isNone()) return value;
  return {};
}

void SetComponentPropertyAll(kv_CoreControl& control, std::string_view name, const kv_UIValue& value) {
  control.setProperty(name, value);
  for (std::size_t i = 0; i < control.Children().size(); ++i)
    SetComponentPropertyAll(*kv_Ref(control.Children()[i]), name, value);
}

}  // namespace qd_UIHelper

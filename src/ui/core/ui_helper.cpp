#include "ui/core/ui_helper.h"

#include "render/render_stacks.h"
#include "render/texture_proxy.h"
#include "ui/core/control.h"

namespace qd_UIHelper {

kv_CoreControl* SearchParentWithType(int type, const kv_CoreControl& child) {
  kv_CoreControl* above = child.Parent();
  while (above && above->GetType() != type) above = above->Parent();
  return above;
}

kv_Matrix3D CalcWorldMatrix(const kv_CoreControl& control) {
  kv_Matrix3D world;
  for (const kv_CoreControl* above = &control; above; above = above->Parent()) world.append(above->LocalMatrix());
  return world;
}

kv_Matrix3D middleOf(const kv_CoreControl& control) {
  return kv_Matrix3D::translation(control.width() / 2.0, control.height() / 2.0);
}

bool IsInTargetControl(kv_Point point, const kv_CoreControl& control) {
  const auto corner = control.LocalToGlobal(control.localpos());
  return corner && point.x >= corner->x && point.x <= corner->x + control.width() && point.y >= corner->y &&
         point.y <= corner->y + control.height();
}

void SetFocusCoreControl(bool focus, kv_CoreControl* control) {
  if (!control) return;
  control->setVisible(focus);
  control->SetInputEnable(focus);
  focus ? control->OnFocusIn() : control->OnFocusOut();
}

void SetDimmed(kv_CoreControl* control, bool isDimmed) {
  constexpr double LIGHT = 0.3;
  if (control) control->setLocalColor(isDimmed ? kv_ColorMatrix::tint(LIGHT, LIGHT, LIGHT, 1) : kv_ColorMatrix());
}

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

kv_CoreControl* GetComponentByID(kv_CoreControl& control, std::uint32_t id) {
  if (control.GetID() == id) return &control;
  for (const auto& child : control.Children())
    if (kv_CoreControl* found = GetComponentByID(*child, id)) return found;
  return nullptr;
}

}  // namespace qd_UIHelper

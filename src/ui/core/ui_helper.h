#pragma once

#include <cstdint>
#include <string_view>

#include "base/maths/geometry.h"
#include "base/maths/matrix3d.h"
#include "ui/core/ui_value.h"

class kv_IRenderer;
class kv_TextureProxy;

// What all controls share: searches through a tree, and properties by name over a whole subtree. What needs to know
// screens or kinds of controls is in ui/screens/screen_helper.h.
namespace qd_UIHelper {

inline constexpr std::uint32_t ID_NIL = 0, ID_INVALID = 0xFFFFFFFF;  // of controls

kv_CoreControl* SearchParentWithType(int type, const kv_CoreControl& child);  // the nearest ancestor, or null

kv_Matrix3D CalcWorldMatrix(const kv_CoreControl& control);  // from its own space to the view
kv_Matrix3D middleOf(const kv_CoreControl& control);         // in its own space, as effects are placed
// A point of the view, edges included. The control's own scale and pivot do not count; false without a parent.
bool IsInTargetControl(kv_Point point, const kv_CoreControl& control);

// Shown, taking input and focused, or none of these. Nothing for none.
void SetFocusCoreControl(bool focus, kv_CoreControl* control);

// At 30 % of its light, with all in it, until that is switched off again: a panel that does not count now.
void SetDimmed(kv_CoreControl* control, bool isDimmed);

// A window of the texture, scaled and then moved. A negative scale mirrors it where it is.
void RenderUtil(kv_IRenderer& renderer, kv_TextureProxy& texture, double u0, double v0, double u1, double v1, int x,
                int y, double xScale, double yScale);

// Depth first, the control itself first.
kv_UIValue GetComponetPropertyValue(kv_CoreControl& control, std::string_view name);
void SetComponentPropertyAll(kv_CoreControl& control, std::string_view name, const kv_UIValue& value);
kv_CoreControl* GetComponentByID(kv_CoreControl& control, std::uint32_t id);

}  // namespace qd_UIHelper

#pragma once

#include <string_view>

#include "ui/core/ui_value.h"

class kv_IRenderer;
class kv_TextureProxy;

// What controls and screens share: searches through a tree, and properties by name over a whole subtree.
namespace qd_UIHelper {

// A window of the texture, scaled and then moved. A negative scale mirrors it where it is.
void RenderUtil(kv_IRenderer& renderer, kv_TextureProxy& texture, double u0, double v0, double u1, double v1, int x,
                int y, double xScale, double yScale);

// Depth first, the control itself first.
kv_UIValue GetComponetPropertyValue(kv_CoreControl& control, std::string_view name);
void SetComponentPropertyAll(kv_CoreControl& control, std::string_view name, const kv_UIValue& value);

}  // namespace qd_UIHelper

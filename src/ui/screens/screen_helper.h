#pragma once

#include <cstdint>
#include <string_view>

#include "objects/call.h"

class kv_CoreControl;
class kv_CoreLayerUI;

// The rest of ui/core/ui_helper.h: what knows screens, or a kind of control.
namespace qd_UIHelper {

// Now if the screen is initialised, else once when it is. Nothing for none.
void TryDispatchEvent_Safety(kv_CoreLayerUI* screen, kv_Call<> call);

kv_CoreLayerUI* SearchLayerComponentWith(const kv_CoreControl* control);  // the nearest above it; a list's row is one
void SetFocusCoreLayerUI(bool focus, kv_CoreLayerUI* screen);             // as SetFocusCoreControl

// Depth first, the control itself first.
void SetComponentPanelColorAll(kv_CoreControl& control, std::uint32_t color);
void SetTextAll(kv_CoreControl& control, std::string_view text);  // of a simple button, or else of every label

}  // namespace qd_UIHelper

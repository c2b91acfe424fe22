/*
 * Reaches screens and particular kinds of control through the control tree, climbing parents to
 * find a layer and descending through children to set colours or texts. The kind is found by a
 * cast, so controls of other kinds are passed through unchanged.
 */
#include "ui/screens/screen_helper.h"

#include "ui/controls/color_panel.h"
#include "ui/controls/simple_button.h"
#include "ui/core/ui_helper.h"
#include "ui/screens/layer_ui.h"
#include "ui/text/text_label.h"

namespace qd_UIHelper {

void TryDispatchEvent_Safety(kv_CoreLayerUI* screen, kv_Call<> call) {
  if (screen) screen->whenInitialized(std::move(call));
}

kv_CoreLayerUI* SearchLayerComponentWith(const kv_CoreControl* control) {
  // Starts at the parent, so a layer never finds itself, only one around it. A null control gives
  // null.
  for (kv_CoreControl* above = control ? control->Parent() : nullptr; above; above = above->Parent())
    if (auto* layer = dynamic_cast<kv_CoreLayerUI*>(above)) return layer;
  return nullptr;
}

void SetFocusCoreLayerUI(bool focus, kv_CoreLayerUI* screen) { SetFocusCoreControl(focus, screen); }

void SetComponentPanelColorAll(kv_CoreControl& control, std::uint32_t color) {
  if (auto* panel = dynamic_cast<kv_ColorPanel*>(&control)) panel->fillColor = color;
  for (const auto& child : control.Children()) SetComponentPanelColorAll(*child, color);
}

void SetTextAll(kv_CoreControl& control, std::string_view text) {
  // Stops at a button, whose inner labels are its own affair; below a plain label the walk goes
  // on.
  if (auto* button = dynamic_cast<kv_SimpleButton*>(&control)) return button->setLabelText(text);
  if (auto* label = dynamic_cast<kv_TextLabel*>(&control)) label->setText(text);
  for (const auto& child : control.Children()) SetTextAll(*child, text);
}

}  // namespace qd_UIHelper

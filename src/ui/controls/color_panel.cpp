/*
 * Draws the panel's rectangle in its fill colour and offers that colour as a property and a
 * document field.
 */
#include "ui/controls/color_panel.h"

#include "ui/core/property.h"
#include "ui/documents/ui_record.h"

const kv_PropertyTable& kv_ColorPanel::properties() const {
  static const kv_PropertyTable table(kv_CoreControl::properties(),
                                      {kv_Property::of<&kv_ColorPanel::fillColor>("fillColor")});
  return table;
}

void kv_ColorPanel::InRender(kv_IRenderer& renderer, const kv_IRenderableArgs* args) {
  // Filled before the base draws, or the rectangle would cover the children.
  renderer.FillRect(int(localPivot().x), int(localPivot().y), width(), height(), fillColor, true);
  kv_CoreControl::InRender(renderer, args);
}

void kv_ColorPanel::describeBody(kv_UIRecord& record) {
  kv_CoreControl::describeBody(record);
  record.field("fill_color", fillColor);
}

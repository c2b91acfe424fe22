/*
 * Writes one stat into a comparison row, finding the controls by their place among the row's
 * children. showStatValue() sets the value, and showStatChange() sets the text, colour and arrow
 * of the change.
 */
#include "game/items/costumes/stat_row.h"

#include "base/maths/numbers.h"
#include "game/fillers/items/item_ui_helper.h"
#include "game/scenes/panel.h"
#include "ui/controls/image_material.h"
#include "ui/text/text_label.h"

using qd_UIDataSettingHelper::childAt;

namespace {

enum Place : std::size_t { IDX_TEXT_STAT = 2, IDX_IMAGE_UP, IDX_IMAGE_DOWN, IDX_TEXT_BONUS };
constexpr double CHARACTER_WIDTH = 12.5, GAP = 5;

}  // namespace

void showStatValue(const kv_CoreControl* row, std::string_view value) {
  qd_UIDataSettingHelper::writeChild(row, IDX_TEXT_STAT, value);
}

void showStatChange(const kv_CoreControl* row, double change, std::string_view text) {
  auto* const label = childAt<kv_TextLabel>(row, IDX_TEXT_BONUS);
  auto* const up = childAt<kv_ImageMaterial>(row, IDX_IMAGE_UP);
  auto* const down = childAt<kv_ImageMaterial>(row, IDX_IMAGE_DOWN);
  // All three are needed, so a row that lacks one is left untouched.
  if (!label || !up || !down) return;
  label->setText(text);
  if (change != 0) takeFormatColor(*label, change > 0 ? MET_FORMAT : UNMET_FORMAT);
  up->setVisible(change > 0);
  down->setVisible(change < 0);
  // The width is estimated from the number of bytes, not measured.
  const double textWidth = CHARACTER_WIDTH * double(text.size());
  // With a label at 100 that is 80 wide, four characters (50) and an arrow 10 wide, x is 180 - 50
  // - 5 - 10 = 115.
  const int x = kv_ToInt(label->local_x() + label->width() - textWidth - GAP - up->width());
  up->setLocal_x(x);
  down->setLocal_x(x);
}

/*
 * Finds the controls of one panel copy by their composed names and fills in texts and icons, and
 * rounds numbers for display.
 */
#include "game/fillers/panel.h"

#include "base/numbers.h"
#include "ui/controls/icon.h"
#include "ui/text/text_label.h"

namespace qd_UIDataSettingHelper {

// With prefix "a_" and postfix "_2", "label_name" becomes "a_label_name_2".
std::string Panel::id(std::string_view base) const { return std::string(m_prefix).append(base).append(m_postfix); }

void Panel::text(std::string_view base, std::string_view text) const {
  if (auto* label = find<kv_TextLabel>(base)) label->setText(text);
}

void Panel::icon(std::string_view base, IconType category, int index) const {
  kv_Icon* icon = find<kv_Icon>(base);
  if (!icon) return;
  icon->SetCategory(category);
  icon->index = index;
}

// 12.349 is cut to 12.34 as a float and to 12 otherwise. Floor goes towards minus infinity, so
// -1.5 becomes -2.
std::string ConvertBaseValueToString(double value, bool isFloat) {
  return kv_NumberText(isFloat ? std::floor(value * 100) / 100 : std::floor(value));
}

}  // namespace qd_UIDataSettingHelper

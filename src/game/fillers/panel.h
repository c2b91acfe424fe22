#pragma once

#include <string>
#include <string_view>

#include "ui/screens/layer_ui.h"

namespace qd_UIDataSettingHelper {

// One copy of a panel in a layout: its controls are called prefix + id + postfix. A control that is missing, or of
// another type, is skipped in silence.
class Panel {
 public:
  Panel(kv_CoreLayerUI* layout, std::string prefix = {}, std::string postfix = {})
      : m_layout(layout), m_prefix(std::move(prefix)), m_postfix(std::move(postfix)) {}

  std::string id(std::string_view base) const;  // as the layout has it
  template <class T>
  T* find(std::string_view base) const {
    return m_layout ? m_layout->FindCustomId<T>(id(base)) : nullptr;
  }
  void text(std::string_view base, std::string_view text) const;
  void icon(std::string_view base, IconType category, int index) const;
  Panel bare() const { return m_layout; }  // for the ids that take no prefix or postfix

 private:
  kv_CoreLayerUI* m_layout;
  std::string m_prefix, m_postfix;
};

// Shows it and lets it take input, or neither. Nothing for none.
inline void SetEnableUI(kv_CoreControl* control, bool enable) {
  if (!control) return;
  control->setVisible(enable);
  control->SetInputEnable(enable);
}

std::string ConvertBaseValueToString(double value, bool isFloat = false);  // rounded down, to two decimals or none

}  // namespace qd_UIDataSettingHelper

#pragma once

#include <cstdint>
#include <string>
#include <string_view>

#include "data/enums/screen_types.h"
#include "ui/screens/layer_ui.h"

// What all fillers stand on. A filler writes somebody's data into whatever controls of its ids a layout has, reports
// nothing, and keeps nothing; call it again to refresh.
//   SetPlayerInfo(this);
//   SetFellowInfo({this, "fellow_", "_0"}, fellow);  // "fellow_label_name_0", …
namespace qd_UIDataSettingHelper {

inline std::string MakeCustomID(std::string_view base, std::string_view prefix = {}, std::string_view postfix = {}) {
  return std::string(prefix).append(base).append(postfix);
}

// One copy of a panel in a layout: its controls are called prefix + id + postfix. A control that is missing, or of
// another type, is skipped in silence, and so is everything without a layout.
class Panel {
 public:
  Panel(kv_CoreLayerUI* layout, std::string prefix = {}, std::string postfix = {})
      : m_layout(layout), m_prefix(std::move(prefix)), m_postfix(std::move(postfix)) {}

  std::string id(std::string_view base) const { return MakeCustomID(base, m_prefix, m_postfix); }
  template <class T = kv_CoreControl>
  T* find(std::string_view base) const {
    return dynamic_cast<T*>(control(base));
  }

  Panel bare() const { return m_layout; }  // for the ids that take no prefix or postfix
  Panel withPostfix(std::string_view more) const { return {m_layout, m_prefix, m_postfix + std::string(more)}; }
  Panel skin(std::string_view base) const;  // the content of a kv_Skinable, whose ids are bare
  Panel on(const Panel& other) const { return {other.m_layout, m_prefix, m_postfix}; }

  void text(std::string_view base, std::string_view text) const;
  void text(std::string_view base, std::string_view text, bool isShown) const;
  void foreignText(std::string_view base, std::string_view text) const;  // what a person wrote: no character is a mark
  void icon(std::string_view base, IconType category, int index) const;
  void picture(std::string_view base, std::string_view path) const;  // of a kv_ImageLoadable

  template <class T = kv_CoreControl>
  void show(std::string_view base, bool isShown) const {
    if (T* found = find<T>(base)) found->setVisible(isShown);
  }
  void enable(std::string_view base, bool isEnabled) const;  // SetEnableUI

  // Images that fill with a ratio from 0 to 1. Of two halves, which need each other, the right one fills from its end
  // once the left one is full.
  void bar(std::string_view base, double ratio) const;
  void halves(std::string_view left, std::string_view right, double ratio) const;
  // A group of star images: rarities 1 to 5 centre so many of the first five, and 6 the sixth alone.
  void stars(std::string_view base, int rarity) const;

 private:
  kv_CoreControl* control(std::string_view base) const;

  kv_CoreLayerUI* m_layout;
  std::string m_prefix, m_postfix;
};

// Shows it and lets it take input, or neither. Nothing for none.
inline void SetEnableUI(kv_CoreControl* control, bool enable) {
  if (!control) return;
  control->setVisible(enable);
  control->SetInputEnable(enable);
}

// --- Controls without an id, which code knows by their place in their parent ---

// Null when that place is empty, or holds another type.
template <class T>
T* childAt(const kv_CoreControl* parent, std::size_t place) {
  return parent && place < parent->Children().size() ? dynamic_cast<T*>(parent->Children()[place].get()) : nullptr;
}
void writeChild(const kv_CoreControl* parent, std::size_t place, std::string_view text);

// --- Texts. Values are cut, never rounded; what is no finite number reads 0. ---

const std::string& localText(std::int64_t tid);
std::string ConvertBaseValueToString(double value, bool isFloat = false);  // 12, or with two decimals 12.5
std::string GetNumberStringByComma(int number);                            // 1,234,567
std::string GetReinforceValue(int count);                                  // +3; a text of its own below 1
std::string levelText(int level);                                          // Lv.7
std::string maxMark(bool isAtLimit);                                       // " MAX", or nothing
std::string percentText(double ratio);                                     // 42%
std::string outOf(std::string_view value, std::string_view maximum);       // 3/10
std::string outOf(double value, double maximum);

}  // namespace qd_UIDataSettingHelper

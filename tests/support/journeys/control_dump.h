#pragma once

#include <fmt/format.h>

#include "game/fillers/items/item_icon.h"
#include "ui/controls/bitmap_button.h"
#include "ui/controls/image_loadable.h"
#include "ui/text/text_label.h"

// What a control and those below it show, as one text that a test can compare whole: the texts, icons and pictures of
// all that are visible, in their order, each with a "|" after it; of a button, its present look. A label in the colour
// of its second or third format ends in "(met)" or "(unmet)".

inline std::string dumpOf(const kv_TextLabel& label) {
  const auto& formats = label.textGraphic().Formats();
  const auto hasColorOf = [&](std::size_t n) {
    return n < formats.size() && label.DefaultFormat().color == formats[n].color;
  };
  return label.text() + (hasColorOf(0) ? "" : hasColorOf(1) ? "(met)" : hasColorOf(2) ? "(unmet)" : "(coloured)");
}

inline std::string dumpOf(const kv_ItemIcon& icon) {
  std::string text = fmt::format("{} {}", icon.category(), icon.index());
  const std::pair<const char*, int> numbers[] = {{"grade", icon.grade},      {"x", icon.stack},
                                                 {"element", icon.element},  {"level", icon.level},
                                                 {"plus", icon.class_level}, {"kind", icon.fellowSpecificType}};
  for (const auto& [name, number] : numbers)
    if (number != 0) text += fmt::format(" {}{}", name, number);
  if (icon.upgradeString) text += " upgradable";
  if (icon.setcostumeString) text += " set";
  return icon.LocalColor() == kv_ColorMatrix::IDENTITY ? text : text + " tinted";
}

inline std::string dump(const kv_CoreControl& control) {
  if (!control.visible()) return "";
  if (const auto* label = dynamic_cast<const kv_TextLabel*>(&control)) return dumpOf(*label) + '|';
  if (const auto* item = dynamic_cast<const kv_ItemIcon*>(&control)) return dumpOf(*item) + '|';
  if (const auto* icon = dynamic_cast<const kv_Icon*>(&control))  // forge numbers a layout's own icons from 1000
    return icon->index < 1000 ? fmt::format("{} {}|", icon->category(), icon->index) : "icon|";
  if (const auto* picture = dynamic_cast<const kv_ImageLoadable*>(&control))
    return picture->image().substr(picture->image().find_last_of("/_") + 1) + '|';
  std::string text;
  if (const auto* button = dynamic_cast<const kv_BitmapButton*>(&control))
    return button->shownGroup() ? dump(*button->shownGroup()) : "";
  for (const auto& child : control.Children()) text += dump(*child);
  return text;
}

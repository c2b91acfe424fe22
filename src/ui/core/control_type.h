#pragma once

#include <string_view>

#include "data/enums/enumeration.h"

KV_ENUM(kv_ControlTypeWords, NONE, LAYER, GROUP, COLORPANEL, SLICE9PANEL, IMAGE, IMAGELOADABLE, BUTTON, LABEL,
        TEXT_INPUT, SCROLLBAR, SCROLLARROW, ICON, ITEMRENDERER, SCROLLER, LIST, LISTSELECTION, SKINABLE, TEXTUREMASK,
        UI_ENTITY, ITEM_ICON, SIMPLE_BUTTON, TAB_NAVIGATOR, TAB_CONTENT, SLIDEBAR, SLIDER);

// The kinds of controls. XML documents hold the names and binary ones the numbers, so a new one goes to the end.
struct kv_EControlType : kv_ControlTypeWords {
  static std::string_view toString(int type) { return names().name(type); }
  static int toUint(std::string_view name) { return names().value(name); }  // -1 for a name that there is not
};

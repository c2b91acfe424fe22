#pragma once

#include "data/enums/screen_types.h"
#include "ui/screens/layer_ui.h"

// A screen that is opened by its id. Each feature has one table of them, which app/features.cpp names:
//   constexpr ScreenDef SCREENS[] = {
//       {UIFileCID::StoreBuy, "media/ui/bin/vuv_store_buy.ui.xml", UILayerGroup::NORMAL, makeScreen<StoreBuy_UI>},
//   };
//   std::span<const ScreenDef> itemScreens() { return SCREENS; }
struct ScreenDef {
  int id;
  std::string_view path;  // "None" for one that its class builds
  UILayerGroup group;
  kv_ScreenClass screenClass = nullptr;  // null: the plain layer
};

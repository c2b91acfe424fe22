#pragma once

#include "game/menu/navi_handler.h"
#include "ui/screens/back_key.h"
#include "ui/screens/layer_ui.h"

// The back key of the full-screen features: to the root of the town, and never to the world map.
//   SetBackKey(kv_BackKey_BackHome::INST());
namespace kv_BackKey_BackHome {

inline kv_BackKey INST() {
  return kv_BackKey(kv_ReturnCodeType::E_FAILED_BREAK, [] { NaviHandler::INSTANCE().OnUI_Root(false); });
}

}  // namespace kv_BackKey_BackHome

// For what opens over the root: a town shows its bar and its HUD again.
inline void closeToRoot(kv_CoreLayerUI& screen) {
  screen.close();
  NaviHandler::INSTANCE().OnUI_Root();
}

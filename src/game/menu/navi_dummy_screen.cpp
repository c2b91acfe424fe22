/*
 * Finds the control a guide points at: the name gives a node key, the node gives its button's
 * screen, and a miss gives null.
 */
#include "game/menu/navi_dummy_screen.h"

#include "data/records/content_id.h"
#include "game/menu/navi_button.h"
#include "game/menu/navi_manager.h"

kv_CoreControl* NaviDummy_UI::InformationUISearcher(std::string_view param) const {
  auto* const button = dynamic_cast<NaviButton*>(NaviManager::INSTANCE().GetNode(NaviNodeCID::names().value(param)));
  const kv_CoreLayerUI* const screen = button ? button->ControlUI() : nullptr;
  return screen ? screen->FindCustomId("btn_navi") : nullptr;
}

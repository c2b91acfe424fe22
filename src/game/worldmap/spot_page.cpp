/*
 * Turns the navigation's world map mission flag off when the page becomes active, and on again
 * when the player leaves by leave().
 */
#include "game/worldmap/spot_page.h"

#include "game/fillers/items/item_detail_view_helper.h"
#include "game/menu/navi_handler.h"

SpotPage_UI::SpotPage_UI() {
  // Goes through leave(), because that sets the flag again before it closes the page.
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { leave(); }}));
}

void SpotPage_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  modeless = false;
  ItemDetailViewHelper::Hide();
}

void SpotPage_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  NaviHandler::INSTANCE().setWorldMapMission(false);
}

void SpotPage_UI::DeActivatingCall() {
  ItemDetailViewHelper::Hide();
  kv_CoreLayerUI::DeActivatingCall();
}

void SpotPage_UI::leave() {
  NaviHandler::INSTANCE().setWorldMapMission(true);
  close();
}

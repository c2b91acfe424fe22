/*
 * Lists the screens that belong to a place, tying each id to its document, its layer group and the
 * function that makes it.
 */
#include "game/places/place_screens.h"

#include "data/enums/screen_ids.h"
#include "game/menu/navi_dummy_screen.h"
#include "game/places/minimap/map_screen.h"
#include "game/places/minimap/minimap_screen.h"
#include "game/scenes/ticker/system_message_screen.h"

// A new screen needs a row here.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::SystemMessage, "media/UI/bin/SystemMessageUI.ui.xml", UILayerGroup::TOP, makeScreen<SystemMsg_UI>},
    {UIFileCID::Navigation, "None", UILayerGroup::NORMAL, makeScreen<NaviDummy_UI>},
    {UIFileCID::Map, "media/UI/bin/mini_map_pop.ui.xml", UILayerGroup::TOP, makeScreen<Map_UI>},
    {UIFileCID::MiniMap, "media/UI/bin/mini_map_hud.ui.xml", UILayerGroup::NORMAL, makeScreen<MiniMap_UI>},
    {UIFileCID::MapTitle, "media/UI/bin/city_title_view.ui.xml", UILayerGroup::TOP, makeScreen<MapTitle_UI>},
};

// The span refers to the constant array, which lives as long as the program, so callers may keep
// it.
std::span<const ScreenDef> placeScreens() { return SCREENS; }

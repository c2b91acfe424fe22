/*
 * Lists the screens that lie over the scenes, such as system messages, town icons and maps, and
 * gives the list out as a span. Each row ties a screen id to its layout, its layer group and,
 * where it has one, the function that makes it.
 */
#include "game/session/scene_screens.h"

#include "data/enums/screen_ids.h"
#include "game/login/prepare_login_screen.h"
#include "game/menu/navi_dummy_screen.h"
#include "game/places/minimap/map_screen.h"
#include "game/places/minimap/minimap_screen.h"
#include "game/scenes/ticker/system_message_screen.h"
#include "game/social/town_icons.h"

// A row without a maker leaves that field at its default. Navigation names no layout file, only
// its class.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::SystemMessage, "media/UI/bin/SystemMessageUI.ui.xml", UILayerGroup::TOP, makeScreen<SystemMsg_UI>},
    {UIFileCID::NoticeIcon, "media/UI/bin/notice_icon.ui.xml", UILayerGroup::TOP, makeScreen<NoticeIcon_UI>},
    {UIFileCID::DunnetIcon, "media/UI/bin/dunnet_icon.ui.xml", UILayerGroup::TOP, makeScreen<DunnetIcon_UI>},
    {UIFileCID::ExpiredServices, "media/UI/bin/expired_services.ui.xml", UILayerGroup::TOP},
    {UIFileCID::PrepareLogin, "media/ui/bin/prepare_login.ui.xml", UILayerGroup::TOP, makeScreen<PrepareLogin_UI>},
    {UIFileCID::Navigation, "None", UILayerGroup::NORMAL, makeScreen<NaviDummy_UI>},
    {UIFileCID::Map, "media/UI/bin/mini_map_pop.ui.xml", UILayerGroup::TOP, makeScreen<Map_UI>},
    {UIFileCID::MiniMap, "media/UI/bin/mini_map_hud.ui.xml", UILayerGroup::NORMAL, makeScreen<MiniMap_UI>},
    {UIFileCID::MapTitle, "media/UI/bin/city_title_view.ui.xml", UILayerGroup::TOP, makeScreen<MapTitle_UI>},
};

// The array lives as long as the program, so the span stays valid.
std::span<const ScreenDef> sceneScreens() { return SCREENS; }

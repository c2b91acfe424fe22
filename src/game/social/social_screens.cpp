#include "game/social/social_screens.h"

#include "game/social/hub_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::DunnetMenu, "media/ui/bin/dunnet_menu.ui.xml", UILayerGroup::TOP, makeScreen<DunnetMenu_UI>},
};

std::span<const ScreenDef> socialScreens() { return SCREENS; }

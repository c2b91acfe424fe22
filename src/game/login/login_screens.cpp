/*
 * Hands out a span over a constant table of the login's screens, so what the caller receives stays
 * valid throughout.
 */
#include "game/login/login_screens.h"

#include "data/enums/screen_ids.h"
#include "game/login/prepare_login_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::PrepareLogin, "media/ui/bin/prepare_login.ui.xml", UILayerGroup::TOP, makeScreen<PrepareLogin_UI>},
    {UIFileCID::ExpiredServices, "media/UI/bin/expired_services.ui.xml", UILayerGroup::TOP},
};

std::span<const ScreenDef> loginScreens() { return SCREENS; }

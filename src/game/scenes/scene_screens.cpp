/*
 * Lends out a static table of screen ids, layout files and layers.
 */
#include "game/scenes/scene_screens.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::ExpiredServices, "media/UI/bin/expired_services.ui.xml", UILayerGroup::TOP},
};

std::span<const ScreenDef> sceneScreens() { return SCREENS; }

#include "game/worldmap/worldmap_screens.h"

#include "game/worldmap/worldmap_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::Worldmap, "None", UILayerGroup::NORMAL, makeScreen<Worldmap_UI>},
};

std::span<const ScreenDef> worldmapScreens() { return SCREENS; }

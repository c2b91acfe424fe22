#include "game/worldmap/worldmap_screens.h"

#include "game/worldmap/energy_gauge_screen.h"
#include "game/worldmap/worldmap_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::EnergyGauge, "media/UI/bin/EnergyGage.ui.xml", UILayerGroup::TOP, makeScreen<EnergyGage_UI>},
    {UIFileCID::Worldmap, "None", UILayerGroup::NORMAL, makeScreen<Worldmap_UI>},
};

std::span<const ScreenDef> worldmapScreens() { return SCREENS; }

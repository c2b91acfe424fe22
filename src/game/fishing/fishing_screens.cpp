#include "game/fishing/fishing_screens.h"

#include "game/fishing/fishing_main_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::FishingMain, "media/UI/bin/fishing_main.ui.xml", UILayerGroup::NORMAL, makeScreen<FishingMain_UI>},
};

std::span<const ScreenDef> fishingScreens() { return SCREENS; }

#include "game/growth/growth_screens.h"

#include "game/growth/dragon_tier_up_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::DragonTierUpSucessEffect, "media/UI/bin/dragontierupsucesseffect.ui.xml", UILayerGroup::TOP,
     makeScreen<DragonTierUpSucessEffect_UI>},
};

std::span<const ScreenDef> growthScreens() { return SCREENS; }

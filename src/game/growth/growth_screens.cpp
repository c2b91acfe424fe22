#include "game/growth/growth_screens.h"

#include "game/growth/dragon_tier_up_screen.h"
#include "game/growth/reinforce_cut_screens.h"
#include "game/growth/reinforce_pickers.h"
#include "game/growth/reinforce_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::Reinforce, "media/ui/bin/vuv_reinforce.ui.xml", UILayerGroup::NORMAL, makeScreen<Reinforce_UI>},
    {UIFileCID::Reinforce_Target, "media/ui/bin/vuv_reinforce_target.ui.xml", UILayerGroup::TOP,
     makeScreen<Reinforce_Target_UI>},
    {UIFileCID::Reinforce_Consume, "media/ui/bin/vuv_reinforce_consume.ui.xml", UILayerGroup::TOP,
     makeScreen<Reinforce_Consume_UI>},
    {UIFileCID::Reinforce_Cut, "media/ui/bin/vuv_reinforce_cut.ui.xml", UILayerGroup::TOP,
     makeScreen<Reinforce_Cut_UI>},
    {UIFileCID::Reinforce_Result, "media/ui/bin/vuv_reinforce_result.ui.xml", UILayerGroup::TOP,
     makeScreen<Reinforce_Result_UI>},
    {UIFileCID::DragonTierUpSucessEffect, "media/UI/bin/dragontierupsucesseffect.ui.xml", UILayerGroup::TOP,
     makeScreen<DragonTierUpSucessEffect_UI>},
};

std::span<const ScreenDef> growthScreens() { return SCREENS; }

/*
 * Ties the id of each growth screen to its layout file, its layer and the function that makes it,
 * and hands the whole table out as a span. Nothing is created here: a row holds the maker as
 * makeScreen of the screen's class, to be called by whoever reads the table. That is why the
 * headers of all these screens are included, since a class must be complete before one of it can
 * be made.
 */
#include "game/growth/growth_screens.h"

#include "game/growth/breakthrough/breakthrough_cut_screens.h"
#include "game/growth/breakthrough/breakthrough_popups.h"
#include "game/growth/breakthrough/breakthrough_screen.h"
#include "game/growth/combine/combine_cut_screens.h"
#include "game/growth/combine/combine_pickers.h"
#include "game/growth/combine/combine_screen.h"
#include "game/growth/dragon/dragon_farm_cut_screens.h"
#include "game/growth/dragon/dragon_farm_picker.h"
#include "game/growth/dragon/dragon_farm_screen.h"
#include "game/growth/dragon/dragon_tier_up_screen.h"
#include "game/growth/grind/grind_picker.h"
#include "game/growth/grind/grind_screen.h"
#include "game/growth/reinforce/reinforce_cut_screens.h"
#include "game/growth/reinforce/reinforce_pickers.h"
#include "game/growth/reinforce/reinforce_screen.h"

// A row reads id, layout, layer, maker. The five pages that the player works on (Reinforce,
// Breakthrough, Combine, DragonFarm, FellowGrind) are on NORMAL; their pickers, cut-ins, results
// and help are on TOP. The class in a row must fit the one that callers name with the id:
// Reinforce_UI, for example, opens UIFileCID::Reinforce_Cut as a Reinforce_Cut_UI and calls
// StartCut on it. A new screen needs its header above and a row here.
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
    {UIFileCID::Breakthrough, "media/UI/bin/vuv_breakthrough.ui.xml", UILayerGroup::NORMAL,
     makeScreen<Breakthrough_UI>},
    {UIFileCID::Breakthrough_Target, "media/UI/bin/vuv_breakthrough_target.ui.xml", UILayerGroup::TOP,
     makeScreen<Breakthrough_Target_UI>},
    {UIFileCID::Breakthrough_Cut, "media/UI/bin/vuv_breakthrough_cut.ui.xml", UILayerGroup::TOP,
     makeScreen<Breakthrough_Cut_UI>},
    {UIFileCID::Breakthrough_Result, "media/UI/bin/vuv_breakthrough_result.ui.xml", UILayerGroup::TOP,
     makeScreen<Breakthrough_Result_UI>},
    {UIFileCID::Breakthrough_Info, "media/UI/bin/vuv_breakthrough_info.ui.xml", UILayerGroup::TOP,
     makeScreen<Breakthrough_Info_UI>},
    {UIFileCID::Combine, "media/UI/bin/vuv_combine.ui.xml", UILayerGroup::NORMAL, makeScreen<Combine_UI>},
    {UIFileCID::Combine_Target, "media/UI/bin/vuv_combine_target.ui.xml", UILayerGroup::TOP,
     makeScreen<Combine_Target_UI>},
    {UIFileCID::Combine_Consume, "media/UI/bin/vuv_combine_consume.ui.xml", UILayerGroup::TOP,
     makeScreen<Combine_Consume_UI>},
    {UIFileCID::Combine_Cut, "media/UI/bin/vuv_combine_cut.ui.xml", UILayerGroup::TOP, makeScreen<Combine_Cut_UI>},
    {UIFileCID::Combine_Result, "media/UI/bin/vuv_combine_result.ui.xml", UILayerGroup::TOP,
     makeScreen<Combine_Result_UI>},
    {UIFileCID::DragonFarm, "media/UI/bin/vuv_dragon_farm.ui.xml", UILayerGroup::NORMAL, makeScreen<DragonFarm_UI>},
    {UIFileCID::DragonFarm_Consume, "media/UI/bin/vuv_dragon_farm_consume.ui.xml", UILayerGroup::TOP,
     makeScreen<DragonFarm_Consume_UI>},
    {UIFileCID::DragonFarm_Cut, "media/UI/bin/vuv_dragon_farm_cut.ui.xml", UILayerGroup::TOP,
     makeScreen<DragonFarm_Cut_UI>},
    {UIFileCID::DragonFarm_Result, "media/UI/bin/vuv_dragon_farm_result.ui.xml", UILayerGroup::TOP,
     makeScreen<DragonFarm_Result_UI>},
    {UIFileCID::DragonTierUpSucessEffect, "media/UI/bin/dragontierupsucesseffect.ui.xml", UILayerGroup::TOP,
     makeScreen<DragonTierUpSucessEffect_UI>},
    {UIFileCID::FellowGrind, "media/UI/bin/fb_fellowBlender.ui.xml", UILayerGroup::NORMAL, makeScreen<FellowGrind_UI>},
    {UIFileCID::FellowGrindSelect, "media/UI/bin/fb_fellowBlender_select.ui.xml", UILayerGroup::TOP,
     makeScreen<FellowGrind_Select_UI>},
    {UIFileCID::FellowGrindHelp, "media/UI/bin/fb_helpContainer.ui.xml", UILayerGroup::TOP,
     makeScreen<FellowGrind_Help>},
    {UIFileCID::FellowGrindComplete, "media/UI/bin/fb_fellowBlender_complete.ui.xml", UILayerGroup::TOP,
     makeScreen<FellowGrindComplete_UI>},
};

// The span owns nothing, but the table is a constant with static storage, so it stays valid as
// long as the program runs. Its length follows the table, and a new row needs no change here.
std::span<const ScreenDef> growthScreens() { return SCREENS; }

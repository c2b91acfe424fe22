/*
 * Lists the screens around the world map for whoever creates them: an id, a layout, a layer group
 * and a function that makes the screen.
 */
#include "game/worldmap/worldmap_screens.h"

#include "data/enums/screen_ids.h"
#include "game/worldmap/energy_gauge_screen.h"
#include "game/worldmap/fishing_confirm_screen.h"
#include "game/worldmap/mission_list_screen.h"
#include "game/worldmap/mission_start_screen.h"
#include "game/worldmap/reward_preview_screen.h"
#include "game/worldmap/worldmap_screen.h"

// The map has "None" for a layout, as it sets its size and makes its tiles and spots in code. The
// mission list shares its NORMAL group; the others are in TOP.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::EnergyGauge, "media/UI/bin/EnergyGage.ui.xml", UILayerGroup::TOP, makeScreen<EnergyGage_UI>},
    {UIFileCID::WorldmapMissionList, "media/UI/bin/world_mission_list.ui.xml", UILayerGroup::NORMAL,
     makeScreen<WorldMap_Mission_UI_2>},
    {UIFileCID::Worldmap, "None", UILayerGroup::NORMAL, makeScreen<Worldmap_UI>},
    {UIFileCID::WorldmapMissionStart, "media/UI/bin/world_mission_start.ui.xml", UILayerGroup::TOP,
     makeScreen<WorldMap_MissionStart_UI>},
    {UIFileCID::RewardPreview, "media/UI/bin/mission_reward_preview.ui.xml", UILayerGroup::TOP,
     makeScreen<MissionReward_PreviewUI>},
    {UIFileCID::FishingConfirm, "media/UI/bin/fishing_confirm.ui.xml", UILayerGroup::TOP,
     makeScreen<FishingConfirm_UI>},
};

// The array has static storage, so the span stays valid.
std::span<const ScreenDef> worldmapScreens() { return SCREENS; }

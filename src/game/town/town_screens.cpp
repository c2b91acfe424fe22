/*
 * Lists screens of the two towns as a constant table, each with its id, layout file, layer and
 * maker, and hands it out as a span.
 */
#include "game/town/town_screens.h"

#include "data/enums/screen_ids.h"
#include "game/town/editing/build_list_screen.h"
#include "game/town/editing/build_select_screen.h"
#include "game/town/editing/decoration_screens.h"
#include "game/town/level_up_screen.h"
#include "game/town/metropolis/user_info_screen.h"

// The building list and the decoration placement share one layout file but have different classes
// behind it. The level-up screen alone lies in the top layer.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::HometownBuildList, "media/ui/bin/build_list_new.ui.xml", UILayerGroup::NORMAL,
     makeScreen<Build_ListUI>},
    {UIFileCID::HometownDecoPlacement, "media/ui/bin/build_list_new.ui.xml", UILayerGroup::NORMAL,
     makeScreen<Deco_PlacementUI>},
    {UIFileCID::HometownBuildSelect, "media/ui/bin/build_select_new.ui.xml", UILayerGroup::NORMAL,
     makeScreen<Build_SelectUI>},
    {UIFileCID::DecoCounting, "media/ui/bin/deco_number.ui.xml", UILayerGroup::NORMAL, makeScreen<DecoCountUI>},
    {UIFileCID::HomeTownLevelUp, "media/UI/bin/home_lv_up.ui.xml", UILayerGroup::TOP, makeScreen<HomeTownLevelUpUI>},
    {UIFileCID::UserInfoMini, "media/ui/bin/user_mini_pop.ui.xml", UILayerGroup::NORMAL, makeScreen<UserInfoMini_UI>},
};

std::span<const ScreenDef> townScreens() { return SCREENS; }

/*
 * Gathers the screens of the party menus into one constant table, which partyScreens hands out as
 * a view. A row pairs a screen id with the document it is laid out in, its layer group and a
 * function that makes the screen. Nothing is built here: a screen comes into being when a caller
 * of the table runs its maker.
 */
#include "game/party/party_screens.h"

#include "data/enums/screen_ids.h"
#include "game/party/classes/class_change_cut_screens.h"
#include "game/party/classes/class_change_screen.h"
#include "game/party/fellow_info_screen.h"
#include "game/party/formation/formation_pickers.h"
#include "game/party/formation/formation_screen.h"
#include "game/party/partner_screen.h"
#include "game/party/player_info_screen.h"

// The main pages go into NORMAL; the formation input and change and the class change cut and
// result go into TOP.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::FellowInfo, "media/ui/bin/vuv_fellow_info.ui.xml", UILayerGroup::NORMAL, makeScreen<FellowInfo_UI>},
    {UIFileCID::FellowSwitching, "media/UI/bin/fl_swt_switching_main.ui.xml", UILayerGroup::NORMAL,
     makeScreen<FellowSwitch_Main_UI>},
    {UIFileCID::Formation, "media/ui/bin/vuv_formation.ui.xml", UILayerGroup::NORMAL, makeScreen<Formation_UI>},
    {UIFileCID::Formation_Input, "media/ui/bin/vuv_formation_input.ui.xml", UILayerGroup::TOP,
     makeScreen<Formation_Input_UI>},
    {UIFileCID::Formation_Change, "media/ui/bin/vuv_formation_change.ui.xml", UILayerGroup::TOP,
     makeScreen<Formation_Change_UI>},
    {UIFileCID::PlayerInfo, "media/ui/bin/vuv_player_info.ui.xml", UILayerGroup::NORMAL, makeScreen<PlayerInfo_UI>},
    {UIFileCID::ClassChange, "media/ui/bin/vuv_class_change.ui.xml", UILayerGroup::NORMAL, makeScreen<ClassChange_UI>},
    {UIFileCID::ClassChange_Cut, "media/ui/bin/vuv_class_change_cut.ui.xml", UILayerGroup::TOP,
     makeScreen<ClassChange_Cut_UI>},
    {UIFileCID::ClassChange_Result, "media/ui/bin/vuv_class_change_result.ui.xml", UILayerGroup::TOP,
     makeScreen<ClassChange_Result_UI>},
};

// The table has static storage, so the span stays valid after the return.
std::span<const ScreenDef> partyScreens() { return SCREENS; }

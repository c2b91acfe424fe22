/*
 * Ties the options screen's id to its layout file, its layer and the maker of Option_UI.
 */
#include "game/options/option_screens.h"

#include "data/enums/screen_ids.h"
#include "game/options/options_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::OptionSetting, "media/UI/bin/optionsetting.ui.xml", UILayerGroup::TOP, makeScreen<Option_UI>},
};

std::span<const ScreenDef> optionScreens() { return SCREENS; }

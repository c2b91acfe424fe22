#include "game/town/town_screens.h"

#include "game/town/channel_screen.h"
#include "game/town/editing/build_list_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::ChannelUI, "media/UI/bin/select_channel.ui.xml", UILayerGroup::TOP, makeScreen<Channel_UI>},
    {UIFileCID::HometownBuildList, "media/ui/bin/build_list_new.ui.xml", UILayerGroup::NORMAL,
     makeScreen<Build_ListUI>},
};

std::span<const ScreenDef> townScreens() { return SCREENS; }

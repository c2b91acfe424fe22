#include "game/town/town_screens.h"

#include "game/town/channel_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::ChannelUI, "media/UI/bin/select_channel.ui.xml", UILayerGroup::TOP, makeScreen<Channel_UI>},
};

std::span<const ScreenDef> townScreens() { return SCREENS; }

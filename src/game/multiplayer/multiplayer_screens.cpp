#include "game/multiplayer/multiplayer_screens.h"

#include "game/multiplayer/wait_room_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::MultiReady, "media/ui/bin/new_multi_ready.ui.xml", UILayerGroup::TOP, makeScreen<Multi_WaitRoom_UI>},
};

std::span<const ScreenDef> multiplayerScreens() { return SCREENS; }

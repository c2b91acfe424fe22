#include "game/social/social_screens.h"

#include "game/social/chat_screen.h"
#include "game/social/friends_screen.h"
#include "game/social/hub_screen.h"
#include "game/social/talk_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::DunnetMenu, "media/ui/bin/dunnet_menu.ui.xml", UILayerGroup::TOP, makeScreen<DunnetMenu_UI>},
    {UIFileCID::DunTomo, "media/ui/bin/duntomo_main.ui.xml", UILayerGroup::TOP, makeScreen<DunTomo_UI>},
    {UIFileCID::DunTalk, "media/ui/bin/duntalk.ui.xml", UILayerGroup::TOP, makeScreen<DunTalk_UI>},
    {UIFileCID::DunTalkChat, "media/ui/bin/duntalk_chat.ui.xml", UILayerGroup::TOP, makeScreen<DunTalkChat_UI>},
};

std::span<const ScreenDef> socialScreens() { return SCREENS; }

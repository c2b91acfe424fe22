#include "game/friends/friend_screens.h"

#include "game/friends/friend_skill_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::FriendSkill, "media/ui/bin/friend_skill_select.ui.xml", UILayerGroup::TOP, makeScreen<Friend_Skill_UI>},
};

std::span<const ScreenDef> friendScreens() { return SCREENS; }

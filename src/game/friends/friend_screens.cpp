#include "game/friends/friend_screens.h"

#include "game/friends/friend_skill_screen.h"
#include "game/friends/profile_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::FriendSkill, "media/ui/bin/friend_skill_select.ui.xml", UILayerGroup::TOP, makeScreen<Friend_Skill_UI>},
    {UIFileCID::UserInfo, "media/ui/bin/user_info_pop.ui.xml", UILayerGroup::TOP, makeScreen<UserInfo_UI>},
};

std::span<const ScreenDef> friendScreens() { return SCREENS; }

/*
 * Lists the screens about friends, each with its id, layout, layer and the function that makes it.
 */
#include "game/friends/friend_screens.h"

#include "data/enums/screen_ids.h"
#include "game/friends/friend_code_popup.h"
#include "game/friends/friend_screen.h"
#include "game/friends/friend_skill_screen.h"
#include "game/friends/profile_screen.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::FriendMain, "media/ui/bin/friend.ui.xml", UILayerGroup::TOP, makeScreen<Friend_UI>},
    {UIFileCID::FriendCodePopup, "media/ui/bin/popup/input_code_pop.ui.xml", UILayerGroup::TOP,
     makeScreen<FriendCodePopup_UI>},
    {UIFileCID::FriendSkill, "media/ui/bin/friend_skill_select.ui.xml", UILayerGroup::TOP, makeScreen<Friend_Skill_UI>},
    {UIFileCID::UserInfo, "media/ui/bin/user_info_pop.ui.xml", UILayerGroup::TOP, makeScreen<UserInfo_UI>},
};

// The span does not own the table. That has static storage, so the span stays valid for as long as
// the program runs.
std::span<const ScreenDef> friendScreens() { return SCREENS; }

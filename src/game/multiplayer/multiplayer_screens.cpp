/*
 * Lists the multiplayer screens in a constant table, whose rows tie a UIFileCID to a layout file,
 * a layer group and the makeScreen instance for its class. multiplayerScreens hands that table
 * out.
 */
#include "game/multiplayer/multiplayer_screens.h"

#include "data/enums/screen_ids.h"
#include "game/multiplayer/continue_vote_screen.h"
#include "game/multiplayer/invitation_screens.h"
#include "game/multiplayer/invite_friend_screen.h"
#include "game/multiplayer/match_brief_screen.h"
#include "game/multiplayer/match_list_screen.h"
#include "game/multiplayer/wait_room_screen.h"

// MultiMatch alone is in the NORMAL group; the screens that open around it are in TOP.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::MultiMatch, "media/ui/bin/new_multi_match.ui.xml", UILayerGroup::NORMAL, makeScreen<MultiMatch_UI>},
    {UIFileCID::MultiMissionBrief, "media/ui/bin/new_multi_description.ui.xml", UILayerGroup::TOP,
     makeScreen<MultiMissionBrief_UI>},
    {UIFileCID::MultiReady, "media/ui/bin/new_multi_ready.ui.xml", UILayerGroup::TOP, makeScreen<Multi_WaitRoom_UI>},
    {UIFileCID::MultiFriend, "media/ui/bin/multi_friend_list.ui.xml", UILayerGroup::TOP, makeScreen<InviteFriend_UI>},
    {UIFileCID::MultiInvite, "media/ui/bin/multi_invite_icon.ui.xml", UILayerGroup::TOP, makeScreen<Multi_Invite>},
    {UIFileCID::ResultContinue, "media/UI/bin/mission_reward_continue.ui.xml", UILayerGroup::TOP,
     makeScreen<MissionResultContinue>},
};

// The span copies nothing and stays valid because SCREENS has static storage duration.
std::span<const ScreenDef> multiplayerScreens() { return SCREENS; }

/*
 * Holds the table of the social screens, from which a caller gets for each id the layout, the
 * layer and the function that makes the screen.
 */
#include "game/social/social_screens.h"

#include "data/enums/screen_ids.h"
#include "game/social/chat_screen.h"
#include "game/social/friends_screen.h"
#include "game/social/hub_screen.h"
#include "game/social/net_cafe_popup.h"
#include "game/social/points_screen.h"
#include "game/social/ranking_screen.h"
#include "game/social/talk_screen.h"
#include "game/social/town_icons.h"
#include "game/social/trophy_screen.h"

// A new screen needs a row here and its header above, or users of this table won't find it. The id
// and the class in a row must belong together, since kv_AwakeScreen is given both, as the ranking
// rows do with DunRanking. The ranking's detail screen has no row because DunRanking_UI creates it
// directly.
constexpr ScreenDef SCREENS[] = {
    {UIFileCID::NoticeIcon, "media/UI/bin/notice_icon.ui.xml", UILayerGroup::TOP, makeScreen<NoticeIcon_UI>},
    {UIFileCID::DunnetIcon, "media/UI/bin/dunnet_icon.ui.xml", UILayerGroup::TOP, makeScreen<DunnetIcon_UI>},
    {UIFileCID::DunnetMenu, "media/ui/bin/dunnet_menu.ui.xml", UILayerGroup::TOP, makeScreen<DunnetMenu_UI>},
    {UIFileCID::DunTomo, "media/ui/bin/duntomo_main.ui.xml", UILayerGroup::TOP, makeScreen<DunTomo_UI>},
    {UIFileCID::DunTalk, "media/ui/bin/duntalk.ui.xml", UILayerGroup::TOP, makeScreen<DunTalk_UI>},
    {UIFileCID::DunTalkChat, "media/ui/bin/duntalk_chat.ui.xml", UILayerGroup::TOP, makeScreen<DunTalkChat_UI>},
    {UIFileCID::DunRanking, "media/ui/bin/dun_rank.ui.xml", UILayerGroup::TOP, makeScreen<DunRanking_UI>},
    {UIFileCID::DunTrophy, "media/ui/bin/dun_trophy.ui.xml", UILayerGroup::TOP, makeScreen<DunTrophy_UI>},
    {UIFileCID::DunPoint, "media/ui/bin/dun_point.ui.xml", UILayerGroup::TOP, makeScreen<DunPoint_UI>},
    {UIFileCID::DunPoint_Log, "media/ui/bin/log_get_point_pop.ui.xml", UILayerGroup::TOP, makeScreen<DunPoint_Log_UI>},
    {UIFileCID::DunPoint_Help, "media/ui/bin/desc_dunpoint_pop.ui.xml", UILayerGroup::TOP,
     makeScreen<DunPoint_Help_UI>},
    {UIFileCID::NetCafePop, "media/ui/bin/popup/netcafe_popup.ui.xml", UILayerGroup::TOP, makeScreen<NetCafePopup>},
};

// The table lives as long as the program, so the span stays valid and may be kept.
std::span<const ScreenDef> socialScreens() { return SCREENS; }

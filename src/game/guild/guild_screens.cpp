/*
 * Ties the guild screens to what is needed to build them. A row holds the id a screen is known by,
 * the path of its layout, the layer group it goes on, and the makeScreen function for its class.
 * The rows with a layout under popup/ go on the TOP layer, the others on NORMAL.
 */
#include "game/guild/guild_screens.h"

#include "data/enums/screen_ids.h"
#include "game/guild/guild_hall.h"
#include "game/guild/guild_invite_popups.h"
#include "game/guild/guild_menu_screen.h"
#include "game/guild/guild_rank_popups.h"

constexpr ScreenDef SCREENS[] = {
    {UIFileCID::GuildCreate, "media/UI/bin/guild_create.ui.xml", UILayerGroup::NORMAL, makeScreen<GuildCreate_UI>},
    {UIFileCID::GuildCreate_Complete, "media/UI/bin/popup/guild_make_popup.ui.xml", UILayerGroup::TOP,
     makeScreen<GuildCreate_Complete_UI>},
    {UIFileCID::GuildDestroy, "media/UI/bin/guild_destroy.ui.xml", UILayerGroup::NORMAL, makeScreen<GuildDestroy_UI>},
    {UIFileCID::GuildMenu, "media/UI/bin/guild_menu.ui.xml", UILayerGroup::NORMAL, makeScreen<GuildMenu_UI>},
    {UIFileCID::GuildMemberLevelManage, "media/UI/bin/popup/guild_power_transfer_popup.ui.xml", UILayerGroup::TOP,
     makeScreen<GuildMemberLevelManage_UI>},
    {UIFileCID::GuildMasterHandover, "media/UI/bin/popup/guild_master_transfer_popup.ui.xml", UILayerGroup::TOP,
     makeScreen<GuildMasterHandover_UI>},
    {UIFileCID::GuildInvite, "media/UI/bin/popup/guild_invite_popup.ui.xml", UILayerGroup::TOP,
     makeScreen<GuildInvite_UI>},
    {UIFileCID::GuildInviteConfirm, "media/UI/bin/popup/guild_invite_check_popup.ui.xml", UILayerGroup::TOP,
     makeScreen<GuildInviteConfirm_UI>},
    {UIFileCID::GuildInviteNotify, "media/UI/bin/popup/guild_invite_noti_popup.ui.xml", UILayerGroup::TOP,
     makeScreen<GuildInviteNotify_UI>},
};

// The span points into the constant table, which has static storage, so it stays valid after the
// call and nothing is copied.
std::span<const ScreenDef> guildScreens() { return SCREENS; }

/*
 * Fills a member's tile in the guild menu and carries out the taps on its buttons. setData() takes
 * a row from the list and picks the buttons by the open tab, the player's rank and the member. A
 * tap looks up the member again and hands it to a free function, which opens a chat, a profile or
 * the rank popup, or asks before it sends the request to kick.
 */
#include "game/guild/guild_member_tile.h"

#include "data/enums/screen_ids.h"
#include "files/local_storage.h"
#include "game/chat/chat_manager.h"
#include "game/fillers/characters/character_fillers.h"
#include "game/fillers/noti_archive.h"
#include "game/friends/profile_screen.h"
#include "game/guild/guild_member_row.h"
#include "game/guild/guild_menu_screen.h"
#include "game/guild/guild_rank_popups.h"
#include "player/social/guild_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_markup.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;

namespace {

constexpr std::uint32_t KICK_TID = 7120844, YES_TID = 7010887, CANCEL_TID = 7010758;

const kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }
bool isPlayer(const CGuildMember& member) { return member.m_GuildMemberId == guild().MemberID(); }

// The player's own profile opens at once. For anybody else only a request goes out from here, by
// name and not by member id.
void showProfile(const CGuildMember& member) {
  if (!isPlayer(member)) {
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_OTHER_USER_INFO_REQ{member.m_wstrUserName, true});
    return;
  }
  kv_UIMgr::INST->ckey_active<UserInfo_UI>(UIFileCID::UserInfo, kv_UIMgr::INST,
                                           [](UserInfo_UI& profile) { profile.SetMyUserData(); });
}

// By the time that the player answers, the tile may show somebody else.
void askToKick(const CGuildMember& member) {
  kv_DialogCloser::ask(
      kv_TextMarkup::plain(member.m_wstrUserName) + "\n" + localText(KICK_TID), localText(YES_TID),
      [id = member.m_GuildMemberId] { kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_KICK_GUILD_MEMBER_REQ{id}); },
      localText(CANCEL_TID));
}

// The lambda holds a copy of the member, so the popup gets the one that was tapped even if the row
// changes before it is set up.
void chooseRank(const CGuildMember& member) {
  kv_UIMgr::INST->ckey_active<GuildMemberLevelManage_UI>(
      UIFileCID::GuildMemberLevelManage, kv_UIMgr::INST,
      [member](GuildMemberLevelManage_UI& popup) { popup.setData(member); });
}

}  // namespace

// Null while the tile has no row, so callers have to check. The pointer leads into the row, which
// an update of the list may overwrite or remove; do not keep it beyond the call.
const CGuildMember* GuildMember_Tile::member() const {
  const auto* const row = dataAs<GuildMember_Data>();
  return row ? &row->DATA() : nullptr;
}

void GuildMember_Tile::InitializedCall() {
  MarkedTile::InitializedCall();
  // The member is read at the time of the tap and not when the button is bound, since the tile may
  // be given other rows later. A tap on a tile without a member does nothing.
  const auto onTap = [this](std::string_view button, auto act) {
    onClick(button, [this, act] {
      if (const CGuildMember* const shown = member()) act(*shown);
    });
  };
  onTap("btn_chat", [](const CGuildMember& shown) {
    Chatting_Mgr::INST().SetPrivateChattingMode(std::string(shown.m_wstrUserName));
  });
  onTap("btn_info", showProfile);
  onTap("btn_permission", chooseRank);
  onTap("btn_kick", askToKick);
}

void GuildMember_Tile::setData(kv_ListItem item) {
  // The base has to take the item first, because member() reads the row from there.
  MarkedTile::setData(std::move(item));
  const CGuildMember* const shown = member();
  qd_UIDataSettingHelper::SetEnableUI(this, shown);
  if (!shown) return;
  mark(selected);
  const qd_UIDataSettingHelper::Panel panel(this);
  SetGuildMemberInfo(panel, *shown);
  // With the guild menu closed there is no open tab to go by, and both groups stay as they are.
  if (const auto* const menu = kv_OpenScreen<GuildMenu_UI>(UIFileCID::GuildMenu)) {
    panel.enable("group_list_func", menu->CurrentMenu() == GuildMenu_UI::E_MENU_TYPE_LIST);
    panel.enable("group_manage_func", menu->CurrentMenu() == GuildMenu_UI::E_MENU_TYPE_MANAGE);
  }
  const bool isOther = !isPlayer(*shown);
  // A manager can open the managing tab, too, but these two buttons are the master's, and not on
  // the master's own tile.
  const bool isMaster = guild().MemberLevel() == GuildMemberLevelType::Master;
  Set_UIEnable("btn_chat", isOther && shown->m_bIsOnline);
  for (const char* button : {"btn_permission", "btn_kick"}) Set_UIEnable(button, isOther && isMaster);
  panel.show("img_new",
             qd_NotiArchive::GetNewNoti(kv_StorageType::E_STORAGE_TYPE_GUILD_MEMBER_NEW, int(shown->m_GuildMemberId)));
}

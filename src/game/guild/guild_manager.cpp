/*
 * Sends the guild requests and keeps track of the members whom the player has not seen yet. An
 * answer with the guild's information may lead to a request for the members, depending on a flag
 * that the last request has left. The ids of new members stand in a list in memory, while the noti
 * archive tells which ids have been seen before. Marking and unmarking change both, then refresh
 * the menu buttons and the open guild menu, which show the count.
 */
#include "game/guild/guild_manager.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/enums/screen_types.h"
#include "files/local_storage.h"
#include "game/fillers/noti_archive.h"
#include "game/fillers/sorting.h"
#include "game/guild/guild_member_row.h"
#include "game/guild/guild_receivers.h"
#include "game/login/login_load.h"
#include "game/menu/navi_manager.h"
#include "game/menu/navi_node_ids.h"
#include "game/scenes/panel.h"
#include "game/scenes/place.h"
#include "objects/client_state.h"
#include "player/social/guild_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/network_util.h"
#include "ui/popups/dialog_closer.h"
#include "ui/ui_mgr.h"

namespace qd_GuildManager {
namespace {

constexpr int MARKS = kv_StorageType::E_STORAGE_TYPE_GUILD_MEMBER_NEW;
constexpr std::uint32_t SENT_AWAY_TID = 7120846;

const kv_GuildModel& guild() { return kv_UserDB::GuildModel(); }

// SendGuildInfo() sets it anew and SendGuildMemberList() clears it, so one wish leads to one
// member request at most.
bool& isListWanted = kv_ClientState<bool>();  // after the next information
auto& markedMembers = kv_ClientState<std::vector<std::uint32_t>>();

// Drops the ids that have gone from the member list before it hands out the vector, so no count
// includes somebody who has left. What it returns is the stored vector itself, and a caller may
// empty it.
std::vector<std::uint32_t>& newMembers() {
  std::erase_if(markedMembers, [](std::uint32_t id) { return !guild().MemberList().contains(id); });
  return markedMembers;
}

// The name is compared as well, because the model's own member id can still be 0.
bool isPlayer(const CGuildMember& member) {
  return member.m_GuildMemberId == guild().MemberID() ||
         member.m_wstrUserName == kv_UserDB::UserStatusModel().UserName();
}

// A higher number stands further up in the sorted list. A rank without a case gets 0 and so comes
// after the regular members.
int weightOf(int rank) {
  switch (rank) {
    case GuildMemberLevelType::Master:
      return 3;
    case GuildMemberLevelType::Manager:
      return 2;
    case GuildMemberLevelType::Regular:
      return 1;
    default:
      return 0;
  }
}

// Elsewhere there is no menu, and asking for its buttons would make it.
void markButtons(bool hasNews) {
  if (GamePlace::here() != GamePlace::HOME_TOWN && GamePlace::here() != GamePlace::METROPOLIS) return;
  for (const int key :
       {NaviNodeId::HOME_GUILD, NaviNodeId::CITY_GUILD, NaviNodeId::WORLD_GUILD, NaviNodeId::GUILD_MENU})
    if (NaviNode* const node = NaviManager::INSTANCE().GetNode(key)) node->setAlarm(hasNews);
}

}  // namespace

bool IsJoinedGuild() { return guild().isMember(); }

bool isLeader() {
  const int rank = guild().MemberLevel();
  return rank == GuildMemberLevelType::Master || rank == GuildMemberLevelType::Manager;
}

void SendGuildInfo(bool isSendMemberList) {
  isListWanted = isSendMemberList;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_INFO_REQ{});
}

void SendGuildMemberList() {
  isListWanted = false;
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_GUILD_MEMBER_LIST_REQ{guild().MemberListRevision()});
}

// Nobody else asks for the members after a login, or for the player's rank in a new guild.
void OnRecvGuildInfo(const CPacket_GUILD_INFO_RES&) {
  // With the flag off, a known member id and no login under way, nothing follows. While the id is
  // still 0, the members are fetched although nobody wished for them.
  const bool lacksMembers = IsJoinedGuild() && (LoginLoad::isUnderWay() || guild().MemberID() == 0);
  if (isListWanted || lacksMembers) SendGuildMemberList();
}

// --- New members ---

void MarkNewMemberNoti() {
  for (const auto& [id, member] : guild().MemberList()) {
    // Seen means that the archive has an entry which is no longer new. Without an entry the member
    // is unknown and becomes new; an entry that is still new puts the id into the list again.
    const bool isSeen = qd_NotiArchive::HasNewNoti(MARKS, int(id)) && !qd_NotiArchive::GetNewNoti(MARKS, int(id));
    if (isPlayer(member) || isSeen) continue;
    // This runs again with later updates of the member list, so the id may be in here already.
    if (std::ranges::find(markedMembers, id) == markedMembers.end()) markedMembers.push_back(id);
    qd_NotiArchive::MarkNewNoti(MARKS, int(id));
  }
  UpdateNewMemberNoti();
}

void UnMarkNewMemberNoti() {
  // The exchange empties the stored list first and the loop runs over the old ids, so the count is
  // 0 by the time the buttons are refreshed.
  for (const std::uint32_t id : std::exchange(newMembers(), {})) qd_NotiArchive::UnMarkNewNoti(MARKS, int(id));
  UpdateNewMemberNoti();
}

std::uint32_t NewCount() { return std::uint32_t(newMembers().size()); }

void UpdateNewMemberNoti() {
  markButtons(NewCount() > 0);
  if (auto* const menu = kv_OpenScreen<GuildMenuReceiver>(UIFileCID::GuildMenu)) menu->OnUpdateNewMemberNoti();
}

// ---

void SortMemberList(std::vector<kv_Ref<GuildMember_Data>>& list) {
  using qd_UIDataSettingHelper::byKey;
  // Turns a key on a member into a key on a row. A later key decides only between rows that are
  // equal in the earlier ones: an offline manager, weight 2, still comes before an online regular
  // member, weight 1.
  const auto by = [](auto key) { return byKey([key](const auto& row) { return key(row->DATA()); }); };
  qd_UIDataSettingHelper::Sort(
      list, {by([](const CGuildMember& member) { return member.m_GuildMemberId == guild().MemberID(); }),
             by([](const CGuildMember& member) { return weightOf(member.m_sGuildMemberLevel); }),
             by([](const CGuildMember& member) { return member.m_bIsOnline; }),
             by([](const CGuildMember& member) { return member.m_sLevel; }),
             by([](const CGuildMember& member) { return member.m_nLastLoginTime; })});
}

void tell(std::uint32_t textTid, kv_Call<> then) {
  using qd_UIDataSettingHelper::localText;
  kv_DialogCloser::tell("", localText(textTid), localText(kv_ConstTIDs::CONFIRM_MAINTENANCE), std::move(then));
}

// The HUD comes back by late calls, too, and would lie over a dialog that was there before.
void tellExpulsion() {
  if (!guild().LeaveNotify()) return;
  // Cleared before the dialog is queued, so that a second call in the meantime does not queue
  // another one.
  kv_UserDB::GuildModel().ClearLeaveNotify();
  qd_EventHelper::DispatchEvent(0, [] { tell(SENT_AWAY_TID); });
}

}  // namespace qd_GuildManager

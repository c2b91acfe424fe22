/*
 * Applies the server's guild answers and notices to one guild record and announces them. Events
 * are delivered inside the dispatch, so each handler finishes its changes first and listeners read
 * the new state. Notices that others joined or left change no members here; the list changes
 * through the answers.
 */
#include "player/social/guild_model.h"

#include "base/lists/lookup.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/friend_messages.h"

using Event = kv_EventType_Guild;

void kv_GuildModel::OnRecvCreate(const CPacket_GUILD_MAKE_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  // Only the name is set here. isMember() also needs the two member counts, which OnRecvInfo
  // brings.
  m_guild.name = answer.m_wstrName;
  DispatchEventNow(Event::CREATE);
}

void kv_GuildModel::OnRecvDestroy(const CPacket_GUILD_BREAK_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  ClearAll();
  DispatchEventNow(Event::DESTROY);
}

void kv_GuildModel::OnRecvDropOut(const CPacket_GUILD_LEAVE_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  ClearAll();
  DispatchEventNow(Event::DROPOUT);
}

void kv_GuildModel::OnRecvInfo(const CPacket_GUILD_INFO_RES& answer) {
  // The player may have left the guild while the connection was down: its members are not those of the next one.
  const bool hasLeft = !m_guild.name.empty() && m_guild.name != answer.m_wstrGuildName;
  // Clearing also sets the list's revision back to 0. When the name is the same, members and
  // revision stay, so the next list can go on from them.
  if (answer.m_sErrorCode != 0 || hasLeft) ClearAll();
  if (answer.m_sErrorCode == 0) {
    m_guild.name = answer.m_wstrGuildName;
    m_guild.message = answer.m_wstrGuildMessage;
    m_guild.createdDate = answer.m_nCreatedDate;
    m_guild.memberCount = answer.m_sMemberCount;
    m_guild.memberCountMax = answer.m_sMaxMemberCount;
  }
  // Sent after an error too, so that listeners see the emptied guild.
  DispatchEventNow(Event::UPDATE_INFO);
}

void kv_GuildModel::OnRecvGuildMessage(const CPacket_GUILD_SET_MESSAGE_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  m_guild.message = answer.m_wstrMessage;
  DispatchEventNow(Event::UPDATE_INFO);
}

void kv_GuildModel::OnRecvMemberList(const CPacket_GUILD_MEMBER_LIST_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  m_guild.revision = answer.m_unmemberListRevision;
  for (const CGuildMember& member : answer.m_GuildMembersVec) {
    // A member who is already held is replaced under the same id, and members that the answer
    // doesn't mention stay.
    m_guild.members[member.m_GuildMemberId] = member;
    // The player's own entry is known by its name; an answer without it leaves the own id and
    // level as they were.
    if (member.m_wstrUserName != kv_UserDB::UserStatusModel().UserName()) continue;
    m_guild.ownId = member.m_GuildMemberId;
    m_guild.ownLevel = member.m_sGuildMemberLevel;
  }
  // Leavers go last, so an id in both lists ends up removed.
  for (const CUIDData& gone : answer.m_LeaveMembersVec) m_guild.members.erase(gone.m_uid);
  DispatchEventNow(Event::UPDATE_MEMBER_LIST);
}

void kv_GuildModel::OnRecvSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  // An unknown id changes no member, though the event still goes out.
  if (auto* member = kv_ValueAt(m_guild.members, answer.m_MemberId))
    member->m_sGuildMemberLevel = answer.m_sMemberLevel;
  DispatchEventNow(Event::UPDATE_MEMBER_LIST);
}

void kv_GuildModel::OnRecvKick(const CPacket_GUILD_KICK_GUILD_MEMBER_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  m_guild.members.erase(answer.m_MemberId);
  DispatchEventNow(Event::UPDATE_MEMBER_LIST);
}

void kv_GuildModel::OnRecvMemberInfo(const CPacket_OTHER_USER_INFO_RES& answer) {
  if (answer.m_sErrorCode != 0) return;
  for (auto& [id, member] : m_guild.members) {
    // The member is found by name, and the first match ends the search.
    if (member.m_wstrUserName != answer.m_OtherUserData.m_wstrOtherUserName) continue;
    kv_CopyProfile(member, answer.m_OtherUserData);
    member.m_bIsOnline = answer.m_OtherUserData.m_bIsOnline;
    break;
  }
  DispatchEventNow(Event::UPDATE_MEMBER_LIST);
}

void kv_GuildModel::OnRecvInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_RES& answer) {
  // A refusal or an error sends nothing. Joining stores nothing in the guild here.
  if (answer.m_sErrorCode == 0 && answer.m_bIsYes) DispatchEventNow(Event::JOIN);
}

void kv_GuildModel::OnRecvInviteNotify(const CPacket_GUILD_INVITE_NOTIFY& notice) {
  // A newer invitation replaces the one before.
  m_invitation = notice;
  DispatchEventNow(Event::NOTIFY_INVITE);
}

void kv_GuildModel::OnRecvJoinNotify(const CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY&) {
  DispatchEventNow(Event::NOTIFY_JOIN);
}

void kv_GuildModel::OnRecvLeaveNotify(const CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY&) {
  DispatchEventNow(Event::NOTIFY_LEAVE);
}

void kv_GuildModel::OnRecvKickNotify(const CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY& notice) {
  if (!notice.m_bisKick) return;
  // Kept outside the guild record, so it survives ClearAll and listeners of KICK can read it
  // through LeaveNotify().
  m_kick = notice;
  ClearAll();
  DispatchEventNow(Event::KICK);
}

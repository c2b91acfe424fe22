#pragma once

#include <map>
#include <optional>

#include "player/model_base.h"
#include "protocol/messages/guild_messages.h"

struct CPacket_OTHER_USER_INFO_RES;

// Delivered at once, when the change is complete.
struct kv_EventType_Guild {
  static inline const kv_EventType<> CREATE{"guildcreate"}, DESTROY{"guilddestroy"};
  static inline const kv_EventType<> DROPOUT{"guilddropout"}, JOIN{"guildjoin"}, KICK{"guildkick"};  // of the player
  static inline const kv_EventType<> UPDATE_INFO{"guildupdateinfo"}, UPDATE_MEMBER_LIST{"guildupdatememberlist"};
  static inline const kv_EventType<> NOTIFY_INVITE{"guildnotifyinvite"};
  static inline const kv_EventType<> NOTIFY_JOIN{"guildnotifyjoin"}, NOTIFY_LEAVE{"guildnotifyleave"};
};

// The player's guild and its members. An answer with an error code changes nothing, but that of OnRecvInfo means that
// there is no guild. What it gives by reference or pointer holds until it next changes.
class kv_GuildModel final : public kv_ReadyModel {
 public:
  using kv_ReadyModel::kv_ReadyModel;
  void ClearAll() override { m_guild = {}; }  // the two notices stay

  void OnRecvCreate(const CPacket_GUILD_MAKE_RES& answer);
  void OnRecvDestroy(const CPacket_GUILD_BREAK_RES& answer);
  void OnRecvDropOut(const CPacket_GUILD_LEAVE_RES& answer);
  void OnRecvInfo(const CPacket_GUILD_INFO_RES& answer);
  void OnRecvGuildMessage(const CPacket_GUILD_SET_MESSAGE_RES& answer);
  void OnRecvMemberList(const CPacket_GUILD_MEMBER_LIST_RES& answer);  // the changes since MemberListRevision()
  void OnRecvSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_RES& answer);
  void OnRecvKick(const CPacket_GUILD_KICK_GUILD_MEMBER_RES& answer);
  void OnRecvMemberInfo(const CPacket_OTHER_USER_INFO_RES& answer);
  void OnRecvInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_RES& answer);
  void OnRecvInviteNotify(const CPacket_GUILD_INVITE_NOTIFY& notice);
  void OnRecvJoinNotify(const CPacket_GUILD_JOIN_GUILD_MEMBER_NOTIFY& notice);
  void OnRecvLeaveNotify(const CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY& notice);
  void OnRecvKickNotify(const CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY& notice);  // nothing unless it is a kick

  const std::string& GuildName() const { return m_guild.name; }  // empty: no guild
  bool isMember() const { return !m_guild.name.empty() && m_guild.memberCount != 0 && m_guild.memberCountMax != 0; }
  const std::string& GuildMsg() const { return m_guild.message; }
  int CreatedDate() const { return m_guild.createdDate; }
  // As the guild's information says; they don't follow the list.
  int MemberCount() const { return m_guild.memberCount; }
  int MemberCountMax() const { return m_guild.memberCountMax; }
  // The player's own, from the last list that held the player.
  std::uint32_t MemberID() const { return m_guild.ownId; }
  int MemberLevel() const { return m_guild.ownLevel; }  // GuildMemberLevelType

  const std::map<std::uint32_t, CGuildMember>& MemberList() const { return m_guild.members; }
  std::uint32_t MemberListRevision() const { return m_guild.revision; }
  void SetMemberListRevision(std::uint32_t revision) { m_guild.revision = revision; }

  // The last invitation and the last kick, until they are cleared.
  const CPacket_GUILD_INVITE_NOTIFY* InviteNotify() const { return m_invitation ? &*m_invitation : nullptr; }
  const CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY* LeaveNotify() const { return m_kick ? &*m_kick : nullptr; }
  void ClearInviteNotify() { m_invitation.reset(); }
  void ClearLeaveNotify() { m_kick.reset(); }
  bool CheckInviteGuildName(std::string_view name) const {
    return m_invitation && m_invitation->m_wstrGuildName == name;
  }

 private:
  struct Guild {
    std::string name, message;
    int createdDate = 0, memberCount = 0, memberCountMax = 0;
    std::uint32_t ownId = 0;
    int ownLevel = 0;
    std::uint32_t revision = 0;
    std::map<std::uint32_t, CGuildMember> members;
  };

  Guild m_guild;
  std::optional<CPacket_GUILD_INVITE_NOTIFY> m_invitation;
  std::optional<CPacket_GUILD_LEAVE_GUILD_MEMBER_NOTIFY> m_kick;
};

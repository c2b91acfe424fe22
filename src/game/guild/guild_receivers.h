#pragma once

#include "protocol/messages/guild_messages.h"

// What the guild hooks tell the guild's screens, which derive from these. A screen hears of its requests and answers as
// long as it is awake, open or not, and after the guild model has taken the answer. It keeps a kv_RequestLock from
// OnSend to OnRecv, since no guild request has a lock of its own, and shows a refusal itself; once it is asleep, the
// hook does.

class GuildCreateReceiver {  // GuildCreate
 public:
  virtual void OnSendCheckName(const CPacket_GUILD_CHECK_NAME_REQ& request) = 0;
  virtual void OnRecvCheckName(const CPacket_GUILD_CHECK_NAME_RES& answer) = 0;
  virtual void OnSendCreate(const CPacket_GUILD_MAKE_REQ& request) = 0;
  virtual void OnRecvCreate(const CPacket_GUILD_MAKE_RES& answer) = 0;

 protected:
  ~GuildCreateReceiver() = default;
};

class GuildDestroyReceiver {  // GuildDestroy
 public:
  virtual void OnSendDestroy(const CPacket_GUILD_BREAK_REQ& request) = 0;
  virtual void OnRecvDestroy(const CPacket_GUILD_BREAK_RES& answer) = 0;

 protected:
  ~GuildDestroyReceiver() = default;
};

class GuildMenuReceiver {  // GuildMenu
 public:
  virtual void OnSendGuildMessage(const CPacket_GUILD_SET_MESSAGE_REQ& request) = 0;
  virtual void OnRecvGuildMessage(const CPacket_GUILD_SET_MESSAGE_RES& answer) = 0;
  virtual void OnSendDropOut(const CPacket_GUILD_LEAVE_REQ& request) = 0;
  virtual void OnRecvDropOut(const CPacket_GUILD_LEAVE_RES& answer) = 0;
  virtual void OnSendKick(const CPacket_GUILD_KICK_GUILD_MEMBER_REQ& request) = 0;
  virtual void OnRecvKick(const CPacket_GUILD_KICK_GUILD_MEMBER_RES& answer) = 0;
  virtual void OnUpdateNewMemberNoti() = 0;  // qd_GuildManager::NewCount() may have changed; only while it is open

 protected:
  ~GuildMenuReceiver() = default;
};

class GuildRankReceiver {  // GuildMemberLevelManage
 public:
  virtual void OnSendSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_REQ& request) = 0;
  virtual void OnRecvSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_RES& answer) = 0;

 protected:
  ~GuildRankReceiver() = default;
};

class GuildCandidateReceiver {  // GuildInvite and UserInfoMini: the one that was open when the name went out
 public:
  virtual void OnSendCheckInvite(const CPacket_GUILD_CHECK_INVITE_REQ& request) = 0;
  virtual void OnRecvCheckInvite(const CPacket_GUILD_CHECK_INVITE_RES& answer) = 0;

 protected:
  ~GuildCandidateReceiver() = default;
};

class GuildInviteReceiver {  // GuildInviteConfirm
 public:
  virtual void OnSendInvite(const CPacket_GUILD_INVITE_REQ& request) = 0;
  virtual void OnRecvInvite(const CPacket_GUILD_INVITE_RES& answer) = 0;

 protected:
  ~GuildInviteReceiver() = default;
};

class GuildInvitationReceiver {  // GuildInviteNotify
 public:
  virtual void OnSendInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_REQ& request) = 0;
  virtual void OnRecvInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_RES& answer) = 0;

 protected:
  ~GuildInvitationReceiver() = default;
};

#pragma once

#include "game/guild/guild_receivers.h"
#include "game/guild/name_field.h"
#include "protocol/records/profile_records.h"
#include "ui/screens/popup_ui.h"
#include "ui/screens/screen_part.h"

// Somebody who leads the guild writes whom to invite. It closes with the question, and its answer opens the next popup.
class GuildInvite_UI final : public Popup_UI, public GuildCandidateReceiver {
 public:
  void dispose() override;

  void OnSendCheckInvite(const CPacket_GUILD_CHECK_INVITE_REQ&) override { m_lock->begin(); }
  void OnRecvCheckInvite(const CPacket_GUILD_CHECK_INVITE_RES& answer) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;
  void confirm();

  const kv_Ref<NameField> m_name = kv_Make<NameField>();
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};

// Who that is, and whether to invite them.
class GuildInviteConfirm_UI final : public Popup_UI, public GuildInviteReceiver {
 public:
  static void openFor(const CPacket_GUILD_CHECK_INVITE_RES& answer);  // or tells why they can't be invited
  void setData(const CGuildInvitee& invitee);                         // also while it is open

  void OnSendInvite(const CPacket_GUILD_INVITE_REQ&) override { m_lock->begin(); }
  void OnRecvInvite(const CPacket_GUILD_INVITE_RES& answer) override;

 private:
  void InitializedCall() override;

  CGuildInvitee m_invitee;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};

// A guild has invited the player. However it closes, the invitation is over, unless a newer one has come meanwhile.
class GuildInviteNotify_UI final : public Popup_UI, public GuildInvitationReceiver {
 public:
  void OnSendInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_REQ&) override { m_lock->begin(); }
  void OnRecvInviteResponse(const CPacket_GUILD_INVITE_RESPONSE_RES& answer) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void DeActivedCall() override;
  void accept();

  std::string m_guildName;
  bool m_bResetInvite = true;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};

#pragma once

#include "game/guild/guild_receivers.h"
#include "protocol/records/profile_records.h"
#include "ui/screens/popup_ui.h"
#include "ui/screens/screen_part.h"

// The master gives a member another rank.
class GuildMemberLevelManage_UI final : public Popup_UI, public GuildRankReceiver {
 public:
  void setData(const CGuildMember& member);  // before it opens
  void SendSetMemberLevel();                 // the chosen rank, without a question

  void OnSendSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_REQ&) override { m_lock->begin(); }
  void OnRecvSetMemberLevel(const CPacket_GUILD_SET_MEMBER_LEVEL_RES& answer) override;

 private:
  void InitializedCall() override;
  void ActivedCall() override;
  void redraw() override;
  void choose(int rank);
  void confirm();

  CGuildMember m_member;
  int m_rank = 0;
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};

// Whoever makes another member the master has to tick that they know what this means. It lies over the other popup.
class GuildMasterHandover_UI final : public Popup_UI {
  void InitializedCall() override;
  void ActivedCall() override;
  void tick(bool isTicked);
  void confirm();
};

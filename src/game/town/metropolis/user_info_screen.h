#pragma once

#include "game/guild/guild_receivers.h"
#include "ui/screens/layer_ui.h"
#include "ui/screens/screen_part.h"

class Net_User;

// The popup about another user of the metropolis, with whatever the player can do about them. It shows them as they
// were when it opened; they may leave meanwhile.
class UserInfoMini_UI final : public kv_CoreLayerUI, public GuildCandidateReceiver {
 public:
  UserInfoMini_UI();
  void SetUser(const Net_User& user);

  void OnSendCheckInvite(const CPacket_GUILD_CHECK_INVITE_REQ&) override { m_lock->begin(); }
  void OnRecvCheckInvite(const CPacket_GUILD_CHECK_INVITE_RES& answer) override;

 private:
  void InitializedCall() override;

  std::string m_name;  // empty: nobody
  const kv_Ref<kv_RequestLock> m_lock = kv_Make<kv_RequestLock>(*this);
};

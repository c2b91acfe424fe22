#pragma once

#include "game/multiplayer/room_receivers.h"
#include "protocol/messages/room_messages.h"
#include "ui/screens/popup_ui.h"

using Invitation = CPacket_INVITE_GUEST_CONFIRM_REQ;

// Who invites the player, and to which mission. It belongs to the icon, and its answers close both.
class Multi_InviteInfo final : public Popup_UI {
 public:
  Multi_InviteInfo() : Popup_UI(LIGHT) {}
  void dispose() override;
  void SetInviteInfo(const Invitation& invitation);

 private:
  void InitializedCall() override;
  void ActivatingCall() override;

  void showMission();
  void showHost();
  void accept();

  Invitation m_invitation;
};

// Another player's invitation into a wait room, as a small icon. A new one takes the place of the last.
class Multi_Invite final : public kv_CoreLayerUI, public InvitationReceiver {
 public:
  Multi_Invite();
  void dispose() override;

  void SetInviteInfo(int mission, int difficulty, std::uint32_t waitingRoom, int hostServer,
                     const std::string& hostName, int partner) override;
  const Invitation& invitation() const { return m_invitation; }

  void onDeActiveSelf();
  void onDeActiveReady() override;

 private:
  void InitializedCall() override;

  Invitation m_invitation;
  kv_Ref<Multi_InviteInfo> m_detail;
};

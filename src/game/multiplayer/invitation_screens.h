#pragma once

#include <optional>

#include "protocol/messages/room_messages.h"
#include "ui/screens/popup_ui.h"

using Invitation = CPacket_INVITE_GUEST_CONFIRM_REQ;

// Who invites the player, and to which mission. It belongs to the icon, and its answers close both.
class Multi_InviteInfo final : public Popup_UI {
 public:
  Multi_InviteInfo() : Popup_UI(LIGHT) {}
  void SetInviteInfo(const Invitation& invitation);

 private:
  void InitializedCall() override;
  void ActivatingCall() override;
  void redraw() override;

  void showMission();
  void accept();

  Invitation m_invitation;
};

// Another player's invitation into a wait room, as a small icon. A new one takes the place of the last. However the
// icon closes, its host hears of it, who could invite nobody else meanwhile.
class Multi_Invite final : public kv_CoreLayerUI {
 public:
  Multi_Invite();
  void dispose() override;

  // As the invitation has them; the last is the host's partner, or 0.
  void SetInviteInfo(int mission, int difficulty, std::uint32_t waitingRoom, int hostServer,
                     const std::string& hostName, int partner);
  const std::optional<Invitation>& invitation() const { return m_invitation; }  // that waits for an answer
  void onAnswered(const Invitation& answered);                                  // closes, unless another has come since

  void onDeActiveSelf();
  void onDeActiveReady();  // closes the wait room that a guest has entered

 private:
  void InitializedCall() override;
  void declineUnanswered();

  std::optional<Invitation> m_invitation;
  kv_Ref<Multi_InviteInfo> m_detail;
};

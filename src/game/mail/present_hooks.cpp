/*
 * Passes the server's two kinds of answer about presents on to GiftBoxHelper. registerHooks() has
 * to run before either handler is called.
 */
#include "game/mail/present_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/mailbox_screen.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mail_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_PRESENT {
namespace {

void Recv_PresentInfo_RES(const CPacket_PRESENT_INFO_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  GiftBoxHelper::SetPresentInfo(answer);
}

void Recv_PresentAccept_RES(const CPacket_PRESENT_ACCEPT_RES& answer) {
  // A present that is taken already counts as accepted, so an error code other than 0 can still go
  // the way of a success.
  if (answer.m_sErrorCode == 0 || GiftBoxHelper::isTakenAlready(answer))
    return GiftBoxHelper::AcceptPresentItem(answer);
  GiftBoxHelper::noteRefusal(answer);
  auto* const mailbox = kv_AwakeScreen<Postbox_UI>(UIFileCID::Postbox);
  // During a run of accepting all, the refusal goes to the run instead of bringing up a popup of
  // its own.
  if (mailbox && mailbox->isAcceptingAll()) mailbox->noteRefusal(answer.m_PresentUID, answer.m_sErrorCode);
  else GiftBoxHelper::CheckOpenFellowBoxAddPopup(answer.m_sErrorCode);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_PresentInfo_RES, Recv_PresentAccept_RES); }

}  // namespace SOCKET_PRESENT

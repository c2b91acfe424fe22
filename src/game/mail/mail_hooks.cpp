/*
 * Receives the server's answers about letters and passes them on, to MailHelper for the records
 * and to the letter window for a sent one. A refused answer leaves the records as they are.
 */
#include "game/mail/mail_hooks.h"

#include "data/enums/screen_ids.h"
#include "game/mail/letter_screen.h"
#include "game/mail/mail_helper.h"
#include "game/mail/mailbox_screen.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mail_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_MAIL {
namespace {

void Recv_MailInfoList_RES(const CPacket_MSG_INFO_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode)) MailHelper::CopyMailInfoList(answer);
}

void Recv_ShowMail_RES(const CPacket_MSG_VIEW_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  // Marked first, so the record found next already has its view time and the letter counts as read
  // even if no window opens.
  MailHelper::markAsRead(answer.m_MsgUID, answer.m_nViewTime);
  const CMsgData* const letter = MailHelper::find(answer.m_MsgUID);
  // The answer may come late. If the mailbox has been closed, or a letter window is already open,
  // the contents are not shown, so a draft in progress is not interrupted.
  if (letter && kv_OpenScreen<Postbox_UI>(UIFileCID::Postbox) &&
      !kv_OpenScreen<Postbox_Write_UI>(UIFileCID::Postbox_Write))
    Postbox_Write_UI::read(*letter, answer.m_wstrContent);
}

void Recv_Delete_Mail_RES(const CPacket_MSG_DELETE_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode)) MailHelper::DeleteMail(answer.m_MsgUID);
}

void Recv_Lock_Mail_RES(const CPacket_MSG_LOCK_RES& answer) {
  if (!PopupHelper::refused(answer.m_sErrorCode)) MailHelper::LockMail(answer.m_MsgUID, answer.m_bIsLock);
}

void Recv_Mail_RES(const CPacket_MSG_SEND_RES& answer) {
  // A refusal is passed on rather than dropped, because the window has to unlock or restore the
  // letter.
  const bool hasArrived = !PopupHelper::refused(answer.m_sErrorCode);
  if (auto* const letter = kv_AwakeScreen<Postbox_Write_UI>(UIFileCID::Postbox_Write)) letter->OnRecvSend(hasArrived);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_MailInfoList_RES, Recv_ShowMail_RES, Recv_Delete_Mail_RES, Recv_Lock_Mail_RES, Recv_Mail_RES);
}

}  // namespace SOCKET_MAIL

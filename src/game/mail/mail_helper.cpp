/*
 * Holds the headers of the player's letters and applies the server's answers to them. Each change
 * ends in tell, which recounts the unread ones and refreshes an open mailbox. The ticks for
 * deletion are kept by Postbox_UI and are cleaned here along with the records.
 */
#include "game/mail/mail_helper.h"

#include <algorithm>

#include "data/enums/screen_ids.h"
#include "game/mail/held_post.h"
#include "game/mail/mailbox_screen.h"
#include "objects/client_state.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

namespace {

auto& letters = kv_ClientState<HeldPost<CMsgData, &CMsgData::m_MsgUID>>();

void tell() {
  // A view time of 0 marks an unread letter.
  Postbox_UI::setNotiCount(Postbox_UI::MAIL, int(std::ranges::count(letters.records(), 0, &CMsgData::m_nViewTime)));
  if (auto* const mailbox = kv_OpenScreen<Postbox_UI>(UIFileCID::Postbox)) mailbox->SetMailList();
}

}  // namespace

namespace MailHelper {

const std::deque<CMsgData>& Letters() { return letters.records(); }
const CMsgData* find(std::uint32_t uid) { return letters.find(uid); }

void MailInfoReq_OneMinuteCycle(double elapsed) {
  if (letters.isDue(elapsed)) kv_NetworkUtil::PhysicalSocket().Send(CPacket_MSG_INFO_REQ{});
}

void CopyMailInfoList(const CPacket_MSG_INFO_RES& answer) {
  if (answer.m_MsgDataVec.empty()) return;
  letters.merge(answer.m_MsgDataVec);
  letters.removeWithdrawn();
  // Runs after the withdrawn letters are gone, so that no tick is left for a letter that is no
  // longer held.
  std::erase_if(Postbox_UI::checkMailList(), [](std::uint32_t uid) { return !letters.find(uid); });
  tell();
}

void LockMail(std::uint32_t uid, bool isLocked) {
  if (CMsgData* const letter = letters.find(uid)) letter->m_bIsLock = isLocked;
  // The tick goes on unlocking too, so the player has to choose the letter again.
  std::erase(Postbox_UI::checkMailList(), uid);
  tell();
}

void DeleteMail(std::uint32_t uid) {
  letters.remove(uid);
  std::erase(Postbox_UI::checkMailList(), uid);
  tell();
}

void markAsRead(std::uint32_t uid, int viewTime) {
  if (CMsgData* const letter = letters.find(uid)) letter->m_nViewTime = viewTime;
  tell();
}

}  // namespace MailHelper

#include "game/mail/mail_helper.h"

#include <algorithm>

#include "data/enums/screen_ids.h"
#include "game/mail/mailbox_screen.h"
#include "objects/client_state.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

namespace {

auto& m_MsgDataVec = kv_ClientState<std::deque<CMsgData>>();
double& sinceRequest = kv_ClientState<double>();

CMsgData* held(std::uint32_t uid) {
  const auto found = std::ranges::find(m_MsgDataVec, uid, &CMsgData::m_MsgUID);
  return found == m_MsgDataVec.end() ? nullptr : &*found;
}

void tell() {
  Postbox_UI::setNotiCount(Postbox_UI::MAIL, int(std::ranges::count(m_MsgDataVec, 0, &CMsgData::m_nViewTime)));
  if (auto* const mailbox = kv_OpenScreen<Postbox_UI>(UIFileCID::Postbox)) mailbox->SetMailList();
}

}  // namespace

namespace MailHelper {

const std::deque<CMsgData>& Letters() { return m_MsgDataVec; }
const CMsgData* find(std::uint32_t uid) { return held(uid); }

void MailInfoReq_OneMinuteCycle(double elapsed) {
  constexpr double CYCLE = 60;
  sinceRequest += elapsed;
  if (sinceRequest < CYCLE) return;
  sinceRequest = 0;
  kv_NetworkUtil::CurrentSocket().Send(CPacket_MSG_INFO_REQ{});
}

void CopyMailInfoList(const CPacket_MSG_INFO_RES& answer) {
  if (answer.m_MsgDataVec.empty()) return;
  for (const CMsgData& letter : answer.m_MsgDataVec) {
    if (CMsgData* const known = held(letter.m_MsgUID)) known->m_bIsDelete = letter.m_bIsDelete;
    else m_MsgDataVec.push_front(letter);
  }
  std::erase_if(m_MsgDataVec, [](const CMsgData& letter) { return letter.m_bIsDelete; });
  std::erase_if(Postbox_UI::checkMailList(), [](std::uint32_t uid) { return !held(uid); });
  tell();
}

void LockMail(std::uint32_t uid, bool isLocked) {
  if (CMsgData* const letter = held(uid)) letter->m_bIsLock = isLocked;
  std::erase(Postbox_UI::checkMailList(), uid);
  tell();
}

void DeleteMail(std::uint32_t uid) {
  std::erase_if(m_MsgDataVec, [=](const CMsgData& letter) { return letter.m_MsgUID == uid; });
  std::erase(Postbox_UI::checkMailList(), uid);
  tell();
}

void markAsRead(std::uint32_t uid, int viewTime) {
  if (CMsgData* const letter = held(uid)) letter->m_nViewTime = viewTime;
  tell();
}

}  // namespace MailHelper

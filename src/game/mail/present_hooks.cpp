#include "game/mail/present_hooks.h"

#include "game/mail/gift_box_helper.h"
#include "game/scenes/popup_helper.h"
#include "protocol/client_packets.h"
#include "protocol/messages/mail_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_PRESENT {
namespace {

constexpr int WAREHOUSE_FULL = -29972, FELLOW_BOX_FULL = -29170;
constexpr int AMOUNT_TOO_HIGH[] = {-31165, -31154, -31151, -31148};

void noteRefusal(MailboxReceiver& mailbox, int code) {
  mailbox.errorPopupMsgIdx = code;
  if (code == WAREHOUSE_FULL) mailbox.isFullInventory = true;
  if (code == FELLOW_BOX_FULL) mailbox.isFullFellow = true;
  if (std::ranges::count(AMOUNT_TOO_HIGH, code) > 0) mailbox.isFullOverFlowPoint = true;
}

void Recv_PresentInfo_RES(const CPacket_PRESENT_INFO_RES& answer) {
  if (PopupHelper::refused(answer.m_sErrorCode)) return;
  GiftBoxHelper::SetPresentInfo(answer);
}

void Recv_PresentAccept_RES(const CPacket_PRESENT_ACCEPT_RES& answer) {
  if (answer.m_sErrorCode == 0) return GiftBoxHelper::AcceptPresentItem(answer);
  auto* mailbox = kv_WakeScreen<MailboxReceiver>(UIFileCID::Postbox);
  if (mailbox && mailbox->_isGiftAllRecving) noteRefusal(*mailbox, answer.m_sErrorCode);
  else GiftBoxHelper::CheckOpenFellowBoxAddPopup(answer.m_sErrorCode);
}

}  // namespace

void registerHooks(kv_DefClientPacket& packets) { packets.onAnswers(Recv_PresentInfo_RES, Recv_PresentAccept_RES); }

}  // namespace SOCKET_PRESENT

#include "game/mail/gift_box_helper.h"

#include <fmt/format.h>

#include "game/scenes/popup_helper.h"
#include "platform/trace.h"
#include "protocol/messages/mail_messages.h"

namespace GiftBoxHelper {

void SetPresentInfo(const CPacket_PRESENT_INFO_RES& answer) {
  platform::trace(fmt::format("presents({})", answer.m_PresentDataVec.size()));
}

void AcceptPresentItem(const CPacket_PRESENT_ACCEPT_RES& answer) {
  platform::trace(fmt::format("accepted({})", answer.m_PresentUID));
}

void CheckOpenFellowBoxAddPopup(int errorCode) {
  if (errorCode != 0) PopupHelper::OpenErrorMsgPopup(errorCode);
}

}  // namespace GiftBoxHelper

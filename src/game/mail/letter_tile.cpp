/*
 * Shows one letter's header as a row of the mailbox and turns its buttons into ticks or requests.
 * Ticks live in the list that Postbox_UI::checkMailList returns, not in the row, so setData can
 * restore them whenever a row gets an item. Locking and opening only send a request, and the row
 * itself changes nothing until the records do.
 */
#include "game/mail/letter_tile.h"

#include <fmt/chrono.h>

#include <algorithm>

#include "data/enums/screen_ids.h"
#include "game/fillers/row_item.h"
#include "game/mail/mailbox_screen.h"
#include "game/scenes/panel.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;

void ListMailInfo::InitializedCall() {
  // This mark is the one enabled on a ticked letter, so tapping it takes the tick away; the other
  // one sets it.
  onClick("btn_select_mail", [this] { tick(false); });
  onClick("btn_select_disablemark", [this] { tick(true); });
  onClick("btn_savemail_activation", [this] { requestLock(true); });
  onClick("btn_savemail_deactivation", [this] { requestLock(false); });
  onClick("btn_read", [this] { read(); });
}

void ListMailInfo::setData(kv_ListItem item) {
  const auto* const letter = takeItem<CMsgData>(*this, std::move(item));
  if (!letter) return;
  const Panel panel = this;
  panel.foreignText("lb_username", letter->m_wstrName);
  panel.foreignText("lb_title", letter->m_wstrTitle);
  // The date is in UTC, so near midnight it can differ from the player's own day.
  panel.text("lb_mail_recvtime", fmt::format("{:%y/%m/%d}", fmt::gmtime(std::time_t(letter->m_nSendTime))));
  panel.enable("btn_savemail_activation", !letter->m_bIsLock);
  panel.enable("btn_savemail_deactivation", letter->m_bIsLock);
  showTick(*letter);
}

void ListMailInfo::showTick(const CMsgData& letter) {
  const bool isTicked = std::ranges::count(Postbox_UI::checkMailList(), letter.m_MsgUID) > 0;
  const Panel panel = this;
  // A locked letter gets neither mark, only the lock icon, and so cannot be ticked from here.
  panel.enable("btn_select_mail", !letter.m_bIsLock && isTicked);
  panel.enable("btn_select_disablemark", !letter.m_bIsLock && !isTicked);
  panel.show("icon_lock", letter.m_bIsLock);
}

void ListMailInfo::tick(bool on) {
  const auto* const letter = dataAs<CMsgData>();
  if (!letter) return;
  auto& ticked = Postbox_UI::checkMailList();
  // Removing first keeps each uid in the list at most once, even if the same tick is set twice.
  std::erase(ticked, letter->m_MsgUID);
  if (on) ticked.push_back(letter->m_MsgUID);
  showTick(*letter);
  // The delete button depends on whether any tick is left, so it is set again after each change.
  if (auto* const mailbox = kv_OpenScreen<Postbox_UI>(UIFileCID::Postbox)) mailbox->SetDeleteButtonState();
}

void ListMailInfo::requestLock(bool on) {
  if (const auto* const letter = dataAs<CMsgData>())
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_MSG_LOCK_REQ{letter->m_MsgUID, on});
}

// The answer opens it.
void ListMailInfo::read() {
  if (const auto* const letter = dataAs<CMsgData>())
    kv_NetworkUtil::PhysicalSocket().Send(CPacket_MSG_VIEW_REQ{letter->m_MsgUID});
}

/*
 * Shows letters and presents on two tabs, each filled with copies of what MailHelper and
 * GiftBoxHelper hold. The counts and alarms are static, so they can be set without a mailbox and
 * go to the HUD as well as to the badges. Deleting and accepting only send requests, and the lists
 * are refreshed when the records have changed. Accepting all is a run that Update moves on step by
 * step until stopRun ends it.
 */
#include "game/mail/mailbox_screen.h"

#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/item_types.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "game/fillers/platform_name.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/gift_tile.h"
#include "game/mail/letter_screen.h"
#include "game/mail/letter_tile.h"
#include "game/mail/mail_helper.h"
#include "game/menu/back_home.h"
#include "game/menu/hud_manager.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "ui/lists/list_control.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;

// --- What the HUD shows, too ---

void Postbox_UI::setNotiCount(Tab tab, int count) {
  m_notices[tab].count = count;
  showNotices();
}

void Postbox_UI::setAlarm(Tab tab, bool on) {
  m_notices[tab].hasAlarm = on;
  showNotices();
}

void Postbox_UI::showNotices() {
  if (auto* const mailbox = kv_AwakeScreen<Postbox_UI>(UIFileCID::Postbox)) mailbox->showBadges();
  if (HudItem* const item = HudManager::INSTANCE().GetHUDItem(HudItemId::MAIL)) {
    // The HUD has one number for both tabs: 3 letters and 2 presents show as 5, and an alarm on
    // either is enough.
    item->setNotiCount(std::uint32_t(m_notices[MAIL].count + m_notices[GIFTS].count));
    item->setAlarm(m_notices[MAIL].hasAlarm || m_notices[GIFTS].hasAlarm);
  }
}

void Postbox_UI::showBadges() {
  const Panel panel = this;
  const auto badge = [&](const char* name, int count) {
    panel.show(std::string("group_noti_") + name, count > 0);
    panel.text(std::string("label_noti_") + name, std::to_string(count));
  };
  badge("mail", m_notices[MAIL].count);
  badge("gift", m_notices[GIFTS].count);
}

// --- The screen ---

Postbox_UI::Postbox_UI() {
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { closeToRoot(*this); }}));
}

void Postbox_UI::InitializedCall() {
  SetUseItemDetailView();
  // The ticks are static and would otherwise outlast the screen they were set on.
  m_listCheckMail.clear();
  m_tabs.add(*this, "btn_mail_box", "group_mail_box");
  m_tabs.add(*this, "btn_gift_box", "group_gift_box");
  m_tabs.onTap = {this, [this](int tab) { show(tab); }};
  bind("list_mail", m_letters);
  m_letters->setItemRendererClass<ListMailInfo>();
  bind("list_gift", m_gifts);
  m_gifts->setItemRendererClass<TileControlGiftBox>();
  const Panel panel = this;
  panel.text("max_num_mail", "/200");
  panel.text("lb_max_num", '/' + std::to_string(kv_ConstVars::GIFTBOXHELPER_NUM_MAX));
  onClick("btn_close", [this] { closeToRoot(*this); });
  onClick("btn_new_mail", [] { Postbox_Write_UI::write(); });
  onClick("btn_delete_mail", [this] { deleteTicked(); });
  onClick("btn_all_recv", [this] { acceptAll(); });
}

void Postbox_UI::ActivedCall() {
  Popup_UI::ActivedCall();
  showBadges();
  // Letters come first only if some are unread and no presents are counted. With both counts at 0
  // it opens on the presents.
  show(m_notices[GIFTS].count > 0 || m_notices[MAIL].count == 0 ? GIFTS : MAIL);
}

void Postbox_UI::show(int tab) {
  m_tabs.show(tab);
  if (tab == MAIL) return SetMailList();
  // Coming to the presents ends a run that is still going, while a change to the letters does not.
  if (m_run.isGoing()) stopRun();
  SetGiftBoxListData();
}

// --- Letters ---

void Postbox_UI::SetMailList() {
  const auto& letters = MailHelper::Letters();
  m_letters->DataProvider().Set(std::vector(letters.begin(), letters.end()));
  const Panel panel = this;
  panel.text("lb_current_num_mail", std::to_string(letters.size()));
  panel.show("label_mail_empty", letters.empty());
  SetDeleteButtonState();
}

void Postbox_UI::SetDeleteButtonState() { FindCustomId_Safety("btn_delete_mail").SetEnable(!m_listCheckMail.empty()); }

void Postbox_UI::deleteTicked() {
  PopupHelper::confirm(localText(TID::MAIL_DELETE_MAIL_MSG),
                       {this, [] {
                          // The ticks are read when the player confirms. The loop walks a copy, so
                          // the list may change while the requests leave.
                          for (const std::uint32_t uid : std::vector(m_listCheckMail))
                            kv_NetworkUtil::PhysicalSocket().Send(CPacket_MSG_DELETE_REQ{uid});
                        }});
}

// --- Presents ---

void Postbox_UI::SetGiftBoxListData() {
  std::vector<CPresentData> rows(GiftBoxHelper::Presents().begin(), GiftBoxHelper::Presents().end());
  // The latest comes first, and at equal times the higher m_PresentCID. Only the copy is sorted,
  // so the helper's order stays.
  std::ranges::stable_sort(rows, std::ranges::greater(), [](const CPresentData& present) {
    return std::pair(present.m_nSendTime, present.m_PresentCID);
  });
  m_gifts->DataProvider().Set(rows);
  Panel(this).text("label_cur_num", std::to_string(rows.size()));
  refreshButtons();
}

void Postbox_UI::refreshButtons() {
  const bool hasPresents = !GiftBoxHelper::Presents().empty();
  Panel(this).show("label_not_item", !hasPresents);
  // During a run neither a second run nor the close button is available, so this must be called
  // whenever a run begins or ends.
  FindCustomId_Safety("btn_all_recv").SetEnable(hasPresents && !m_run.isGoing());
  FindCustomId_Safety("btn_close").SetEnable(!m_run.isGoing());
}

void Postbox_UI::acceptAll() {
  const auto begin = [this] {
    m_run.begin();
    SetGiftBoxListData();
  };
  const auto& held = GiftBoxHelper::Presents();
  // Presents of this type need the player's consent first; without any, the run begins at once.
  if (std::ranges::count(held, int(PresentType::VudezeDurozud), &CPresentData::m_sPresentType) == 0) return begin();
  PopupHelper::confirm(kv_TextL10N::INST().GetFormat(TID::GIFTBOX_PLATFORM_CONFIRM_ALL, platformName()), {this, begin});
}

// The socket takes one request at a time, so each is tried until it has left.
void Postbox_UI::Update(double elapsed) {
  constexpr double STEP = 0.2;
  Popup_UI::Update(elapsed);
  // Time adds up only during a run. At 0.016 seconds a frame, the 13th frame reaches 0.208 and
  // makes a step.
  if (!m_run.isGoing() || (m_sinceStep += elapsed) < STEP) return;
  m_sinceStep = 0;
  // While a request is still locked this step is skipped, and the next try comes after another
  // full interval.
  if (kv_NetSendLocker::INST().IsLock<CPacket_PRESENT_ACCEPT_REQ>()) return;
  const CPresentData* const present = m_run.next(GiftBoxHelper::Presents());
  if (!present) return stopRun();
  GiftBoxHelper::ask(present->m_PresentUID);
  m_gifts->scrollToIndex(int(GiftBoxHelper::Presents().size()) - 1);
}

void Postbox_UI::stopRun() {
  // The run must end before the list is refreshed, since the buttons depend on isGoing. What it
  // returns is kept for the popup that follows the refresh.
  const int refusal = m_run.end();
  SetGiftBoxListData();
  GiftBoxHelper::CheckOpenFellowBoxAddPopup(refusal);
}

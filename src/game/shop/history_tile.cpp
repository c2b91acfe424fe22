/*
 * Turns one entry of the billing server's answer into a row of the history list. Read() copies the
 * fields as texts and the screen adds the state; setData() then chooses from them which labels are
 * visible and what the description says. The codes are compared as strings, and only the platform
 * is also read as a number, to find its name.
 */
#include "game/shop/history_tile.h"

#include "base/maths/numbers.h"
#include "data/constants/const_tids.h"
#include "data/text_l10n.h"
#include "game/fillers/platform_name.h"
#include "game/fillers/row_item.h"
#include "game/login/login_helper.h"
#include "game/scenes/panel.h"
#include "protocol/web_answer.h"
#include "ui/text/text_label.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::takeItem;
using TID = kv_ConstTIDs;
using Tile = kv_TileBillingHisyory;

namespace {

std::string formatted(std::uint32_t text, const std::string& value) {
  return kv_TextL10N::INST().GetFormat(text, value);
}

// The billing server numbers the platforms as the client does.
std::string platformOf(const db_BillingHisyory& entry) { return platformName(kv_LeadingInt(entry.PLATFORM_TYPE)); }

// On a PC, points of the account's portal or operator have paid.
std::string payment(const db_BillingHisyory& entry) {
  // Without a platform name the description of a paid entry stays blank, whatever the amount.
  if (platformOf(entry).empty()) return "";
  if (entry.PLATFORM_TYPE != Tile::PLATFORM_PC)
    return formatted(TID::BILLINGHISTORY_HISTORY_TYPE_PAID_CASH, entry.PAY_AMT);
  // The channel is that of the present login, not of the entry, so old PC purchases are worded by
  // how the player is logged in now. Other channels get the bare amount.
  switch (qd_LoginHelper::ChannelType()) {
    case kv_LoginChannelType::NUV:
      return formatted(TID::BILLINGHISTORY_HISTORY_TYPE_PAID_NUV, entry.PAY_AMT);
    case kv_LoginChannelType::PYX:
      return formatted(TID::BILLINGHISTORY_HISTORY_TYPE_PAID_PYX, entry.PAY_AMT);
    default:
      return entry.PAY_AMT;
  }
}

std::string description(const db_BillingHisyory& entry) {
  // Asked first, so that spent currency is described as used even where its charge type is paid.
  if (entry.HIST_TYPE == Tile::HISTORY_USE) return localText(TID::BILLINGHISTORY_HISTORY_TYPE_USE);
  return entry.CHARGE_TYPE == Tile::CHARGE_PAID ? payment(entry) : localText(TID::BILLINGHISTORY_HISTORY_TYPE_FREE);
}

}  // namespace

// Leaves m_state alone, since the row does not tell its history; whoever reads the row must set
// it.
void db_BillingHisyory::Read(const kv_WebValue& history) {
  CA_HIST_DBID64 = history["CA_HIST_DBID64"].text();
  CASH_CNT = history["CASH_CNT"].text();
  CASH_DT = history["CASH_DT"].text();
  CHARGE_TYPE = history["CHARGE_TYPE"].text();
  HIST_TYPE = history["HIST_TYPE"].text();
  PAY_AMT = history["PAY_AMT"].text();
  PLATFORM_TYPE = history["PLATFORM_TYPE"].text();
}

void kv_TileBillingHisyory::InitializedCall() {
  bind("label_date", m_date);
  bind("label_type_paid", m_paid);
  bind("label_type_free", m_free);
  bind("label_count", m_count);
  bind("label_desc", m_description);
  bind("label_expire", m_expired);
  bind("label_client_type", m_platform);
}

void kv_TileBillingHisyory::setData(kv_ListItem item) {
  const auto* const entry = takeItem<db_BillingHisyory>(*this, std::move(item));
  if (!entry) return;
  m_date->setText(entry->CASH_DT);
  m_paid->setVisible(entry->CHARGE_TYPE == CHARGE_PAID);
  // Whatever is not the paid code counts as free, so exactly one of the two labels is visible.
  m_free->setVisible(entry->CHARGE_TYPE != CHARGE_PAID);
  m_count->setText(formatted(TID::BILLINGHISTORY_PAID_COUNT, entry->CASH_CNT));
  m_platform->setText(platformOf(*entry));
  m_expired->setVisible(entry->m_state == STATE_LIST_EXPIRED);
  m_description->setVisible(entry->m_state == STATE_LIST_PAID);
  m_description->setText(description(*entry));
}

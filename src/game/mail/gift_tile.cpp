/*
 * Fills one row of the mailbox's gift list and handles its button. setData draws the present's
 * icon, name, message and time left, and sets the button by whether the mailbox is accepting all.
 * A click leads to accept, which checks what can be known on the client and then hands the uid to
 * GiftBoxHelper::ask. The row does not change the list itself.
 */
#include "game/mail/gift_tile.h"

#include <algorithm>

#include "base/text/string_helper.h"
#include "data/constants/const_tids.h"
#include "data/enums/item_types.h"
#include "data/enums/screen_ids.h"
#include "data/text_l10n.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/mission_reward.h"
#include "game/fillers/platform_name.h"
#include "game/mail/gift_box_helper.h"
#include "game/mail/mailbox_screen.h"
#include "game/mail/purse_limits.h"
#include "game/mail/wall_clock.h"
#include "game/scenes/panel.h"
#include "game/scenes/popup_helper.h"
#include "protocol/messages/mail_messages.h"
#include "protocol/sockets/send_locker.h"
#include "ui/ui_mgr.h"

using namespace qd_UIDataSettingHelper;
using TID = kv_ConstTIDs;

namespace {

constexpr int HOUR = 3600, DAY = 24 * HOUR, YEAR = 365 * DAY;

MissionReward thingIn(const CPresentData& present) {
  return MissionReward::ofPresent(present.m_sPresentType, present.m_PresentCID);
}

// These three types have fixed names; the others take theirs from the reward. A result of 0 means
// no name, and setData then leaves the label empty.
std::uint32_t nameOf(const CPresentData& present) {
  switch (present.m_sPresentType) {
    case PresentType::Brem:
      return TID::BREM;
    case PresentType::VudezeDurozud:
      return TID::VUDEZEDUROZUD;
    case PresentType::FriendPoint:
      return TID::FRIENDPOINT;
  }
  return thingIn(present).nameTid();
}

}  // namespace

// These texts have no mark for the number: it stands between their first two characters and the unit at their end.
static std::string countedText(std::uint32_t tid, std::int64_t count, std::size_t unit = 1) {
  using namespace qd_StringHelper;
  // For a text "ABcd" and the count 5, a unit of 1 gives "AB5d" and a unit of 2 gives "AB5cd". The
  // min keeps the unsigned subtraction from wrapping when the text is shorter than the unit.
  const std::string& text = localText(tid);
  const std::size_t length = unitLength(text);
  return std::string(unitSubstr(text, 0, 2)) + std::to_string(count) +
         std::string(unitSubstr(text, length - std::min(unit, length)));
}

// Rounds down to the largest unit that fits: 90000 seconds are one day, 7199 are one hour. From 59
// seconds left until just under an hour past the end it gives the expired text, and after that
// nothing. Widening to 64 bits before the subtraction avoids an overflow with extreme expiry
// times.
std::string timeLeftText(int expireTime) {
  const std::int64_t left = std::int64_t(expireTime) - wallClockSeconds();
  if (left >= 10 * YEAR) return localText(TID::TILECONTROLGIFTBOX_EXPIRE_OVER_Unlimited);
  if (left >= YEAR) return countedText(TID::TILECONTROLGIFTBOX_EXPIRE_OVER_YEAR, left / YEAR);
  if (left >= DAY) return countedText(TID::TILECONTROLGIFTBOX_EXPIRE_OVER_DAY, left / DAY);
  if (left >= HOUR) return countedText(TID::TILECONTROLGIFTBOX_EXPIRE_OVER_HOUR, left / HOUR, 2);
  if (left >= 60) return countedText(TID::TILECONTROLGIFTBOX_EXPIRE_YET, left / 60);
  return left > -HOUR ? localText(TID::TILECONTROLGIFTBOX_EXPIRE_OVER) : "";
}

void TileControlGiftBox::InitializedCall() {
  onClick("btn_get_item", [this] { accept(); });
  onClick("icon_Item", [this] {
    if (const auto* const present = dataAs<CPresentData>()) thingIn(*present).showDetail(this);
  });
}

void TileControlGiftBox::setData(kv_ListItem item) {
  constexpr int NEW_FOR = 3 * DAY;
  kv_TileControl::setData(item);
  const auto* const present = dataAs<CPresentData>();
  const MissionReward thing = present ? thingIn(*present) : MissionReward();
  // A coupon without an icon is hidden, as is a row without a present; other types are shown even
  // when they have no icon.
  const bool isShown = present && (thing.iconType != 0 || present->m_sPresentType != PresentType::Coupon);
  SetEnableUI(this, isShown);
  if (!isShown) return;

  const Panel panel = this;
  auto& icon = FindCustomId_Safety<kv_ItemIcon>("icon_Item");
  thing.show(icon, 0);
  icon.SetVisibleStackNum(false);
  const std::uint32_t name = nameOf(*present);
  panel.text("label_tiemname", name ? localText(name) + ' ' + std::to_string(present->m_nPresentCount) : "");
  panel.foreignText("label_item_tip", present->m_wstrMsg);
  panel.text("label_timelimit", timeLeftText(present->m_nExpireTime));
  // New means both sent after the saved time and less than three days old, which is 259200
  // seconds.
  panel.show("mark_new",
             GiftBoxHelper::isNew(*present) && wallClockSeconds() - std::int64_t(present->m_nSendTime) < NEW_FOR);
  const auto* const mailbox = kv_AwakeScreen<Postbox_UI>(UIFileCID::Postbox);
  // Rows filled in the middle of accepting all must start with the button off, or the player could
  // ask for a present alongside that run.
  ButtonState(!mailbox || !mailbox->isAcceptingAll());
}

void TileControlGiftBox::ButtonState(bool on) { FindCustomId_Safety("btn_get_item").SetEnable(on); }

void TileControlGiftBox::accept() {
  constexpr int TOO_MUCH_BREM = -31154, TOO_MANY_FRIEND_POINTS = -31148;
  const auto* const present = dataAs<CPresentData>();
  // While an earlier request holds the lock, a click does nothing.
  if (!present || kv_NetSendLocker::INST().IsLock<CPacket_PRESENT_ACCEPT_REQ>()) return;
  const int type = present->m_sPresentType;
  // The uid is copied into the callback, since by the time the player confirms, this row may show
  // another present or none.
  if (type == PresentType::VudezeDurozud)
    return PopupHelper::confirm(kv_TextL10N::INST().GetFormat(TID::GIFTBOX_PLATFORM_CONFIRM, platformName()),
                                [uid = present->m_PresentUID] { GiftBoxHelper::ask(uid); });
  // A full purse is reported here without asking the server, with the same codes that a refusal
  // would carry. Any full type but Brem gets the message for friend points.
  if (isPurseFull(type)) {
    PopupHelper::OpenErrorMsgPopup(type == PresentType::Brem ? TOO_MUCH_BREM : TOO_MANY_FRIEND_POINTS);
    return;
  }
  GiftBoxHelper::ask(present->m_PresentUID);
}

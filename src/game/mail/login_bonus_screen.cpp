/*
 * Shows the week's login rewards on a board and, a moment later, today's share in a popup.
 * SetLoginBonusItem looks up the table row and keeps it with the day numbers in m_today, from
 * which both are filled, so it has to succeed before the board is activated. The EtcHelper
 * functions keep the server's numbers and a flag that the board is still due; showToday clears
 * that flag. Closing the board also stops its effect and removes the popup.
 */
#include "game/mail/login_bonus_screen.h"

#include <fmt/format.h>

#include "base/events/event_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/data_factory.h"
#include "data/enums/character_types.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/reward_tables.h"
#include "data/text_l10n.h"
#include "effect/effect_mgr.h"
#include "game/fillers/calendar.h"
#include "game/fillers/items/item_icon.h"
#include "game/fillers/mission_reward.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/panel.h"
#include "objects/client_state.h"
#include "protocol/messages/login_messages.h"
#include "ui/screens/owned_screen.h"
#include "ui/ui_mgr.h"

using TID = kv_ConstTIDs;
using V = kv_ConstVars;
using qd_UIDataSettingHelper::localText;

namespace {

constexpr int DAYS = 7;

// Kept apart from the screens, so the numbers are there before a board exists and after it has
// closed.
struct Told {
  CPacket_DAILY_LOGIN_REWARD_NOTIFY bonus;
  bool isDue = false;
};
Told& told = kv_ClientState<Told>();

// A tap tells all about an item or a fellow.
void show(kv_CoreLayerUI& layout, const std::string& icon, const kv_DailyRewardType& reward) {
  const MissionReward thing = MissionReward::ofPresent(reward.m_eReward_Type, reward.m_Reward_CID);
  auto& slot = layout.FindCustomId_Safety<kv_ItemIcon>(icon);
  thing.show(slot, reward.m_nReward_Count);
  // The slot is held by reference and belongs to the layout whose handler this is, while the
  // reward is copied into the handler.
  layout.onClick(icon, [&slot, thing] { thing.showDetail(&slot); });
}

// Days count from 1, so day 3 reads index 2. Day 0 and days past the end give an empty reward,
// which is static so that the returned reference stays valid.
const kv_DailyRewardType& ofDay(const kv_List<kv_DailyRewardType, 7>& rewards, int day) {
  static const kv_DailyRewardType NONE;
  return day >= 1 && day <= int(rewards.size()) ? rewards[std::size_t(day) - 1] : NONE;
}

std::string weekText(std::time_t begin) {
  constexpr int DAY = 24 * 3600;
  // The last day is six days after the first, not seven: a week that begins on 1 March ends on 7
  // March.
  const std::tm first = localCalendar(begin), last = localCalendar(begin + (DAYS - 1) * DAY);
  // tm_mon counts from 0, hence the added 1.
  return kv_TextL10N::INST().GetFormat(TID::LOGINBONUS_DATE, first.tm_mon + 1, first.tm_mday, weekdayName(first),
                                       last.tm_mon + 1, last.tm_mday, weekdayName(last));
}

}  // namespace

// --- What today has brought ---

LoginBonus_Pop_Base::LoginBonus_Pop_Base() : Popup_UI(LIGHT) {}

void LoginBonus_Pop_Base::InitializedCall() {
  Popup_UI::InitializedCall();
  // The handler is looked up at the tap, because LoginBonus sets onClose only after it has created
  // the popup.
  onClick("btn_close", [this] { onClose(); });
}

void LoginBonus_Pop_Base::SetBonus(const TodaysLogin& today) {
  const qd_UIDataSettingHelper::Panel panel = this;
  const auto say = [&](const char* label, std::uint32_t text, int day) {
    panel.text(label, kv_TextL10N::INST().GetFormat(text, day));
  };
  ::show(*this, "icon_item1", ofDay(today.rewards->m_vecReward_Login, today.login));
  ::show(*this, "icon_item2", ofDay(today.rewards->m_vecReward_ContinueLogin, today.continued));
  // The labels differ between the two documents, so this test must agree with the one in showToday
  // that picks the document.
  if (today.bonus != 0) {
    ::show(*this, "icon_item3", today.rewards->m_Reward_Bonus);
    say("item_text1", TID::LOGINBONUS_POPTRIPLE_ITEM1, today.login);
    say("item_text2", TID::LOGINBONUS_POPTRIPLE_ITEM2, today.continued);
  } else {
    panel.text("title_text", localText(TID::LOGINBONUS_POP_TITLE));
    say("item_name1", TID::LOGINBONUS_POP_ITEM_01, today.login);
    say("item_name2", TID::LOGINBONUS_POP_ITEM_02, today.continued);
  }
}

// --- The week ---

LoginBonus::LoginBonus() : onClose([] { NaviHandler::INSTANCE().OnUI_Root(); }) {
  modeless = false;
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { onClose(); }}));
}

void LoginBonus::InitializedCall() {
  onClick("btn_close", [this] { onClose(); });
}

bool LoginBonus::SetLoginBonusItem(int startTime, int rewardIndex, int loginIndex, int continueIndex, int bonusIndex) {
  m_today = {kv_DataFactory::LoginRewardInfo().Get(rewardIndex), loginIndex, continueIndex, bonusIndex};
  // A missing row ends it before any control is touched.
  if (!m_today.rewards) return false;
  for (int day = 1; day <= DAYS; ++day) {
    ::show(*this, fmt::format("icon_item{}", day), ofDay(m_today.rewards->m_vecReward_Login, day));
    // Today counts as received: with a loginIndex of 3, days 1 to 3 are covered and 4 to 7 stay
    // open.
    Set_UIControlVisible(fmt::format("disable_cover{}", day), day <= loginIndex);
    Set_UILabelText(fmt::format("time_num{}", day), std::to_string(day) + localText(TID::LOGINBONUS_COUNT));
  }
  ::show(*this, "icon_item_bonus", m_today.rewards->m_Reward_Bonus);
  Set_UIControlVisible("disable_cover_bonus", bonusIndex != 0);
  Set_UILabelText("date_text", weekText(startTime));
  return true;
}

void LoginBonus::ActivedCall() {
  constexpr double SHOW_TODAY_MS = 300;
  kv_CoreLayerUI::ActivedCall();
  const kv_Matrix3D place = kv_Matrix3D::translation(10, 10);
  // The effect repeats until it is stopped, so its handle is kept for DeActivedCall.
  m_effect = kv_EffectMgr::INST->PlayFromKey(&FindCustomId_Safety("item_grage_bonus"), V::LOGINBONUS_EFF_DAILY,
                                             DepthType::front, {.matrix = &place, .repeat = true});
  // The board may have been closed during the delay, which is why showToday checks again that it
  // is active.
  qd_EventHelper::DispatchEvent(SHOW_TODAY_MS, {this, [this] { showToday(); }});
}

// Without one of the two there is nothing to tell, and the board comes again with the next arrival.
void LoginBonus::showToday() {
  // An existing popup also ends it here, so a second event cannot create another. Leaving at this
  // point keeps the due flag as it was.
  if (!IsActivated() || m_popup || m_today.login == 0 || m_today.continued == 0) return;
  m_popup = kv_UIMgr::INST->CreateUI_Immediately<LoginBonus_Pop_Base>(
      m_today.bonus == 0 ? V::LOGINBONUS_GET_BONUS_POPUP : V::LOGINBONUS_GET_BONUS_POPUP_2, UILayerGroup::TOP);
  // Cleared before the popup is checked, so a popup that could not be created does not make the
  // board due again.
  EtcHelper::setRecvDailyFirst(false);
  if (!m_popup) return;
  // Handler and contents are set before activation, so the popup is complete when it appears.
  m_popup->onClose = {this, [this] { closePopup(); }};
  m_popup->SetBonus(m_today);
  kv_UIMgr::INST->Active(m_popup->GetID());
}

void LoginBonus::closePopup() { kv_DestroyOwned(m_popup); }

void LoginBonus::DeActivedCall() {
  // The handle goes back to -1, its value before any effect, so the same one is not stopped twice.
  if (kv_EffectMgr::INST) kv_EffectMgr::INST->Stop(std::exchange(m_effect, -1));
  closePopup();
  kv_CoreLayerUI::DeActivedCall();
}

namespace EtcHelper {

// Replaces all five numbers but leaves the due flag alone, which has its own setter.
void LoginBonusSet(int startTime, int rewardIndex, int loginIndex, int continueIndex, int bonusIndex) {
  told.bonus = {startTime, rewardIndex, loginIndex, continueIndex, bonusIndex};
}

int PeriodStartTime() { return told.bonus.m_nPeriodStartTime; }
int DailyRewardIndex() { return told.bonus.m_nDailyRewardIndex; }
int LoginRewardIndex() { return told.bonus.m_nLoginRewardIndex; }
int ContinueLoginRewardIndex() { return told.bonus.m_nContinueLoginRewardIndex; }
int BonusRewardIndex() { return told.bonus.m_nBonusRewardIndex; }
bool RecvDailyFirst() { return told.isDue; }
void setRecvDailyFirst(bool on) { told.isDue = on; }

}  // namespace EtcHelper

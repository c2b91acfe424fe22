#include <algorithm>

#include "base/time/time_helper.h"
#include "data/constants/const_tids.h"
#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "game/battle/players/multiplayer/multi_user.h"
#include "game/battle/step_mission_play.h"
#include "game/fillers/panel.h"
#include "game/multiplayer/multi_mission.h"
#include "game/multiplayer/room_receivers.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/party/partner_screen.h"
#include "game/results/mission_requests.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "ui/controls/bitmap_button.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

// How a mission starts from the wait room: the leader's word, the countdown, and the partners that are picked
// meanwhile.

using qd_UIDataSettingHelper::localText;
using TID = kv_ConstTIDs;

namespace {

constexpr int PICKER_COUNTS_FROM = 10, PICKER_CLOSES_AT = 5;  // seconds before the mission loads

FellowSwitch_Main_UI* partnerScreen() { return kv_AwakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching); }

int secondsSince(std::int64_t tick) { return int((qd_TimeHelper::GetTickCount() - tick) / 1000); }

}  // namespace

// --- The leader ---

void Multi_WaitRoom_UI::CheckLeaderTime() {
  constexpr int LIMIT = 300;  // seconds
  if (m_leaderSince && secondsSince(*m_leaderSince) >= LIMIT) ExceptionLeaderTimeOut();
}

void Multi_WaitRoom_UI::ExceptionLeaderTimeOut() {
  m_leaderSince.reset();
  leaveServerRoom();
  if (auto* const list = kv_WakeScreen<MatchListReceiver>(UIFileCID::MultiMatch)) list->onDeActiveTimeOut();
}

void Multi_WaitRoom_UI::OnClickActionPlay() {
  if (m_eBtnMode == BTNMODE_INVITE) return;
  if (std::ranges::all_of(m_vecOtherUser, [](const UserSlot& slot) { return bool(slot.m_userData); }))
    return sendReadyCheck();
  ask(localText(TID::MULTIWAITROOM_WARNSTART_01), localText(TID::MULTIWAITROOM_WARNSTART_02),
      {this, [this] { m_leaderSince.reset(), sendReadyCheck(); }}, localText(TID::MULTIWAITROOM_WARNSTART_03));
}

void Multi_WaitRoom_UI::sendReadyCheck() {
  kv_MissionHelper::SendReadyCheck();
  DeactiveAllButton(true);
}

void Multi_WaitRoom_UI::DeactiveAllButton(bool isLeader) {
  if (isLeader) {
    m_Btn_ActionPlay->setVisible(false);
    m_Btn_ActionNonActive->setVisible(true);
  }
  for (const auto& button : {m_Btn_Exit, m_Btn_ChangeAuto, m_Btn_SelectPartner}) button->SetEnable(false);
  for (const auto& button : {m_Btn_Exit, m_Btn_ActionPlay, m_Btn_ActionNonActive}) button->SetInputEnable(false);
}

// --- The countdown ---

void Multi_WaitRoom_UI::ImmediateMissionStart() {
  if (m_secStart || m_bStart) return;
  m_secStart = qd_TimeHelper::GetTickCount();
  m_leaderSince.reset();
  closeInviteList();
  for (ReadyItem& panel : m_vec_Visit) panel.stopInviting();
  m_lb_AlarmTitle->setVisible(true);
  m_lb_DoingDesc->setVisible(false);
  DeactiveAllButton(false);
  if (m_SelectingUserCount > 0) m_nSoonStartViewTime = kv_ConstVars::MULTIWAITROOM_WAIT_TIME_ON_PARTNER_SELECTING;
  UpdateSecView();
}

void Multi_WaitRoom_UI::stopCountdown() {
  m_secStart.reset();
  m_leaderSince.reset();
  m_nSoonStartViewTime = kv_ConstVars::MULTIWAITROOM_WAIT_TIME_DEFAULT;
}

int Multi_WaitRoom_UI::secondsLeft() const { return m_nSoonStartViewTime - secondsSince(*m_secStart); }

void Multi_WaitRoom_UI::UpdateSecView() {
  if (!m_secStart) return;
  const int left = secondsLeft();
  m_lb_AlarmTitle->setText(kv_TextL10N::INST().GetFormat(TID::MULTIWAITROOM_SOONSTART, left));
  if (left < PICKER_CLOSES_AT) ForceCloseFellowSelect();
  else if (left <= PICKER_COUNTS_FROM) DisplayRemainTimeToPartnerSeletingUser(left);
  if (left > 0) return;
  m_secStart.reset();
  m_bStart = true;
  qd_LoadingBarHelper::StartLoading([room = kv_Ref(this)] { room->Func_LoadMissionPlay(); }, nullptr, false);
}

void Multi_WaitRoom_UI::DisplayRemainTimeToPartnerSeletingUser(int leftTime) {
  FellowSwitch_Main_UI* const partners = partnerScreen();
  if (!partners || leftTime == m_lastTime || !partners->IsActivatedChangeFellowUI()) return;
  partners->ActivateMissionStartRemainCount();
  partners->SetMissionStartRemainCount(leftTime - PICKER_CLOSES_AT);
  m_lastTime = leftTime;
}

void Multi_WaitRoom_UI::ForceCloseFellowSelect() {
  FellowSwitch_Main_UI* const partners = partnerScreen();
  if (!partners) return;
  partners->DeactivateSelectFellowUI();
  partners->DeactivateChangeFellowUI();
  partners->DeactivateMissionStartRemainTime();
}

// Without a mission, because the room has ended meanwhile, this leads to the metropolis.
void Multi_WaitRoom_UI::Func_LoadMissionPlay() {
  const int mission = m_missionInfo ? int(m_missionInfo->m_cidKey) : 0;
  enterMultiMission(mission, [users = GetOtherUsers()](Step_MissionPlay& scene) {
    scene.SetUserPlayerInfo(m_PlayerUserNumber);
    for (const auto& user : users)
      if (user) scene.SetOtherUserNumber(*user);
  });
}

// --- Partners ---

void Multi_WaitRoom_UI::OnClickSelectPartner() {
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::FellowSwitching)) return;
  auto* const partners = kv_WakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching);
  const CPartnerData* const partner = kv_UserDB::FellowModel().GetPartnerData();
  if (partners && partner && partner->m_PartnerData.m_FellowUID != 0 && partner->m_PartnerData.m_FellowCID != 0)
    partners->ActivateChangeFellowUI(&partner->m_PartnerData);
}

void Multi_WaitRoom_UI::SetSelectingPartner(std::uint32_t userUid) {
  ++m_SelectingUserCount;
  m_UserSelectingFlag.insert(userUid);
}

void Multi_WaitRoom_UI::SetSelectingPartnerComplete(std::uint32_t userUid) {
  if (m_UserSelectingFlag.erase(userUid)) --m_SelectingUserCount;
  const int shortest = kv_ConstVars::MULTIWAITROOM_WAIT_TIME_DEFAULT;
  if (!m_secStart || m_SelectingUserCount != 0 || secondsLeft() <= shortest) return;
  m_secStart = qd_TimeHelper::GetTickCount();
  m_nSoonStartViewTime = shortest;
}

void Multi_WaitRoom_UI::SetShowSelecting(std::uint32_t userUid, bool bShow) {
  if (m_item_Learder.m_Uid == userUid) return m_item_Learder.SetSelectingPartnerNotice(bShow);
  const auto panel = std::ranges::find(m_vec_Visit, userUid, &ReadyItem::m_Uid);
  if (panel != m_vec_Visit.end()) panel->SetSelectingPartnerNotice(bShow);
}

void Multi_WaitRoom_UI::UpdatePartnerIcon() {
  m_item_Learder.UpdatePartnerIcon();
  for (ReadyItem& panel : m_vec_Visit) panel.UpdatePartnerIcon();
}

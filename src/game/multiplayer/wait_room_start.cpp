/*
 * Carries the room from the leader's click to the loading of the mission. The click sends a ready
 * check, ImmediateMissionStart() begins the countdown on m_clock, and UpdateSecView() follows it
 * frame by frame until it hands the loading over to changePlace(). Partners can be changed on
 * another screen meanwhile, which the countdown closes in time. Before the countdown, the clock
 * also limits how long an auto room waits for its leader.
 */
#include <algorithm>

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "data/text_l10n.h"
#include "game/actors/players/multiplayer/multi_user.h"
#include "game/battle/mission/mission_party.h"
#include "game/multiplayer/match_list_screen.h"
#include "game/multiplayer/multi_mission.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/party/partner_screen.h"
#include "game/places/mission_requests.h"
#include "game/scenes/panel.h"
#include "game/town/place_change.h"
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

// The picker counts towards its own closing, not towards the mission: 10 seconds left are shown as
// 5, and 5 as 0. Below 5 it is closed.
constexpr int PICKER_COUNTS_FROM = 10, PICKER_CLOSES_AT = 5;  // seconds before the mission loads

FellowSwitch_Main_UI* partnerScreen() { return kv_AwakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching); }

}  // namespace

// --- The leader ---

void Multi_WaitRoom_UI::CheckLeaderTime() {
  if (m_clock.isLeaderLate()) ExceptionLeaderTimeOut();
}

void Multi_WaitRoom_UI::ExceptionLeaderTimeOut() {
  // Called before the room is left, because Update() goes on asking isLeaderLate() in each frame
  // until the screen has closed.
  m_clock.leaderDecides();
  leaveServerRoom();
  if (auto* const list = kv_WakeScreen<MultiMatch_UI>(UIFileCID::MultiMatch)) list->onDeActiveTimeOut();
}

void Multi_WaitRoom_UI::OnClickActionPlay() {
  if (m_eBtnMode == BTNMODE_INVITE) return;
  // With no null among the records every visitor's place is taken and the check goes out at once.
  // With two others and one free place the leader is asked first, and the wait for the leader ends
  // only with the answer, so it can still run out while the question is open.
  if (std::ranges::find(m_vecOtherUser, nullptr) == m_vecOtherUser.end()) return sendReadyCheck();
  m_question.close();
  m_question = kv_DialogCloser::ask(
      localText(TID::MULTIWAITROOM_WARNSTART_01), localText(TID::MULTIWAITROOM_WARNSTART_02),
      {this, [this] { m_clock.leaderDecides(), sendReadyCheck(); }}, localText(TID::MULTIWAITROOM_WARNSTART_03));
}

void Multi_WaitRoom_UI::sendReadyCheck() {
  kv_MissionHelper::SendReadyCheck();
  // Shuts the start button so that a second click cannot send the check again. The countdown
  // itself waits for ImmediateMissionStart().
  DeactiveAllButton(true);
}

void Multi_WaitRoom_UI::DeactiveAllButton(bool isLeader) {
  // Only for a leader is the start button swapped for its inactive twin; a visitor has no start
  // button to replace.
  if (isLeader) {
    m_Btn_ActionPlay->setVisible(false);
    m_Btn_ActionNonActive->setVisible(true);
  }
  for (const auto& button : {m_Btn_Exit, m_Btn_ChangeAuto, m_Btn_SelectPartner}) button->SetEnable(false);
  for (const auto& button : {m_Btn_Exit, m_Btn_ActionPlay, m_Btn_ActionNonActive}) button->SetInputEnable(false);
}

// --- The countdown ---

void Multi_WaitRoom_UI::ImmediateMissionStart() {
  // A repeated call changes nothing, neither during the countdown nor while the mission loads.
  if (m_clock.isCounting() || m_bStart) return;
  m_clock.start();
  // Also leaves BTNMODE_INVITE. The clock is counting by now, so mayInvite() refuses to open the
  // list again.
  closeInviteList();
  for (ReadyItem& panel : m_vec_Visit) panel.stopInviting();
  m_lb_AlarmTitle->setVisible(true);
  m_lb_DoingDesc->setVisible(false);
  DeactiveAllButton(false);
  // Fills the title in the same frame in which it becomes visible, rather than showing its former
  // text until the next Update().
  UpdateSecView();
}

void Multi_WaitRoom_UI::UpdateSecView() {
  if (!m_clock.isCounting()) return;
  const int left = m_clock.secondsLeft();
  m_lb_AlarmTitle->setText(kv_TextL10N::INST().GetFormat(TID::MULTIWAITROOM_SOONSTART, left));
  // Repeated in each frame below 5 seconds, so a picker that is opened late is closed as well.
  if (left < PICKER_CLOSES_AT) ForceCloseFellowSelect();
  else if (left <= PICKER_COUNTS_FROM) DisplayRemainTimeToPartnerSeletingUser(left);
  if (left > 0) return;
  // With the clock stopped, later frames return at the top and the loading is asked for once.
  // m_bStart is set before changePlace(), so that the room's closing does not tell the server that
  // the player leaves.
  m_clock.stop();
  m_bStart = true;
  // The callback holds a reference, which keeps the room alive until it has run.
  changePlace([room = kv_Ref(this)] { room->Func_LoadMissionPlay(); });
}

void Multi_WaitRoom_UI::DisplayRemainTimeToPartnerSeletingUser(int leftTime) {
  FellowSwitch_Main_UI* const partners = partnerScreen();
  // m_lastTime changes only when a number was really shown. A picker opened at 8 seconds therefore
  // gets its 3 in the next frame, not with the next second.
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
  // The records are copied into the callback, so closing the room, which empties m_vecOtherUser,
  // does not take them from the party. The player's number is static and needs no capture.
  enterMultiMission(mission, [users = GetOtherUsers()](MissionParty& party) {
    party.SetUserPlayerInfo(m_PlayerUserNumber);
    for (const auto& user : users)
      if (user) party.SetOtherUserNumber(*user);
  });
}

// --- Partners ---

void Multi_WaitRoom_UI::OnClickSelectPartner() {
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::FellowSwitching)) return;
  auto* const partners = kv_WakeScreen<FellowSwitch_Main_UI>(UIFileCID::FellowSwitching);
  const CPartnerData* const partner = kv_UserDB::FellowModel().GetPartnerData();
  // A partner whose UID or CID is 0 counts as none, and the picker stays closed.
  if (partners && partner && partner->m_PartnerData.m_FellowUID != 0 && partner->m_PartnerData.m_FellowCID != 0)
    partners->ActivateChangeFellowUI(&partner->m_PartnerData);
}

void Multi_WaitRoom_UI::SetShowSelecting(std::uint32_t userUid, bool bShow) {
  // The leader's panel is tried first, then those of the visitors; an id that is on none of them
  // is ignored. It must not be 0, which is also the m_Uid of a free panel.
  if (m_item_Learder.m_Uid == userUid) return m_item_Learder.SetSelectingPartnerNotice(bShow);
  const auto panel = std::ranges::find(m_vec_Visit, userUid, &ReadyItem::m_Uid);
  if (panel != m_vec_Visit.end()) panel->SetSelectingPartnerNotice(bShow);
}

void Multi_WaitRoom_UI::UpdatePartnerIcon() {
  m_item_Learder.UpdatePartnerIcon();
  for (ReadyItem& panel : m_vec_Visit) panel.UpdatePartnerIcon();
}

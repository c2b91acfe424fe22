/*
 * Gathers the votes on another run and leads to one of two endings. Votes from before the screen
 * was active wait in m_early, and ActivedCall applies them once the rows are filled from the
 * running mission's party. Later ones go through ContinueAccept, which marks rows and sends a
 * ready check after the last. m_bContinueCanceled and missionStartSignal shut each other out: no
 * restart follows a cancel, and no cancel follows a restart. SetResultContinueInfo must come
 * before any vote is sent, since its mission number goes along.
 */
#include "game/multiplayer/continue_vote_screen.h"

#include <algorithm>

#include "base/events/event_helper.h"
#include "base/time/time_helper.h"
#include "data/constants/const_tids.h"
#include "game/battle/step_mission_play.h"
#include "game/multiplayer/multi_mission.h"
#include "game/places/mission_requests.h"
#include "game/results/step_mission_result_success.h"
#include "game/scenes/panel.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/place_change.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"
#include "ui/controls/image_material.h"
#include "ui/popups/dialog_closer.h"
#include "ui/text/text_label.h"

using qd_UIDataSettingHelper::localText;

namespace {

constexpr int TIME_SECONDS = 30;
constexpr int EARLY_CANCEL_MS = 3000;  // the player sees first who was there

// Behind the loading screen. The old scene still knows the party, and goes with all screens.
void Func_LoadMissionPlay(int missionCid) {
  const Step_MissionPlay* const before = Step_MissionPlay::running();
  if (!before) return kv_MissionHelper::SendWaitingExit();  // the player has been taken elsewhere meanwhile
  // Copied before enterMultiMission, because the party belongs to the old scene. The callback
  // holds this list by reference, so it must run before this function returns.
  std::vector<MultiUserInfo> others;
  std::ranges::copy(before->party().presentUsers(), std::back_inserter(others));
  enterMultiMission(missionCid, [&others, number = before->party().GetPlayerUserNumber()](MissionParty& party) {
    party.SetPlayerUserNumber(number);
    for (const MultiUserInfo& user : others)
      party.SetOtherUser(user.m_infoUID, user.m_infoUserNumber, user.UserData, user.WeaponItemCID);
  });
}

}  // namespace

// --- A row ---

void MissionResultContinue::UserSlot::bind(kv_CustomIdProvider& screen, int number) {
  // The layout numbers its rows: for row 2, ID_Check_ becomes ID_Check_2.
  const auto id = [suffix = std::to_string(number)](std::string_view name) { return std::string(name) + suffix; };
  card.bind(screen, {.classIcon = id("ID_PlayerIcon_"),
                     .dragonIcon = id("ID_PlayerIconDragon_"),
                     .elementIcon = id("ID_PlayerIconElement_"),
                     .partnerIcon = id("ID_FellowIcon_"),
                     .noPartner = id("ID_PlayerLabel_NoPartner_"),
                     .classLevel = id("ID_PlayerClassLv_"),
                     .dragonLevel = id("ID_PlayerDragonLv_"),
                     .level = id("ID_PlayerLv1_"),
                     .name = id("ID_PlayerName_"),
                     .comment = id("ID_PlayerComment_")});
  screen.bind(id("ID_PlayerState_"), m_grpPlayer);
  screen.bind(id("ID_PlayerEmpty_"), m_gprEmpty);
  screen.bind(id("ID_Check_"), m_img_CheckBtn);
  screen.Set_UILabelText(id("ID_FellowLv_"), "");
}

// User 0 marks the row as empty, and accepted() waits for no empty row.
void MissionResultContinue::UserSlot::InitSlotItem() {
  card.clear();
  show(0);
}

// Each new occupant starts without a vote, so a mark left by the one before can't count for the
// next.
void MissionResultContinue::UserSlot::show(std::uint32_t userId) {
  nUserID = userId;
  bReadyOK = false;
  m_grpPlayer->setVisible(userId != 0);
  m_gprEmpty->setVisible(userId == 0);
  m_img_CheckBtn->setVisible(false);
}

// bReadyOK is what accepted() counts. The check mark alone proves nothing, as the player's own tap
// shows it earlier.
void MissionResultContinue::UserSlot::accept() {
  m_img_CheckBtn->setVisible(true);
  bReadyOK = true;
}

// --- Life ---

void MissionResultContinue::SetResultContinueInfo(int missionCid, bool testDrive) {
  m_cidMission = missionCid;
  m_bTestDrive = testDrive;
}

void MissionResultContinue::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  isPatternBG = true;
  modeless = false;
  for (int number = 0; number < int(m_vec_Users.size()); ++number) {
    // The controls must be bound first, since InitSlotItem already hides and shows them.
    m_vec_Users[std::size_t(number)].bind(*this, number);
    m_vec_Users[std::size_t(number)].InitSlotItem();
  }
  bind("ID_SecTime", m_lb_SecView);
  onClick("ID_EXIT", [this] { vote(false); });
  onClick("ID_ActionPlay", [this] {
    m_vec_Users[0].m_img_CheckBtn->setVisible(true);  // it counts once the server says so
    vote(true);
  });
}

void MissionResultContinue::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  m_secStartSelect = qd_TimeHelper::GetTickCount();
  m_bSelectLimit = true;
  m_bContinueCanceled = false;
  // Must come before the early votes: it empties all rows, and marks set earlier would be lost.
  SetUserField();
  // The exchange leaves m_early empty, so opening the screen again doesn't count the same votes
  // twice.
  for (const Vote& vote : std::exchange(m_early, {})) applyEarly(vote);
}

void MissionResultContinue::SetUserField() {
  for (UserSlot& slot : m_vec_Users) slot.InitSlotItem();
  m_vec_Users[0].card.showPlayer();
  m_vec_Users[0].show(kv_UserDB::UserStatusModel().UID());
  SetOtherUser();
}

void MissionResultContinue::SetOtherUser() {
  const Step_MissionPlay* const mission = Step_MissionPlay::running();
  // Without the mission the rows of the others stay empty.
  if (!mission) return;
  auto slot = m_vec_Users.begin() + 1;
  for (const MultiUserInfo& user : mission->party().presentUsers()) {
    // Three rows are left beside the player's own. Further users are not shown.
    if (slot == m_vec_Users.end()) return;
    slot->card.show(user.UserData, user.WeaponItemCID);
    slot->show(user.m_infoUID);
    ++slot;
  }
}

// --- The player's own vote ---

void MissionResultContinue::Update(double elapsed) {
  kv_CoreLayerUI::Update(elapsed);
  if (m_bSelectLimit) SelectTimeLimit();
}

// Whoever has accepted declines too, when the others take too long.
void MissionResultContinue::SelectTimeLimit() {
  // Whole seconds are cut off: after 12,400 ms 12 have passed and 18 are left. At 29,999 ms there
  // is still 1, and at 30,000 ms the vote goes out.
  const int left = TIME_SECONDS - int((qd_TimeHelper::GetTickCount() - m_secStartSelect) / 1000);
  // A slow frame may land beyond the limit, and the label must not go below 0.
  showSeconds(std::max(left, 0));
  if (left > 0) return;
  // Cleared first, or Update would send another refusal in each frame that follows.
  m_bSelectLimit = false;
  vote(false);
}

void MissionResultContinue::showSeconds(int seconds) {
  // Update comes here every frame, but the text is built only when the number changes. The initial
  // -1 makes the first one count.
  if (std::exchange(m_shownSeconds, seconds) == seconds) return;
  m_lb_SecView->setText(localText(kv_ConstTIDs::MISSION_CONTINUE_QUE) + std::to_string(seconds) +
                        localText(kv_ConstTIDs::ITEMDETAIL_SKILL_SECOND));
}

void MissionResultContinue::vote(bool accept) {
  disableButtons();
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_MISSION_CONSECUTIVE_REQ{m_cidMission, accept});
}

void MissionResultContinue::disableButtons() {
  for (const std::string_view id : {"ID_EXIT", "ID_ActionPlay"}) {
    Set_UIEnable(id, false);
    Set_UIControlInputEnable(id, false, false);
  }
}

// --- Everybody's ---

void MissionResultContinue::BeforeData(std::uint32_t userId, bool accept, bool closed) {
  m_early.push_back({userId, accept, closed});
}

void MissionResultContinue::applyEarly(const Vote& vote) {
  const bool isPlayer = vote.userId == m_vec_Users[0].nUserID;
  if (vote.accept || isPlayer) accepted(vote.userId);
  // The delay runs from the opening of the screen, where early votes are applied, not from when
  // the vote came in. Someone who accepted and then left gets the mark and still ends it.
  if (!isPlayer && (vote.closed || !vote.accept))
    qd_EventHelper::DispatchEvent(EARLY_CANCEL_MS, {this, [this] { ContinueBeforeCancel(); }});
}

// An unknown user marks nothing, and 0 is turned away because it would match the empty rows. With
// two users, rows 2 and 3 are empty and count as done, so the answer is true once rows 0 and 1 are
// ready.
bool MissionResultContinue::accepted(std::uint32_t userId) {
  for (UserSlot& slot : m_vec_Users)
    if (userId != 0 && slot.nUserID == userId) slot.accept();
  return std::ranges::all_of(m_vec_Users, [](const UserSlot& slot) { return slot.nUserID == 0 || slot.bReadyOK; });
}

void MissionResultContinue::ContinueAccept(std::uint32_t userId, bool accept, bool closed) {
  // Having left weighs more than an accepted vote.
  if (closed || !accept) return ContinueAccept_Ex();
  if (!accepted(userId)) return;
  // The clock must stop here, or it could still send a refusal while the next run is prepared.
  m_bSelectLimit = false;
  kv_MissionHelper::SendReadyCheck();
}

// Also tells the server that the player leaves, which ContinueBeforeCancel does not do.
void MissionResultContinue::ContinueAccept_Ex() {
  if (!mayCancel()) return;
  kv_MissionHelper::SendWaitingExit();
  openCancelPopup();
}

void MissionResultContinue::ContinueBeforeCancel() {
  if (mayCancel()) openCancelPopup();
}

// Once, and not when the next run is on its way.
bool MissionResultContinue::mayCancel() {
  // Not a mere question: past this line the clock stops, even if the answer is no because the
  // metropolis is already running.
  if (m_bContinueCanceled || missionStartSignal) return false;
  m_bSelectLimit = false;
  return !Step_MetroPolis::running();
}

// There is no other way out.
void MissionResultContinue::openCancelPopup() {
  // Set before the popup opens, so a further refusal finds it and opens no second one.
  m_bContinueCanceled = true;
  disableButtons();
  const auto told = kv_DialogCloser::tell("", localText(kv_ConstTIDs::MISSION_CONTINUE_CANCEL),
                                          localText(kv_ConstTIDs::BTN_OK), {this, [this] { leave(); }});
  // Without a dialog there is no button to tap, so the player leaves at once.
  if (!told.dialog()) leave();
}

void MissionResultContinue::leave() {
  // Asked again here, since the metropolis may have begun while the popup was waiting for its tap.
  if (!Step_MetroPolis::running()) Step_MissionResult_Success::OnExitMission(std::uint32_t(m_cidMission), m_bTestDrive);
}

// --- The next run ---

void MissionResultContinue::MissionReStart() {
  // The signal is set only if nothing was cancelled, as the left side is judged first. A repeated
  // call finds it set and stops.
  if (m_bContinueCanceled || std::exchange(missionStartSignal, true)) return;
  m_bSelectLimit = false;
  disableButtons();
  // The number is copied into the callback, which must not reach back to this screen: it goes with
  // the old scene.
  changePlace([mission = m_cidMission] { Func_LoadMissionPlay(mission); });
}

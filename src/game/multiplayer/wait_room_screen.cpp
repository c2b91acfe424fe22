/*
 * Runs the wait room screen from opening to closing. Notices from the server change m_members,
 * which holds the seats, and m_vecOtherUser, which holds the other users' records; showMembers()
 * then brings the panels into line with both. SetMissionInfo() sets the mission, the mode and the
 * role that ActivedCall() needs for the buttons, and notices that come in between wait in a list
 * until Update() plays them. The flag m_bMissionCreate decides whether leaving has to be told to
 * the server, and m_bStart blocks leaving once the mission loads.
 */
#include "game/multiplayer/wait_room_screen.h"

#include <algorithm>
#include <ranges>

#include "data/constants/const_tids.h"
#include "data/enums/screen_ids.h"
#include "data/tables/world/mission_tables.h"
#include "engine/core_engine.h"
#include "engine/keyboard.h"
#include "game/actors/players/multiplayer/multi_user.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/menu/hud_manager.h"
#include "game/menu/navi_handler.h"
#include "game/multiplayer/invitation_screens.h"
#include "game/multiplayer/match_list_screen.h"
#include "game/multiplayer/platform_question.h"
#include "game/places/mission_requests.h"
#include "game/scenes/panel.h"
#include "game/scenes/step_switching_screen.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "objects/client_state.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"
#include "ui/animation/animator.h"
#include "ui/controls/bitmap_button.h"
#include "ui/documents/data_forms.h"
#include "ui/text/text_label.h"
#include "ui/ui_mgr.h"

using qd_UIDataSettingHelper::localText;
using qd_UIDataSettingHelper::SetEnableUI;
using TID = kv_ConstTIDs;

namespace {

using Notice = std::function<void(Multi_WaitRoom_UI&)>;
// The three states differ: without a list whenOpen() runs a notice at once, an empty list means
// that a room is opening and nothing has come yet, and a filled one holds the notices in the order
// in which they came.
auto& kept = kv_ClientState<std::optional<std::vector<Notice>>>();  // while a room opens

std::uint32_t playerUid() { return kv_UserDB::UserStatusModel().UID(); }

template <class Receiver>
void tell(UIFileCID screen, void (Receiver::*operation)()) {
  if (Receiver* const receiver = kv_WakeScreen<Receiver>(screen)) (receiver->*operation)();
}

// The look and the input are separate switches. DeactiveAllButton() sets them apart from each
// other, so both have to be set here to bring a button back.
void enable(kv_BitmapButton& button, bool isEnabled) {
  button.SetEnable(isEnabled);
  button.SetInputEnable(isEnabled);
}

}  // namespace

Multi_WaitRoom_UI::Multi_WaitRoom_UI() {
  modeless = false;
  isPatternBG = true;
  SetFullScreen(true);
  // The back key takes the same way as the exit button, so it is ignored in the same cases.
  SetBackKey(BackKeyHelper::BackKeyBreakFunction({this, [this] { OnClickExit(); }}));
}

void Multi_WaitRoom_UI::InitializedCall() {
  kv_CoreLayerUI::InitializedCall();
  bind("ID_EXIT", m_Btn_Exit);
  bind("ID_SelectPartner", m_Btn_SelectPartner);
  bind("ID_ActionPlay", m_Btn_ActionPlay);
  bind("ID_ActionPlay_NonActive", m_Btn_ActionNonActive);
  bind("ID_ChangeAuto", m_Btn_ChangeAuto);
  bind("ID_AlarmTitle", m_lb_AlarmTitle);
  bind("ID_DoingDesc", m_lb_DoingDesc);
  // Both places are read before ButtonRePosition() moves the start buttons. Read later, they could
  // be places to which a button had already been moved.
  m_startPlace = m_Btn_ActionPlay->local_x();
  m_changePlace = m_Btn_ChangeAuto->local_x();
  for (const auto& label : {m_lb_AlarmTitle, m_lb_DoingDesc}) label->setText(""), label->setVisible(false);
  m_item_Learder.bindLeader(*this);
  for (int slot = 0; slot < SLOTS; ++slot) m_vec_Visit.at(std::size_t(slot)).bindVisitor(*this, slot);

  const kv_UIHandler onInvite{this, [this] { OnClickInviteFriend(); }};
  // The last three entries share one handler because the list of friends is the same whichever of
  // them is used; no slot number is passed on.
  DataFormContainer().setEventFormSource({{this, [this] { OnClickExit(); }},
                                          {this, [this] { OnClickSelectPartner(); }},
                                          {this, [this] { OnClickActionPlay(); }},
                                          {this, [this] { OnClickChangeAuto(); }},
                                          onInvite,
                                          onInvite,
                                          onInvite});
}

void Multi_WaitRoom_UI::dispose() {
  // Func_LoadMissionPlay() can still run after this, through the reference that UpdateSecView()
  // hands on. It tests this pointer for null.
  m_missionInfo = nullptr;
  m_vecOtherUser = {};
  kv_CoreLayerUI::dispose();
}

// --- Opening ---

void Multi_WaitRoom_UI::openAsGuest(const kv_MissionExInfoType& info) {
  kv_UIMgr& screens = *kv_UIMgr::INST;
  NaviHandler::INSTANCE().OnUI_Root(false);  // where its exit leads. A room that is open closes, and forgets its users
  // In this mode SetMissionInfo() seats nobody and sends no request, so the platform argument has
  // no effect. The player and the others get their seats from SetOtherUserInfo().
  screens.ckey_active<Multi_WaitRoom_UI>(UIFileCID::MultiReady, &screens, [&info](Multi_WaitRoom_UI& room) {
    room.SetMissionInfo(info, WAIT_MODE_FRIEND, true, ON_MODE_INVITE);
  });
  if (auto* const fade = kv_EngineINST->FindFromClass<Step_SwitchingScreen>())
    fade->Stop();  // from the world map to the town
}

// Only the address of info is kept, so the mission entry has to outlive its use by the room. The
// modes are stored before the panels and the role are set, since matchFreePanels() and
// isFriendRoom() read m_WaitOnMode.
void Multi_WaitRoom_UI::SetMissionInfo(const kv_MissionExInfoType& info, int waitMode, bool platform, int onMode) {
  if (kv_UIMgr::INST->isLeaving(GetID())) GetAnimator().StopAnimation(true);
  // A list that exists already is left alone: setting the mission again while the room opens must
  // not lose the notices kept so far.
  if (!kept) kept.emplace();
  kv_SwitchingFellowStatStorage::INST().RemoveAll();  // those of an earlier room
  m_missionInfo = &info;
  m_WaitOnMode = waitMode;
  m_readyOnMode = onMode;
  m_lb_AlarmTitle->setVisible(false);
  m_lb_DoingDesc->setVisible(true);
  m_lb_DoingDesc->setText(localText(TID::MULTIWAITROOM_DOING_ALARM));
  m_item_Learder.InitPlayerState();
  // In the player's own room the player takes the leader's seat at once. In an auto room setRole()
  // below still gets false, so no start button appears until the server names the player as leader
  // and placePlayer(true) runs.
  if (onMode == ON_MODE_SELF) m_members.enter(playerUid(), true);
  showMembers();
  matchFreePanels();
  UpdatePartnerIcon();
  m_eBtnMode = BTNMODE_AUTO;
  setRole(isFriendRoom() && onMode == ON_MODE_SELF);
  Set_UILabelText_Key("ID_TitleDesc",
                      std::uint32_t(isFriendRoom() ? TID::MULTIWAITROOM_INVITE_TITLE : TID::MULTIWAITROOM_AUTO_TITLE));
  // A friend room asks the server for nothing yet; its request goes out in InviteWaiting(), with
  // the names of the guests.
  if (!isFriendRoom()) kv_MissionHelper::Send_CreateMissionV3Req(info, platform);
}

void Multi_WaitRoom_UI::ActivedCall() {
  kv_CoreLayerUI::ActivedCall();
  // Cleared before ButtonRePosition() reads it. The leader of a friend room therefore begins with
  // the inactive start button and a matching button that takes no input.
  m_bMissionCreate = m_isAdmitted = false;
  ButtonRePosition();
  ChangeViewInviteState();
  m_bStart = false;
  armChatButton();
}

bool Multi_WaitRoom_UI::isOpen() const {
  return kv_UIMgr::INST->IsExistActivated(GetID()) && !kv_UIMgr::INST->isLeaving(GetID());
}

// True means that the notice was run or kept, not that it had an effect. While the list exists,
// notices are kept even if the room is already active, so that none overtakes an earlier one.
bool Multi_WaitRoom_UI::whenOpen(Notice notice) {
  if (kept) return kept->push_back(std::move(notice)), true;
  const kv_Ref room = kv_OpenScreen<Multi_WaitRoom_UI>(UIFileCID::MultiReady);
  if (!room || !room->isOpen()) return false;
  notice(*room);
  return true;
}

// In a frame of its own: a notice may close the room, which its activation would not allow.
void Multi_WaitRoom_UI::hearKeptNotices() {
  // The list is taken away before it is played. A notice that calls whenOpen() itself then runs at
  // once, instead of adding to the list that is being walked. The room is tested again before each
  // notice, as the one before may have closed it.
  const auto notices = std::exchange(kept, std::nullopt);
  if (!notices) return;
  for (const Notice& notice : *notices)
    if (isOpen()) notice(*this);
}

// --- Closing ---

void Multi_WaitRoom_UI::DeActivatingCall() {
  // The order matters: the kept notices are looked at before they are dropped, and
  // m_bMissionCreate must be settled before leaveServerRoom() reads it. The clock is reset after
  // that, since leaving may still stop it.
  kv_CoreLayerUI::DeActivatingCall();
  InviteCancel();
  if (kept && !kept->empty()) m_bMissionCreate = true;  // the server's word that it is so has come, but was not heard
  kept.reset();
  restoreHud();
  leaveServerRoom();
  m_members = {};
  showVisitors();  // the leader stays in view while the room closes
  m_vecOtherUser = {};
  m_nWaitReader = WAIT_READER_AUTO_VISIT;
  for (const auto& button : {m_Btn_Exit, m_Btn_ChangeAuto}) button->SetEnable(true);
  m_clock = {};
}

// With the match list active the HUD stays as it is, except in the metropolis after an auto room.
// Otherwise the town that is running decides, and if neither runs nothing is changed.
void Multi_WaitRoom_UI::restoreHud() const {
  HudManager& hud = HudManager::INSTANCE();
  const bool isInCity = Step_MetroPolis::running();
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::MultiMatch)) {
    if (isInCity && !isFriendRoom()) hud.ActiveHUD(HUDCID::Metropolis_Content);
  } else if (Step_Hometown::running()) {
    hud.ActiveHUD(HUDCID::HomeTown_Stage);
  } else if (isInCity) {
    hud.ActiveHUD(HUDCID::Metropolis_Stage);
  }
}

void Multi_WaitRoom_UI::leaveServerRoom() {
  // The exchange clears the flag, so OnClickExit() and the later DeActivatingCall() together send
  // one exit message at most. While the mission loads nothing is sent, though the flag is cleared
  // all the same.
  if (!std::exchange(m_bMissionCreate, false) || m_bStart) return;
  m_clock.stop();
  kv_MissionHelper::SendWaitingExit();
}

void Multi_WaitRoom_UI::OnClickExit() {
  // While the list of friends is open this does nothing; callers that must leave in any case close
  // the list first, as leaveWhateverIsOpen() does.
  if (m_eBtnMode == BTNMODE_INVITE || m_bStart) return;
  leaveServerRoom();
  if (m_readyOnMode == ON_MODE_SELF) return tell(UIFileCID::MultiMatch, &MultiMatch_UI::onDeActiveReady);
  tell(UIFileCID::MultiInvite, &Multi_Invite::onDeActiveReady);
}

void Multi_WaitRoom_UI::SwitchMissionCreate(bool create, int userNumber) {
  m_bMissionCreate = m_isAdmitted = create;
  m_PlayerUserNumber = userNumber;
}

// InviteWaiting() sets m_bMissionCreate before the answer comes, so that flag cannot tell the
// cases apart. m_isAdmitted can: a refused first request ends the visit, while a refused later
// invitation only brings the offers to invite back.
void Multi_WaitRoom_UI::onCreateRefused() { m_isAdmitted ? ChangeViewInviteState() : ExceptionReadyOut(); }

void Multi_WaitRoom_UI::ExceptionReadyOut() {
  leaveServerRoom();
  tell(UIFileCID::MultiMatch, &MultiMatch_UI::onDeActiveReady);
}

void Multi_WaitRoom_UI::ExceptionReadyOut1() {
  // Gets leaveServerRoom() past its first test even if no answer has set the flag. The test of
  // m_bStart still holds.
  m_bMissionCreate = true;
  ExceptionReadyOut();
}

// --- Buttons ---

void Multi_WaitRoom_UI::setRole(bool isLeader) {
  // The mode is read from m_WaitOnMode, so a caller that changes the mode has to do so before this
  // call.
  if (isFriendRoom()) m_nWaitReader = isLeader ? WAIT_READER_INVITE_CHIEF : WAIT_READER_INVITE_VISIT;
  else m_nWaitReader = isLeader ? WAIT_READER_AUTO_CHIEF : WAIT_READER_AUTO_VISIT;
}

// From left to right: leave, partner, matching, start. A start that is not possible yet is drawn in its place.
void Multi_WaitRoom_UI::ButtonRePosition() {
  SetEnableUI(m_Btn_Exit.get(), true);
  enable(*m_Btn_Exit, true);
  // With a single fellow there is nobody to change to.
  enable(*m_Btn_SelectPartner, kv_UserDB::FellowModel().GetFellowNum() >= 2);

  // For example, a friend room's leader who has invited nobody has invites true and starts false:
  // the inactive start is shown at m_startPlace, beside a disabled matching button. For an auto
  // room's leader invites is false and starts true, so the start moves to m_changePlace, where the
  // hidden matching button was.
  const bool invites = m_nWaitReader == WAIT_READER_INVITE_CHIEF;
  const bool starts = m_nWaitReader == WAIT_READER_AUTO_CHIEF || (invites && m_bMissionCreate);
  SetEnableUI(m_Btn_ActionPlay.get(), starts);
  m_Btn_ActionNonActive->setVisible(invites && !starts);
  m_Btn_ActionNonActive->SetInputEnable(false);
  m_Btn_ChangeAuto->setVisible(invites);
  enable(*m_Btn_ChangeAuto, invites && starts);
  for (const auto& start : {m_Btn_ActionPlay, m_Btn_ActionNonActive})
    start->setLocal_x(invites ? m_startPlace : m_changePlace);
  // Comes last because the lines above switch buttons on again, which a change of leader during
  // the countdown would otherwise leave so.
  if (m_clock.isCounting()) DeactiveAllButton(starts);
}

void Multi_WaitRoom_UI::ChangeViewInviteState() {
  // Cleared even during the countdown, when the panels themselves are left as they are.
  m_awaitsReplies = false;
  if (m_clock.isCounting()) return;
  if (!isFriendRoom()) return matchFreePanels();
  for (ReadyItem& panel : m_vec_Visit)
    if (panel.m_Uid == 0) panel.DoInvite();
}

// --- Users who come and go ---

void Multi_WaitRoom_UI::SetOtherUserInfo(const CUserData& userinfo, int userNumber,
                                         const CEquipItemData* weaponItemData, std::uint32_t hostUid) {
  // A user who is here already, or for whom no place is free, is ignored. The player is seated in
  // m_members but gets no record in m_vecOtherUser; show() relies on that to tell the player from
  // the others.
  const std::uint32_t uid = userinfo.m_ActorBasicInfo.m_uid;
  // With user 7 as leader, a notice that names host 7 adds to the present room, while one that
  // names host 9 empties both the seats and the records first.
  const bool leads = hostUid == uid;
  // Whoever comes under another leader comes to another room: the server has left the former one.
  if (leader() != 0 && leader() != hostUid) m_members = {}, m_vecOtherUser = {};
  if (uid == playerUid()) {
    m_members.enter(uid, leads);
    return placePlayer(leads);
  }

  const auto place = std::ranges::find(m_vecOtherUser, nullptr);
  if (recordOf(uid) || place == m_vecOtherUser.end()) return;
  const auto user = kv_MakeEntity<MultiUser>(uid, userinfo.m_ActorBasicInfo.m_cid, userinfo.m_nClass, userinfo.m_sLevel,
                                             userinfo.m_sClassLevel, userinfo.m_sGender, userinfo.m_wstrUserName,
                                             weaponItemData ? std::optional(*weaponItemData) : std::nullopt);
  if (!user) return;
  user->m_gender = userinfo.m_sGender;
  user->m_userNumber = userNumber;
  user->m_cUser = userinfo;
  *place = user;
  // The record is stored by now because showMembers() looks it up through recordOf(). Without it
  // show() would draw the newcomer as the player.
  m_members.enter(uid, leads);
  showMembers();
}

void Multi_WaitRoom_UI::placePlayer(bool isLeader) {
  showMembers();
  // Only the leader of an auto room is given a time limit, which CheckLeaderTime() watches; in a
  // friend room the leader may wait for guests.
  if (isLeader && !isFriendRoom()) m_clock.leaderWaits();
  setRole(isLeader);
  ButtonRePosition();
}

void Multi_WaitRoom_UI::WaitOutUser(std::uint32_t userId) {
  kv_Ref<MultiUser>* const user = recordOf(userId);
  // The player's own id ends here too, as recordOf() knows just the others, and so does a repeated
  // notice about the same user.
  if (!user) return;
  // Asked before leave(), after which the seat may have passed on. A friend room ends with its
  // leader, unless the mission is loading; an auto room goes on.
  const bool hasLed = leader() == userId;
  m_members.leave(userId);
  showMembers();
  *user = nullptr;
  if (hasLed && isFriendRoom() && !m_bStart) return endWithLeader();
  // The place of one who has left offers nothing, so those of all would leave nobody to invite.
  if (!m_awaitsReplies && std::ranges::none_of(m_vec_Visit, &ReadyItem::invites)) ChangeViewInviteState();
}

void Multi_WaitRoom_UI::SwapLeader(std::uint32_t hostUid) {
  // The result is read back from leader(), so an id without a seat changes no panel. If the player
  // is named, placePlayer() also brings the leader's buttons and, in an auto room, the time limit.
  m_members.lead(hostUid);
  if (leader() != hostUid) return;  // nobody whom the room knows
  hostUid == playerUid() ? placePlayer(true) : showMembers();
}

// Gives the address of the place in the array, not a copy, so that WaitOutUser() can empty it. The
// array has a fixed size, so the address stays valid while the room exists.
kv_Ref<MultiUser>* Multi_WaitRoom_UI::recordOf(std::uint32_t userUid) {
  const auto found =
      std::ranges::find_if(m_vecOtherUser, [=](const auto& user) { return user && user->m_uid == userUid; });
  return found == m_vecOtherUser.end() ? nullptr : &*found;
}

bool Multi_WaitRoom_UI::isHere(std::string_view name) const {
  return std::ranges::any_of(m_vecOtherUser, [&](const auto& user) { return user && user->Name() == name; });
}

void Multi_WaitRoom_UI::showMembers() {
  if (m_item_Learder.m_Uid != leader()) show(m_item_Learder, leader());
  showVisitors();
}

void Multi_WaitRoom_UI::showVisitors() {
  for (int seat = 0; seat < SLOTS; ++seat) {
    ReadyItem& panel = m_vec_Visit.at(std::size_t(seat));
    const std::uint32_t visitor = m_members.visitor(seat);
    // A seat whose user is the same keeps what its panel shows. Otherwise each arrival would undo
    // the offers to invite on the free panels.
    if (panel.m_Uid == visitor) continue;
    panel.InitGroupState();
    show(panel, visitor);
    if (visitor == 0) panel.DoMatch(m_WaitOnMode);
    else panel.DoPlayerView(), panel.showReadyCheck();
  }
}

void Multi_WaitRoom_UI::show(ReadyItem& panel, std::uint32_t userUid) {
  // Three cases: 0 clears the panel, an id with a record shows that user, and any other id is
  // taken for the player.
  if (userUid == 0) return panel.InitPlayerState();
  const kv_Ref<MultiUser>* const other = recordOf(userUid);
  other ? panel.show(**other) : panel.showPlayer();
  // The clock remembers who is picking a partner, so the notice follows a user to another panel.
  panel.SetSelectingPartnerNotice(m_clock.isPicking(userUid));
}

void Multi_WaitRoom_UI::matchFreePanels() {
  for (ReadyItem& panel : m_vec_Visit)
    if (panel.m_Uid == 0) panel.DoMatch(m_WaitOnMode);
}

void Multi_WaitRoom_UI::endWithLeader() {
  kv_DialogCloser::tell("", localText(TID::MULTIREADER_OUT), localText(TID::BTN_OK));
  leaveWhateverIsOpen();
}

// The server forgets who has lost it, and a new connection would not bring the player back here.
void Multi_WaitRoom_UI::endWithConnection() {
  // Cleared first, so that leaveServerRoom() does not try to send over the lost connection.
  m_bMissionCreate = false;
  leaveWhateverIsOpen();
}

void Multi_WaitRoom_UI::leaveWhateverIsOpen() {
  // Also takes the room out of BTNMODE_INVITE, in which OnClickExit() would return at once.
  closeInviteList();
  OnClickExit();
}

// --- Inviting, and matching instead ---

bool Multi_WaitRoom_UI::mayInvite() const { return isFriendRoom() && !m_clock.isCounting() && !m_bStart; }

void Multi_WaitRoom_UI::closeInviteList() {
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiFriend);
  InviteCancel();
}

void Multi_WaitRoom_UI::OnClickInviteFriend() {
  if (m_eBtnMode == BTNMODE_INVITE || !mayInvite()) return;
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiFriend);
  kv_UIMgr::INST->ckey_active(UIFileCID::MultiFriend);
  // Set after an earlier list has been closed, since the list ends with a call that sets
  // BTNMODE_AUTO. Until then exit, start and matching do nothing.
  m_eBtnMode = BTNMODE_INVITE;
}

void Multi_WaitRoom_UI::InviteWaiting(const std::vector<std::string>& friendNames) {
  // Reset before the returns below, or the buttons would stay blocked. mayInvite() is asked again
  // because the countdown may have begun while the list was open.
  m_eBtnMode = BTNMODE_AUTO;
  if (!m_missionInfo || !mayInvite()) return;
  CPacket_CREATE_MISSION_V3_REQ request{.m_Mission = m_missionInfo->m_cidKey, .m_bPlatformMatching = true};
  for (const std::string& name : friendNames)
    if (!isHere(name)) request.m_GuestFriendNameVec.push_back({name});  // some come while the list is open
  // If two names were picked and one of them has come meanwhile, only the other is asked for. If
  // none is left, nothing is sent and the panels keep their offers.
  if (request.m_GuestFriendNameVec.empty()) return;
  matchFreePanels();
  // While this holds, WaitOutUser() does not bring the offers back when somebody leaves;
  // ChangeViewInviteState() ends it.
  m_awaitsReplies = true;
  kv_NetworkUtil::PhysicalSocket().Send(request);
  // Set without waiting for the answer, so that closing the room meanwhile still tells the server.
  m_bMissionCreate = true;
}

void Multi_WaitRoom_UI::OnClickChangeAuto() {
  if (m_eBtnMode == BTNMODE_INVITE) return;
  // A second click replaces the open question. The answer only sends the request; the room keeps
  // its mode until ChangeAutoWait() is called.
  m_question.close();
  const auto change = [](bool all) { kv_NetworkUtil::PhysicalSocket().Send(CPacket_MISSION_CHANGE_MATCHING_REQ{all}); };
  m_question = kv_AskPlatforms({this, change});
}

void Multi_WaitRoom_UI::ChangeAutoWait() {
  closeInviteList();
  // The role is read before the mode changes and set after it. A leader with
  // WAIT_READER_INVITE_CHIEF thus becomes WAIT_READER_AUTO_CHIEF, and ButtonRePosition() can then
  // offer the start.
  const bool isLeader = m_nWaitReader == WAIT_READER_INVITE_CHIEF || m_nWaitReader == WAIT_READER_AUTO_CHIEF;
  m_WaitOnMode = WAIT_MODE_AUTO;
  setRole(isLeader);
  ButtonRePosition();
  matchFreePanels();
}

// --- Each frame ---

void Multi_WaitRoom_UI::Update(double elapsed) {
  // Keeps the room alive to the end of the frame, even if a notice or an exit within it drops the
  // last other reference.
  const kv_Ref held(this);
  kv_CoreLayerUI::Update(elapsed);
  // Comes before the test of the connection, as a kept notice may be what sets m_bMissionCreate.
  hearKeptNotices();
  if (m_bMissionCreate && !kv_NetworkUtil::PhysicalSocket().Connected()) return endWithConnection();
  keepChatOnTop(elapsed);
  UpdateSecView();
  CheckLeaderTime();
}

int Multi_WaitRoom_UI::OnKeyboardEventProc(kv_Keyboard& keyboard, kv_InputDevice& device) {
  constexpr int KEY_A = 65;
  const int answer = kv_CoreLayerUI::OnKeyboardEventProc(keyboard, device);
  if (keyboard.IsKeyDownOnce(KEY_A)) armChatButton();
  return answer;
}

// Two timers work in turn: one looks whether the room covers the chat, the other raises the chat a
// little later. With frames of 0.25 seconds and both at zero, the look comes in the sixth frame
// and the chat is raised in the eighth, because both limits must be exceeded, not just reached.
void Multi_WaitRoom_UI::keepChatOnTop(double elapsed) {
  constexpr double LOOKS_AFTER = 1, RAISES_AFTER = 0.5;  // seconds
  if (m_ElapsedCheckInterval > LOOKS_AFTER) {
    m_ElapsedCheckInterval = 0;
    if (isOverChat()) armChatButton();
  } else {
    m_ElapsedCheckInterval += elapsed;
  }
  // The second timer advances only while the chat button is armed, and arming it again starts the
  // delay anew.
  if (!m_bAcitveChatButton || (m_UpdateChatButtonTick += elapsed) <= RAISES_AFTER) return;
  m_bAcitveChatButton = false;
  HudManager::INSTANCE().ActiveHUDItem(HudItemId::CHAT);  // which brings it to the top
}

// Walks the active screens from the last to the first, and whichever of the two comes up first
// decides: with the room before the chat in the list the answer is false, with the chat before the
// room it is true.
bool Multi_WaitRoom_UI::isOverChat() const {
  const HudItem* const item = HudManager::INSTANCE().GetHUDItem(HudItemId::CHAT);
  const kv_CoreLayerUI* const chat = item ? item->HUDItemUI() : nullptr;
  for (const auto& screen : kv_UIMgr::INST->ActivatedUIs() | std::views::reverse)
    if (screen.get() == chat || screen.get() == this) return screen.get() == this;
  return false;
}

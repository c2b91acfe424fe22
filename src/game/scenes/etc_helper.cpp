/*
 * Holds one shared block of run-time state and the functions that read and change it: the chat
 * word filter, the ticker's disconnection flag, a pending invitation and the login bonus. Callers
 * store values here in one place and fetch them in another, so the getters give whatever was last
 * set, or the defaults after a reset. Only the word list loads itself on first use. The ticker
 * functions look their screen up again on each call and do nothing without it.
 */
#include "game/scenes/etc_helper.h"

#include "data/constants/const_vars.h"
#include "data/enums/screen_ids.h"
#include "data/tables/client/word_filter.h"
#include "engine/core_engine.h"
#include "engine/keyboard.h"
#include "files/local_storage.h"
#include "game/login/server_login.h"
#include "game/multiplayer/invitation.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/scenes/navigation/navi_handler.h"
#include "game/scenes/startup/loading_bar_helper.h"
#include "game/scenes/ticker/system_message_screen.h"
#include "game/town/step_metropolis.h"
#include "protocol/messages/login_messages.h"
#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

namespace EtcHelper {
namespace {

struct State {
  std::optional<WordFilter> words;
  bool hasMasked = false;
  bool hasToldDisconnection = false;
  CPacket_INVITE_GUEST_CONFIRM_REQ invitation;
  bool isFollowingInvitation = false, hasBegunLogin = false;
  int hostServer = 1;
  CPacket_DAILY_LOGIN_REWARD_NOTIFY bonus;
  bool isBonusDue = false;
};
// Allocated once and not deleted, so no destructor takes the state away from code that still runs
// at program exit.
State& state = *new State;

void showNormal(std::string_view msg) {
  if (SystemMsg_UI* const ticker = SystemMsg_UI::find()) ticker->ShowNormalText(msg);
}

// Does nothing unless MultiReady is active. The match screen is closed and the navigation sent to
// its root only when the running scene is a Step_MetroPolis; in any other scene, or none, it stops
// after leaving the room.
void leaveWaitRoom() {
  if (!kv_UIMgr::INST->ckey_isActivated(UIFileCID::MultiReady)) return;
  if (auto* const room = kv_UIMgr::INST->ckey_find<Multi_WaitRoom_UI>(UIFileCID::MultiReady)) room->leaveServerRoom();
  if (!dynamic_cast<Step_MetroPolis*>(kv_RunningScene())) return;
  if (kv_UIMgr::INST->ckey_isActivated(UIFileCID::MultiMatch)) kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiMatch);
  NaviHandler::INSTANCE().OnUI_Root();
}

}  // namespace

// Drops the word list as well, so the next filter call reads the file again.
void reset() { state = {}; }

// --- Forbidden words ---

static const WordFilter& words() {
  if (!state.words) state.words = WordFilter::fromFile(kv_ConstVars::NG_WORD_LIST);
  return *state.words;
}

const std::string* FilterChat(std::string_view text) { return words().find(text); }
std::string ConvChat(std::string_view text) { return words().mask(text, state.hasMasked); }
bool useSlang() { return state.hasMasked; }

// --- The ticker ---

void PrintSystemMessage(std::string_view msg) {
  if (!SystemMsg_UI::find() || qd_LoadingBarHelper::NowLoading()) return;
  showNormal(msg);
  // Cleared only after a message was passed on; a dropped one leaves the flag as it was. Whoever
  // announces a disconnection through this function must therefore set the flag afterwards.
  state.hasToldDisconnection = false;
}

void PrintEmergencyNoticeMsg(std::string_view msg) {
  SystemMsg_UI* const ticker = SystemMsg_UI::find();
  if (!ticker) return;
  if (!qd_LoadingBarHelper::NowLoading()) return ticker->ShowEmergencyText(msg);
  // The text is copied because the view may no longer be valid when the callback runs. The
  // callback goes through showNormal, which looks for the ticker anew and leaves the disconnection
  // flag alone.
  qd_LoadingBarHelper::StartLoading(
      nullptr, [text = std::string(msg)] { showNormal(text); }, false);
}

void _PrintSystemMessageDeactive(bool view) {
  SystemMsg_UI* const ticker = SystemMsg_UI::find();
  if (!ticker) return;
  if (!view) ticker->AllRemoveMsg();
  else if (!ticker->IsActivated()) kv_UIMgr::INST->ckey_active(UIFileCID::SystemMessage);
}

bool IsDISSMSG() { return state.hasToldDisconnection; }
void setDISSMSG(bool told) { state.hasToldDisconnection = told; }

// --- An invitation ---

void SetInviteInfo(int miCid, int Difficulty, std::uint32_t waitingRoom, int sidHostServer, std::string HostName) {
  state.invitation = {miCid, Difficulty, waitingRoom, sidHostServer, std::move(HostName)};
}

void InviteMultiMission() {
  // The old room is left before the invitation is accepted and the new room is joined, so the
  // three steps keep this order.
  leaveWaitRoom();
  const CPacket_INVITE_GUEST_CONFIRM_REQ& host = state.invitation;
  answerInvitation(host, true);
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_MISSION_JOIN_V3_REQ{host.m_Mission, host.m_sDifficulty, host.m_WaitingRoom, host.m_wstrHostName});
}

bool ReConnectInvite() { return state.isFollowingInvitation; }
void setReConnectInvite(bool on) { state.isFollowingInvitation = on; }
int ReConnectServerID() { return state.hostServer; }
void setReConnectServerID(int id) { state.hostServer = id; }
bool InviteConnectLoginStep() { return state.hasBegunLogin; }
void setInviteConnectLoginStep(bool on) { state.hasBegunLogin = on; }

void ReConnenctLogin() { qd_LoginHelper::sendLogin(kv_NetworkUtil::m_strID, kv_NetworkUtil::m_strPass); }

// --- The login bonus ---

void LoginBonusSet(int startTime, int rewardIndex, int loginIndex, int continueIndex, int bonusIndex) {
  // Stores the numbers only; that the bonus is due is set separately with setRecvDailyFirst.
  state.bonus = {startTime, rewardIndex, loginIndex, continueIndex, bonusIndex};
}

int PeriodStartTime() { return state.bonus.m_nPeriodStartTime; }
int DailyRewardIndex() { return state.bonus.m_nDailyRewardIndex; }
int LoginRewardIndex() { return state.bonus.m_nLoginRewardIndex; }
int ContinueLoginRewardIndex() { return state.bonus.m_nContinueLoginRewardIndex; }
int BonusRewardIndex() { return state.bonus.m_nBonusRewardIndex; }
bool RecvDailyFirst() { return state.isBonusDue; }
void setRecvDailyFirst(bool on) { state.isBonusDue = on; }

// ---

bool GetPushState() {
  // With no stored choice the switch counts as on.
  return kv_LocalStorage::INST().GetBoolean(kv_StorageType::E_STORAGE_TYPE_PUSH_STATE).value_or(true);
}

int GetTestInput(const kv_Keyboard& keyboard) {
  constexpr int SHIFT = 16, CONTROL = 17;
  // Control wins when both keys are held. Control with 3 gives 20 + 3 = 23, and Shift with 0 gives
  // 10 + 10 = 20.
  const int added = keyboard.IsKeyDown(CONTROL) ? 20 : keyboard.IsKeyDown(SHIFT) ? 10 : 0;
  // Counts down, so if several digits went down in the same frame the highest is taken and 0 comes
  // last.
  for (int digit = 9; digit >= 0; --digit)
    if (keyboard.IsKeyDownOnce('0' + digit)) return added + (digit == 0 ? 10 : digit);
  return -1;
}

}  // namespace EtcHelper

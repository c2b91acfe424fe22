/*
 * Keeps the latest invitation to a wait room and carries out its acceptance: the present room is
 * left, the host gets the answer, and then the join is requested. For a host on another server it
 * also holds the flags and the server's number, which the login code reads; the setters only store
 * them.
 */
#include "game/login/invitation.h"

#include "data/enums/screen_ids.h"
#include "game/login/server_login.h"
#include "game/menu/navi_handler.h"
#include "game/scenes/place.h"
#include "objects/client_state.h"
#include "protocol/messages/room_messages.h"
#include "protocol/network_util.h"
#include "ui/ui_mgr.h"

namespace {

struct State {
  CPacket_INVITE_GUEST_CONFIRM_REQ invitation;
  // Value-initialised until SetInviteInfo fills it, and overwritten by the next invitation.
  bool isFollowing = false, hasBegunLogin = false;
  int hostServer = 1;
};
State& state = kv_ClientState<State>();

void leaveWaitRoom() {
  auto* const room = kv_OpenScreen<LeavableRoom>(UIFileCID::MultiReady);
  // Without an open MultiReady screen there is nothing to leave.
  if (!room) return;
  room->leaveServerRoom();
  // Only in the METROPOLIS is the match screen closed too and the navigation sent to its root.
  if (GamePlace::here() != GamePlace::METROPOLIS) return;
  kv_UIMgr::INST->ckey_deActive(UIFileCID::MultiMatch);
  NaviHandler::INSTANCE().OnUI_Root();
}

}  // namespace

void answerInvitation(const CPacket_INVITE_GUEST_CONFIRM_REQ& invitation, bool accept) {
  // All but the acceptance is copied from the argument, so an invitation that was never stored can
  // be answered as well.
  kv_NetworkUtil::PhysicalSocket().Send(CPacket_INVITE_GUEST_CONFIRM_RES{.m_Mission = invitation.m_Mission,
                                                                         .m_sDifficulty = invitation.m_sDifficulty,
                                                                         .m_WaitingRoom = invitation.m_WaitingRoom,
                                                                         .m_sidHostServer = invitation.m_sidHostServer,
                                                                         .m_bAccept = accept,
                                                                         .m_wstrHostName = invitation.m_wstrHostName});
}

namespace EtcHelper {

void SetInviteInfo(int miCid, int Difficulty, std::uint32_t waitingRoom, int sidHostServer, std::string HostName) {
  // Filled by position: the order must be that of the packet's fields.
  state.invitation = {miCid, Difficulty, waitingRoom, sidHostServer, std::move(HostName)};
}

void InviteMultiMission() {
  // Goes first, so that the old room is left before the server hears of the new one. SetInviteInfo
  // must have been called before.
  leaveWaitRoom();
  const CPacket_INVITE_GUEST_CONFIRM_REQ& host = state.invitation;
  answerInvitation(host, true);
  kv_NetworkUtil::PhysicalSocket().Send(
      CPacket_MISSION_JOIN_V3_REQ{host.m_Mission, host.m_sDifficulty, host.m_WaitingRoom, host.m_wstrHostName});
}

bool ReConnectInvite() { return state.isFollowing; }
void setReConnectInvite(bool on) { state.isFollowing = on; }
int ReConnectServerID() { return state.hostServer; }
void setReConnectServerID(int id) { state.hostServer = id; }
bool InviteConnectLoginStep() { return state.hasBegunLogin; }
void setInviteConnectLoginStep(bool on) { state.hasBegunLogin = on; }

// Login_UI::SendLoginReq stores these two whenever it sends a login.
void ReConnenctLogin() { qd_LoginHelper::sendLogin(kv_NetworkUtil::m_strID, kv_NetworkUtil::m_strPass); }

}  // namespace EtcHelper

/*
 * Takes the messages about rooms of multi missions and passes them to whichever screen or step is
 * concerned. The Send_ hooks note in wanted what the player asked for last, and the answers are
 * compared with it, so that a late one does not open a room nobody wants any more. Notices about
 * users go to the wait room, except for an exit during a running mission, which goes to the
 * mission's party. The vote goes to its screen, or to the result step while that screen is not
 * open.
 */
#include "game/multiplayer/room_hooks.h"

#include <algorithm>

#include "data/data_factory.h"
#include "data/enums/screen_ids.h"
#include "data/tables/items/item_tables.h"
#include "data/tables/world/mission_tables.h"
#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "game/battle/step_mission_play.h"
#include "game/login/invitation.h"
#include "game/multiplayer/invitation_screens.h"
#include "game/multiplayer/wait_room_screen.h"
#include "game/places/mission_requests.h"
#include "game/results/continue_vote.h"
#include "game/results/step_mission_result_success.h"
#include "game/scenes/loading/loading_bar_helper.h"
#include "game/scenes/popup_helper.h"
#include "game/town/metropolis/step_metropolis.h"
#include "game/town/step_hometown.h"
#include "objects/client_state.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/messages/room_messages.h"
#include "ui/ui_mgr.h"

namespace SOCKET_ROOM {
namespace {

using PopupHelper::refused;
using Room = Multi_WaitRoom_UI;

bool isInTown() { return Step_Hometown::running() || Step_MetroPolis::running(); }

// --- The way in. A player who has gone on meanwhile leaves what the server has just opened. ---

enum class Wanted { NOTHING, OWN_ROOM, FRIENDS_ROOM };  // as asked for last: the server leaves the one for the other
Wanted& wanted = kv_ClientState<Wanted>();

// The packets are not read: that one is sent is enough. After an exit request, NOTHING marks an
// answer still under way as stale.
void Send_CREATE_MISSION_V3_REQ(CPacket_CREATE_MISSION_V3_REQ&) { wanted = Wanted::OWN_ROOM; }
void Send_MISSION_JOIN_V3_REQ(CPacket_MISSION_JOIN_V3_REQ&) { wanted = Wanted::FRIENDS_ROOM; }
void Send_MISSION_WAITINGROOM_EXIT_REQ(CPacket_MISSION_WAITINGROOM_EXIT_REQ&) { wanted = Wanted::NOTHING; }

// If no wait room is open, the server holds a room that nobody sees, so it is given back. With
// NOTHING wanted the exit has been requested already and is not sent twice.
void enter(int userNumber) {
  const auto enters = [userNumber](Room& room) { room.SwitchMissionCreate(true, userNumber); };
  if (!Room::whenOpen(enters) && wanted != Wanted::NOTHING) kv_MissionHelper::SendWaitingExit();
}

void Recv_CREATE_MISSION_V3_RES(const CPacket_CREATE_MISSION_V3_RES& answer) {
  // Once a friend's room has been asked for, this answer is ignored, a refusal included, so that
  // it does not disturb the way into that room.
  if (wanted == Wanted::FRIENDS_ROOM) return;
  if (refused(answer.m_sErrorCode)) Room::whenOpen([](Room& room) { room.onCreateRefused(); });
  else enter(answer.m_sUserNumber);
}

// Whoever is refused has left the former room already.
void Recv_MISSION_JOIN_V3_RES(const CPacket_MISSION_JOIN_V3_RES& answer) {
  if (wanted == Wanted::OWN_ROOM) return;
  if (refused(answer.m_sErrorCode)) return void(Room::whenOpen([](Room& room) { room.ExceptionReadyOut(); }));
  const kv_MissionExInfoType* const mission = kv_DataFactory::MissionEx().Get(answer.m_Mission);
  // Stands after the check for a refusal, which is thus handled even if the player has asked to
  // leave. A successful answer then opens nothing, and needs no second exit request.
  if (wanted == Wanted::NOTHING) return;
  // The server has let the player in, but the mission has no row here or the player is no longer
  // in town, so the place is given back.
  if (!mission || !isInTown()) return kv_MissionHelper::SendWaitingExit();
  // Must come before enter, which looks for an open wait room and sends an exit request if it
  // finds none.
  Room::openAsGuest(*mission);
  enter(answer.m_sUserNumber);
}

void Recv_MISSION_WAITINGROOM_EXIT_RES(const CPacket_MISSION_WAITINGROOM_EXIT_RES& answer) {
  // Called for its effect alone; nothing here depends on whether the exit was refused.
  refused(answer.m_sErrorCode);
}

// --- Invitations ---

void Recv_INVITE_GUEST_CONFIRM_REQ(const CPacket_INVITE_GUEST_CONFIRM_REQ& invitation) {
  const bool isFree = isInTown() && !qd_LoadingBarHelper::NowLoading();
  // Outside a town, during loading or for a mission without a row, the invitation is declined at
  // once and the player sees nothing of it.
  if (!isFree || !kv_DataFactory::MissionEx().Get(invitation.m_Mission)) return answerInvitation(invitation, false);
  // The invitation is captured by value, so fill does not depend on the packet outliving this
  // hook. If the layer is not a Multi_Invite, the cast gives null and nothing is filled.
  const auto fill = [invitation](int, kv_CoreLayerUI* layer) {
    if (auto* const icon = dynamic_cast<Multi_Invite*>(layer))
      icon->SetInviteInfo(invitation.m_Mission, invitation.m_sDifficulty, invitation.m_WaitingRoom,
                          invitation.m_sidHostServer, invitation.m_wstrHostName, invitation.m_BattlePartner);
  };
  kv_UIMgr::INST->ckey_active(UIFileCID::MultiInvite, {kv_UIMgr::INST, fill});
}

// Once all have replied, the leader can invite others.
void Recv_HOST_RCV_INVITE_RESULT_RES(const CPacket_HOST_RCV_INVITE_RESULT_RES& result) {
  refused(result.m_sErrorCode);
  if (!result.m_bOpen) Room::whenOpen([](Room& room) { room.ChangeViewInviteState(); });
}

// --- Who is there ---

bool isWeapon(const CEquipItemData& item) {
  const auto* const row = kv_DataFactory::ItemBaseInfo().Get(item.m_cid);
  return row && row->m_eLink_EquipSlot == ItemEquipSlotType::Weapon;
}

void Recv_WAITINGROOM_USER_ENTER_NOTIFY(const CPacket_WAITINGROOM_USER_ENTER_NOTIFY& notice) {
  Room::whenOpen([notice](Room& room) {
    // Takes the first weapon in the list, or passes null if there is none. The pointer leads into
    // the lambda's own copy of the notice and is valid only during the call.
    const auto weapon = std::ranges::find_if(notice.m_EquipItemListVec, isWeapon);
    room.SetOtherUserInfo(notice.m_UserData, notice.m_sUserNumber,
                          weapon == notice.m_EquipItemListVec.end() ? nullptr : &*weapon, notice.m_HostUID);
  });
}

void Recv_WAITINGROOM_USER_EXIT_NOTIFY(const CPacket_WAITINGROOM_USER_EXIT_NOTIFY& notice) {
  // During a mission only its party changes; the partner storage and the wait room are left alone.
  if (auto* const mission = Step_MissionPlay::running()) return mission->party().removeUser(notice.m_UserUID);
  kv_SwitchingFellowStatStorage::INST().Remove(notice.m_UserUID, true);
  Room::whenOpen([notice](Room& room) {
    room.WaitOutUser(notice.m_UserUID);
    // Asked after WaitOutUser, which may have closed the room. The leader is swapped only if the
    // notice names another host than the room has.
    if (room.isOpen() && room.leader() != notice.m_HostUID) room.SwapLeader(notice.m_HostUID);
  });
}

void Recv_SELECT_PARTNER_NOTIFY(const CPacket_SELECT_PARTNER_NOTIFY& notice) {
  enum { BEGINS = 1, CHOOSES };
  // Stored before the room is told, because its panels read the partner back through
  // partnerIconOf. A command other than BEGINS ends the picking below, but only CHOOSES stores a
  // partner.
  if (notice.m_sCmd == CHOOSES)
    kv_SwitchingFellowStatStorage::INST().Store(notice.m_UserUID, &notice.m_PartnerData, true);
  Room::whenOpen([user = notice.m_UserUID, begins = notice.m_sCmd == BEGINS](Room& room) {
    begins ? room.SetSelectingPartner(user) : room.SetSelectingPartnerComplete(user);
    room.SetShowSelecting(user, begins);
    room.UpdatePartnerIcon();
  });
}

void Recv_MISSION_CHANGE_MATCHING_NOTIFY(const CPacket_MISSION_CHANGE_MATCHING_NOTIFY&) {
  Room::whenOpen([](Room& room) { room.ChangeAutoWait(); });
}

// --- The start, and the vote on another run ---

ContinueVoteReceiver* vote() { return kv_OpenScreen<ContinueVoteReceiver>(UIFileCID::ResultContinue); }

void Recv_MISSION_READY_CHECK_NOTIFY(const CPacket_MISSION_READY_CHECK_NOTIFY&) {
  // The same notice serves two cases: an open wait room starts its mission, and otherwise an open
  // vote screen starts the next run.
  if (Room::whenOpen([](Room& room) { room.ImmediateMissionStart(); })) return;
  if (ContinueVoteReceiver* const screen = vote()) screen->MissionReStart();
}

void Recv_MISSION_CONSECUTIVE_NOTIFY(const CPacket_MISSION_CONSECUTIVE_NOTIFY& notice) {
  // A vote can arrive before the screen is open; the result step then receives the same three
  // values.
  if (ContinueVoteReceiver* const screen = vote())
    screen->ContinueAccept(notice.m_UserUID, notice.m_bAccept, notice.m_bClosed);
  else Step_MissionResult_Success::BeforeDataSet(notice.m_UserUID, notice.m_bAccept, notice.m_bClosed);
}

void Recv_MISSION_CONSECUTIVE_RES(const CPacket_MISSION_CONSECUTIVE_RES& answer) {
  // A refused answer gives null here, so the screen hears only of an accepted one.
  ContinueVoteReceiver* const screen = refused(answer.m_sErrorCode) ? vote() : nullptr;
  if (screen) screen->ContinueAccept_Ex();
}

}  // namespace

// The hooks are local to this source file, so a new one takes effect only when it is added to one
// of these lists.
void registerHooks(kv_DefClientPacket& packets) {
  packets.onSends(Send_CREATE_MISSION_V3_REQ, Send_MISSION_JOIN_V3_REQ, Send_MISSION_WAITINGROOM_EXIT_REQ);
  packets.onAnswers(Recv_CREATE_MISSION_V3_RES, Recv_MISSION_JOIN_V3_RES, Recv_MISSION_WAITINGROOM_EXIT_RES,
                    Recv_INVITE_GUEST_CONFIRM_REQ, Recv_HOST_RCV_INVITE_RESULT_RES, Recv_WAITINGROOM_USER_ENTER_NOTIFY,
                    Recv_WAITINGROOM_USER_EXIT_NOTIFY, Recv_SELECT_PARTNER_NOTIFY, Recv_MISSION_CHANGE_MATCHING_NOTIFY,
                    Recv_MISSION_READY_CHECK_NOTIFY, Recv_MISSION_CONSECUTIVE_NOTIFY, Recv_MISSION_CONSECUTIVE_RES);
}

}  // namespace SOCKET_ROOM

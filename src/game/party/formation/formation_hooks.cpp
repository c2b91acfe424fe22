/*
 * Brings the server's answers about the formation into the fellow model, and swaps fellows in two
 * steps. changeFellow asks one out and notes the newcomer under the uid of the one who leaves. The
 * answer to that removal takes the note and sends the newcomer's own request as soon as no other
 * joining is locked.
 */
#include "game/party/formation/formation_hooks.h"

#include <map>

#include "base/events/pending_request.h"
#include "game/scenes/popup_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/network_util.h"
#include "protocol/sockets/send_locker.h"
#include "ui/ui_mgr.h"

namespace SOCKET_FORMATION {
namespace {

using PopupHelper::refused;

// Who comes in the place of whom, once that one has been asked out.
auto& newcomers = *new std::map<std::uint32_t, CPacket_ADD_FELLOW_FORMATION_REQ>;
// Neither the map nor this object is deleted, so the callback can reach the map as long as the
// program runs.
kv_PendingRequest& removal = *new kv_PendingRequest([] { newcomers.clear(); });

void Recv_ADD_FELLOW_FORMATION_RES(const CPacket_ADD_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().AddFormationInfo(answer);
}

// The socket would hold the newcomer back while somebody else's joining is unanswered.
void Recv_REMOVE_FELLOW_FORMATION_RES(const CPacket_REMOVE_FELLOW_FORMATION_RES& answer) {
  removal.end();
  // Taking the note out means it serves once. A plain removal has no note and ends at the empty
  // check below.
  const auto change = newcomers.extract(answer.m_FellowUID);
  if (refused(answer.m_sErrorCode)) {
    if (!removal.isUnderWay()) newcomers.clear();  // it need not say whose it was
    return;
  }
  kv_UserDB::FellowModel().RemoveFormationInfo(answer);
  if (change.empty()) return;
  const auto canJoin = [] { return !kv_NetSendLocker::INST().IsLock<CPacket_ADD_FELLOW_FORMATION_REQ>(); };
  kv_UIMgr::INST->when(canJoin, [joins = change.mapped()]() mutable {
    // The wait may outlast the newcomer's record, so it is looked up again before sending.
    if (kv_UserDB::FellowModel().GetFellowData(joins.m_FellowUID)) kv_NetworkUtil::PhysicalSocket().Send(joins);
  });
}

void Recv_REPLACE_FELLOW_FORMATION_RES(const CPacket_REPLACE_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().ReplaceFormationInfo(answer);
}

}  // namespace

void changeFellow(const CFormationData& place, std::uint32_t comingFellow) {
  if (!kv_NetworkUtil::PhysicalSocket().Send(
          CPacket_REMOVE_FELLOW_FORMATION_REQ{place.m_FellowUID, place.m_sNumber, place.m_sSlot}))
    return;
  // Noted only after a successful send; otherwise a later plain removal of that fellow would bring
  // the newcomer in.
  newcomers[place.m_FellowUID] = {comingFellow, place.m_sNumber, place.m_sSlot};
  removal.begin();
}

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_ADD_FELLOW_FORMATION_RES, Recv_REMOVE_FELLOW_FORMATION_RES, Recv_REPLACE_FELLOW_FORMATION_RES);
}

}  // namespace SOCKET_FORMATION

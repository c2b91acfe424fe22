#include "game/party/formation/formation_hooks.h"

#include <algorithm>
#include <vector>

#include "base/events/pending_request.h"
#include "game/scenes/popup_helper.h"
#include "player/fellows/fellow_model.h"
#include "player/user_db.h"
#include "protocol/client_packets.h"
#include "protocol/messages/fellow_messages.h"
#include "protocol/network_util.h"

namespace SOCKET_FORMATION {
namespace {

using PopupHelper::refused;

// Somebody who comes in the place of another: first that one is asked out, then the newcomer in.
struct Change {
  std::uint32_t leaves;  // 0: has gone
  CPacket_ADD_FELLOW_FORMATION_REQ joins;
};
std::vector<Change>& changes = *new std::vector<Change>;
kv_PendingRequest& underWay = *new kv_PendingRequest([] { changes.clear(); });

void end(std::vector<Change>::iterator change) {
  if (change == changes.end()) return;
  changes.erase(change);
  underWay.end();
}

// The socket holds it back while somebody else's joining is unanswered. That answer comes here again.
void sendNewcomer() {
  const auto next = std::ranges::find(changes, 0u, &Change::leaves);
  if (next == changes.end()) return;
  const bool isThere = kv_UserDB::FellowModel().GetFellowData(next->joins.m_FellowUID);
  if (!isThere || kv_NetworkUtil::PhysicalSocket().Send(next->joins)) end(next);
}

void Recv_ADD_FELLOW_FORMATION_RES(const CPacket_ADD_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().AddFormationInfo(answer);
  sendNewcomer();
}

void Recv_REMOVE_FELLOW_FORMATION_RES(const CPacket_REMOVE_FELLOW_FORMATION_RES& answer) {
  if (refused(answer.m_sErrorCode))
    return end(std::ranges::find_if(changes, [](const Change& change) { return change.leaves != 0; }));
  kv_UserDB::FellowModel().RemoveFormationInfo(answer);
  if (const auto change = std::ranges::find(changes, answer.m_FellowUID, &Change::leaves); change != changes.end())
    change->leaves = 0;
  sendNewcomer();
}

void Recv_REPLACE_FELLOW_FORMATION_RES(const CPacket_REPLACE_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().ReplaceFormationInfo(answer);
}

}  // namespace

void changeFellow(const CFormationData& place, std::uint32_t comingFellow) {
  if (!kv_NetworkUtil::PhysicalSocket().Send(
          CPacket_REMOVE_FELLOW_FORMATION_REQ{place.m_FellowUID, place.m_sNumber, place.m_sSlot}))
    return;
  changes.push_back({place.m_FellowUID, {comingFellow, place.m_sNumber, place.m_sSlot}});
  underWay.begin();
}

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_ADD_FELLOW_FORMATION_RES, Recv_REMOVE_FELLOW_FORMATION_RES, Recv_REPLACE_FELLOW_FORMATION_RES);
}

}  // namespace SOCKET_FORMATION

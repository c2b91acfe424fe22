#include "game/party/formation/formation_hooks.h"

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

struct Change {
  CFormationData place;
  std::uint32_t comingFellow = 0;
  kv_PendingRequest removal;
};
Change& change = *new Change;

void Recv_ADD_FELLOW_FORMATION_RES(const CPacket_ADD_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().AddFormationInfo(answer);
}

void Recv_REMOVE_FELLOW_FORMATION_RES(const CPacket_REMOVE_FELLOW_FORMATION_RES& answer) {
  if (refused(answer.m_sErrorCode)) return change.removal.clear();
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  fellows.RemoveFormationInfo(answer);
  const auto& [place, comingFellow, removal] = change;
  if (answer.m_FellowUID == place.m_FellowUID && change.removal.end() && fellows.GetFellowData(comingFellow))
    kv_NetworkUtil::PhysicalSocket().Send(
        CPacket_ADD_FELLOW_FORMATION_REQ{comingFellow, place.m_sNumber, place.m_sSlot});
}

void Recv_REPLACE_FELLOW_FORMATION_RES(const CPacket_REPLACE_FELLOW_FORMATION_RES& answer) {
  if (!refused(answer.m_sErrorCode)) kv_UserDB::FellowModel().ReplaceFormationInfo(answer);
}

}  // namespace

void changeFellow(const CFormationData& place, std::uint32_t comingFellow) {
  if (!kv_NetworkUtil::PhysicalSocket().Send(
          CPacket_REMOVE_FELLOW_FORMATION_REQ{place.m_FellowUID, place.m_sNumber, place.m_sSlot}))
    return;
  change.place = place, change.comingFellow = comingFellow;
  change.removal.clear();
  change.removal.begin();
}

void registerHooks(kv_DefClientPacket& packets) {
  packets.onAnswers(Recv_ADD_FELLOW_FORMATION_RES, Recv_REMOVE_FELLOW_FORMATION_RES, Recv_REPLACE_FELLOW_FORMATION_RES);
}

}  // namespace SOCKET_FORMATION

/*
 * Removes fellows who are gone from the player's data, including the partner's record if it is
 * theirs. LeavingFellows queues the list of each request and gives the oldest to the next answer,
 * so onSend has to be called in the order of sending.
 */
#include "game/party/leaving_fellow.h"

#include "game/actors/players/multiplayer/partner_stat_storage.h"
#include "player/fellows/fellow_model.h"
#include "player/status_model.h"
#include "player/user_db.h"
#include "protocol/messages/login_messages.h"
#include "protocol/network_util.h"

void forgetFellow(std::uint32_t uid) {
  kv_FellowModel& fellows = kv_UserDB::FellowModel();
  fellows.DeleteFellowData({.m_FellowUID = uid});
  fellows.removeFromFormations(uid);

  kv_SwitchingFellowStatStorage& partners = kv_SwitchingFellowStatStorage::INST();
  const std::uint32_t player = kv_UserDB::UserStatusModel().UID();
  const CPartnerData* const partner = partners.GetPartnerData(player, true);
  if (partner && partner->m_PartnerData.m_FellowUID == uid) partners.Remove(player, true);
}

void forgetFellows(const std::vector<CFellowUIDData>& usedUp) {
  for (const CFellowUIDData& each : usedUp) forgetFellow(each.m_FellowUID);
}

void LeavingFellows::onSend(std::vector<CFellowUIDData> fellows) {
  m_sent.push_back(std::move(fellows));
  m_answers.begin();
}

void LeavingFellows::onAnswer(bool isRefused) {
  if (!m_answers.end()) {
    // Nobody waited for it any more: the list tells who is left.
    if (!isRefused) kv_NetworkUtil::PhysicalSocket().Send(CPacket_FELLOW_INFO_REQ{});
    return;
  }
  const std::vector<CFellowUIDData> fellows = std::move(m_sent.front());
  // A refused request gives up its list too. With lists A and B waiting, keeping A would make the
  // answer for B remove the fellows of A.
  m_sent.pop_front();
  if (!isRefused) forgetFellows(fellows);
}
